export { ToolsIndexRoute as default } from '../../../review-window/routes.ts';
