export { ToolsIndexRoute as default } from '../../../../us-prosecution/routes.ts';
