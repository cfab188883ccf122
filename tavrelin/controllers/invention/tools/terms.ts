export { TermsPageController as default } from '../../../drafting/tools/terms/terms-page-controller.ts';
