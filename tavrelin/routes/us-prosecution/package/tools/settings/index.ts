export { SettingsIndexRoute as default } from '../../../../../us-prosecution/routes.ts';
