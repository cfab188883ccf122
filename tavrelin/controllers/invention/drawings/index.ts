export { DrawingsIndexController as default } from '../../../drawings-window/index-controller.ts';
