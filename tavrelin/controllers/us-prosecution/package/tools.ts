export { USToolsController as default } from '../../../us-prosecution/tools/us-tools.ts';
