export { ChemdrawEditorController as default } from '../drafting/chemistry/chemdraw-editor-controller.ts';
