export { AdvancedSearchController as default } from '../../../drafting/tools/search/advanced-search-controller.ts';
