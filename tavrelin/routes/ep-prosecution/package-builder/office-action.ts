export { OfficeActionRoute as default } from '../../../ep-prosecution/routes.ts';
