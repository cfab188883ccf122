export { OverviewRoute as default } from '../../../drafting/tools/overview/overview-route.ts';
