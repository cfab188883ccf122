export { IntakeRoute as default } from '../../ep-prosecution/routes.ts';
