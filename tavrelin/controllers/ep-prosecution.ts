export { EPProsecutionController as default } from '../ep-prosecution/ep-prosecution-controller.ts';
