export { StartRoute as default } from '../../us-prosecution/routes.ts';
