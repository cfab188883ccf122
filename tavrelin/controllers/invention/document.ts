export { InventionDocumentController as default } from '../../drafting/document-window/invention-document-controller.ts';
