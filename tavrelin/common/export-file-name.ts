/** What an exported file is called: "12-345 - sequences.xml". */
import { htmlToPlainText } from './html-text.ts';

interface NamedDocument {
  readonly docketNumber: string;
  /** HTML. */
  readonly title: string;
}

interface Options {
  readonly prefix?: string;
  readonly replaceIllegalCharWith?: string;
}

/** File systems, shells and file services stumble over these. */
const ILLEGAL = /[#%{}<>*?$&!:@+|=\\/"'`]/g;

export function exportFileName(
  { docketNumber, title }: NamedDocument,
  suffix: string,
  { prefix = '', replaceIllegalCharWith = '' }: Options = {},
): string {
  const name = (docketNumber || htmlToPlainText(title)).replace(ILLEGAL, () => replaceIllegalCharWith);
  return name ? `${prefix}${name} - ${suffix}` : prefix + suffix;
}
