export { ReviewToolsController as default } from '../../review-window/review-tools.ts';
