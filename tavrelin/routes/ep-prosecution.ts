export { EPProsecutionRoute as default } from '../ep-prosecution/routes.ts';
