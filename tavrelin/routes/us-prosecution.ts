export { USProsecutionRoute as default } from '../us-prosecution/routes.ts';
