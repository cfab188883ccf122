export { ReviewController as default } from '../review-window/review-controller.ts';
