export { SettingsIndexRoute as default } from '../../../../ep-prosecution/routes.ts';
