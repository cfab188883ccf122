export { USProsecutionController as default } from '../us-prosecution/us-prosecution-controller.ts';
