export { LibraryRoute as default } from '../../../drafting/tools/library-route.ts';
