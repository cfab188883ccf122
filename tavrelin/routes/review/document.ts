export { ReviewDocumentRoute as default } from '../../review-window/routes.ts';
