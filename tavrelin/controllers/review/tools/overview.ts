export { ReviewOverviewController as default } from '../../../review-window/review-tools.ts';
