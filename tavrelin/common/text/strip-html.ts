export { stripHtmlExceptSubSup } from '../../../tolvenic/strip-html.ts';
