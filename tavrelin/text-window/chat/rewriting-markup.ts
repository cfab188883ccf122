/**
 * Markup of the document as a language model gets it, and back. Tags, references and pictures have data that it must neither see nor change:
 * `a <span data-type="part" data-value="7">valve</span>` is sent as `a <span id="0">valve</span>` and gets its data again by the number.
 */
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';

const FORMATS = 'p, h1, h2, h3, h4, h5, h6, ul, ol, li, strong, b, em, i, u, s, sub, sup, br';
const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, ul, ol, li';

export interface SentMarkup {
  readonly html: string;
  /** Only formats and what was sent with a number are kept from the answer. */
  restore(answer: string): string;
}

export function toSentMarkup(html: string): SentMarkup {
  const body = read(html);
  const sent: Element[] = [];
  for (const element of body.querySelectorAll('*')) {
    if (!element.attributes.length || !body.contains(element)) continue;
    const short = body.ownerDocument.createElement(element.matches(BLOCKS) ? element.localName : 'span');
    short.id = String(sent.length);
    if (element.matches(BLOCKS)) short.append(...element.childNodes);
    else short.append(element.textContent);
    element.replaceWith(short);
    sent.push(element);
  }
  return { html: body.innerHTML, restore: (answer) => restore(answer, sent) };
}

function restore(answer: string, sent: readonly Element[]): string {
  const body = read(sanitizeHtml(answer));
  for (const element of body.querySelectorAll('*')) {
    const original = sent[Number(element.id || NaN)];
    for (const { name } of [...element.attributes]) element.removeAttribute(name);
    if (original?.matches(BLOCKS) && original.localName === element.localName) {
      for (const { name, value } of original.attributes) element.setAttribute(name, value);
    } else if (original && !original.matches(BLOCKS) && original.textContent === element.textContent) {
      element.replaceWith(original.cloneNode(true));
    } else if (!element.matches(FORMATS)) element.replaceWith(...element.childNodes);
  }
  return body.innerHTML;
}

const read = (html: string): HTMLElement => new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
