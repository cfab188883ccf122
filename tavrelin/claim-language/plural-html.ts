/** The plural of a name that is HTML, as terms and parts have it: H<sub>2</sub> sensor, H<sub>2</sub> sensors. Needs a page. */
import { stripHtmlExceptSubSup } from '../common/text/strip-html.ts';
import { pluralize } from './noun-forms.ts';

/** Empty when there is no plural to be made. */
export function pluralizeLastWord(html: string): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  const [only, second] = body.childNodes;
  const root = only && !second && only.nodeName === 'P' ? (only as Element) : body;
  const tag = root.lastChild;
  if (tag instanceof Element && tag.matches('span[data-role="tag"]')) tag.replaceWith(...tag.childNodes);
  root.normalize();

  const text = root.textContent;
  if (!text.trim()) return '';
  const last = root.lastChild;
  if (!(last instanceof Text)) {
    root.append('s');
    return body.innerHTML;
  }
  const plural = pluralize(text);
  let same = 0;
  while (same < text.length && text[same] === plural[same]) same++;
  const changed = text.slice(same);
  if (!last.data.endsWith(changed)) return '';
  last.data = last.data.slice(0, last.length - changed.length) + plural.slice(same);
  return body.innerHTML;
}

/** The plural that a name has until the user types another one. Most names are one text, for which no HTML need be read. */
export function automaticPlural(html: string): string {
  const [, text] = /^(?:<p>)?([^<>&]*)(?:<\/p>)?$/.exec(html) ?? [];
  if (text === undefined) return stripHtmlExceptSubSup(pluralizeLastWord(html));
  return text.trim() && pluralize(text);
}

/** Older records do not say whether their plural was typed: it was when it is not the automatic one. */
export function detectTermPlural(html: string, stored?: string): { readonly isCustom: boolean; readonly plural: string } {
  const plural = automaticPlural(html);
  return stored && stripHtmlExceptSubSup(stored) !== plural ? { isCustom: true, plural: stored } : { isCustom: false, plural };
}
