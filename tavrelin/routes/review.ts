export { ReviewRoute as default } from '../review-window/routes.ts';
