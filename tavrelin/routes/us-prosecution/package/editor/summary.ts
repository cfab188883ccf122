export { SummaryRoute as default } from '../../../../us-prosecution/routes.ts';
