export { ObjectsController as default } from '../../../drafting/tools/reference-text/objects-controller.ts';
