export { DrawingsController as default } from '../../drawings-window/drawings-controller.ts';
