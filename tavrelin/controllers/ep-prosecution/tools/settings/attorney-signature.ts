export { EPToolsController as default } from '../../../../ep-prosecution/tools/ep-tools.ts';
