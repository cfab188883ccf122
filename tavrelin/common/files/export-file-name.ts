/** What an exported file is called: "12-345 - sequences.xml". */
import { htmlToPlainText } from '../text/html-text.ts';
import { replaceUnsafeFileNameCharacters } from './file-name.ts';

interface NamedDocument {
  readonly docketNumber: string;
  /** HTML. */
  readonly title: string;
}

interface Options {
  readonly prefix?: string;
  readonly replaceIllegalCharWith?: string;
}

export function exportFileName(
  { docketNumber, title }: NamedDocument,
  suffix: string,
  { prefix = '', replaceIllegalCharWith = '' }: Options = {},
): string {
  const name = exportBaseName({ docketNumber, title }, replaceIllegalCharWith);
  return name ? `${prefix}${name} - ${suffix}` : prefix + suffix;
}

/** Systems take 255 characters with all that is added. Titles can have 500. */
const LONGEST = 100;

/** Empty for a document that has neither docket number nor title. */
export function exportBaseName({ docketNumber, title }: NamedDocument, replaceIllegalCharWith = ''): string {
  const name = replaceUnsafeFileNameCharacters(docketNumber || htmlToPlainText(title), replaceIllegalCharWith);
  return name.length > LONGEST ? name.slice(0, LONGEST).replace(/\s+\S*$/, '') : name;
}
