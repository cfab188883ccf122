export { DocumentRoute as default } from '../text-window/document-route.ts';
