/** Stands in for a document's route until its code and its document are there. */
export { LoadingRoute as default } from '../common/page/loading-route.ts';
