export { ToolsController as default } from '../../../drafting/tools/tools-controller.ts';
