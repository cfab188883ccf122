export { InventionController as default } from '../drafting/invention-controller.ts';
