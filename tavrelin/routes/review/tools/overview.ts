export { ReviewOverviewRoute as default } from '../../../review-window/routes.ts';
