export { ToolsIndexRoute as default } from '../../../ep-prosecution/routes.ts';
