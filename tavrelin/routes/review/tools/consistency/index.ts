export { ConsistencyIndexRoute as default } from '../../../../review-window/routes.ts';
