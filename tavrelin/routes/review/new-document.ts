export { NewReviewRoute as default } from '../../review-window/routes.ts';
