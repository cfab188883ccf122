export { USSearchController as default } from '../../../../us-prosecution/tools/us-search-controller.ts';
