export { RGroupsController as default } from '../../../drafting/tools/r-groups/r-groups-controller.ts';
