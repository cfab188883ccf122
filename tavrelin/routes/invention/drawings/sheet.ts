export { DrawingsSheetRoute as default } from '../../../drawings-window/sheet-route.ts';
