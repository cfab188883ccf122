export { DrawingsSheetController as default } from '../../../drawings-window/sheet-controller.ts';
