/** The names of terms and their like, as they are stored: one line, with no tags but those that may stand in them. */
import { trimHtml } from '../../common/text/trim-html-whitespace.ts';
import { textNodes } from '../../common/text/text-nodes.ts';
import { TAG_SELECTOR, readTagSpan, type TagData } from '../../editor/tag-data.ts';

/** Most names are nothing but words. Reading a thousand of them as HTML would take long. */
const WORDS = /^(?:<p>)?([^<>&]*)(?:<\/p>)?$/;

export function cleanName(html: string, isAllowed: (tag: TagData) => boolean): string {
  const words = WORDS.exec(html)?.[1];
  if (words !== undefined) return words.replaceAll(/\s/g, ' ').trim();

  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  for (const text of textNodes(body)) text.data = text.data.replaceAll(/\s/g, ' ');
  for (const tag of body.querySelectorAll(TAG_SELECTOR))
    if (!isAllowed(readTagSpan((name) => tag.getAttribute(name)))) tag.replaceWith(...tag.childNodes);
  body.innerHTML = trimHtml(body.innerHTML);
  const [only, second] = body.childNodes;
  return only?.nodeName === 'P' && !second ? (only as Element).innerHTML : body.innerHTML;
}
