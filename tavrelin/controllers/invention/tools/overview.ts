export { InventionOverviewController as default } from '../../../drafting/tools/overview/overview-controller.ts';
