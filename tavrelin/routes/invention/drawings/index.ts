export { DrawingsIndexRoute as default } from '../../../drawings-window/index-route.ts';
