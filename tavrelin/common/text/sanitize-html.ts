/**
 * Cleans HTML and SVG from documents, the clipboard and services: nothing in it can run, the editor's marker elements stay.
 * Needs a page; Node has no sanitiser.
 */
import DOMPurify, { type Config, type DOMPurify as Sanitizer } from 'dompurify';

const MARKER_ELEMENTS = ['comment', 'suggestion', 'issue', 'auto-sync', 'definition', 'parts'].flatMap((name) => [
  `${name}-start`,
  `${name}-end`,
]);

/** Stands for "marker", which the sanitiser knows only inside pictures, while the content is cleaned. */
const CARRIER = 'tempmarker';
const CARRIER_END = 'cb';

let sanitizer: Sanitizer | undefined;

export const sanitizerConfig = (): Config => ({
  ADD_TAGS: ['use', ...MARKER_ELEMENTS, 'comment', 'suggestion', CARRIER],
  ADD_ATTR: ['type', 'suggestion-type'],
  ADD_URI_SAFE_ATTR: ['suggestion-type'],
  ADD_FORBID_CONTENTS: ['annotation'], // notes to a formula are no part of it
});

/** Most labels and names are nothing but words. Cleaning takes 80 µs a text, and a document has thousands of them. */
const PLAIN_WORDS = /^(?:[^<>&\u00a0]*|<p>[^<>&\u00a0]*<\/p>)$/;

/** What came out lately. A text that was cleaned to be written is cleaned again when it is read. */
const cleaned = new Set<string>();
const MOST_CLEANED = 50;

export function sanitizeHtml(html: string): string {
  if (PLAIN_WORDS.test(html) || cleaned.has(html)) return html;
  const clean = getSanitizer().sanitize(html, { ...sanitizerConfig(), RETURN_DOM: false, RETURN_DOM_FRAGMENT: false });
  if (cleaned.size === MOST_CLEANED) cleaned.clear();
  cleaned.add(clean);
  return clean;
}

/** Null when it is no drawing. */
export const sanitizeSvg = (markup: string): SVGSVGElement | null =>
  new DOMParser().parseFromString(sanitizeHtml(markup), 'text/html').querySelector('svg');

/** The sanitiser with the hooks below, for callers that clean a node in place with `sanitizerConfig`. */
export function getSanitizer(): Sanitizer {
  if (!sanitizer) installSanitizerHooks(DOMPurify);
  return sanitizer!;
}

/** Makes this instance the one that `sanitizeHtml` uses. */
export function installSanitizerHooks(instance: Sanitizer): void {
  if (sanitizer === instance) return;
  sanitizer = instance;
  const carriers = new WeakMap<Node, Element>();

  instance.addHook('uponSanitizeAttribute', (element, attribute) => {
    const isReference = attribute.attrName === 'href' || attribute.attrName === 'xlink:href';
    if (isReference && element.nodeName.toLowerCase() === 'use' && !attribute.attrValue.startsWith('#')) attribute.keepAttr = false;
  });

  instance.addHook('uponSanitizeElement', (node) => {
    const name = node.nodeName.toLowerCase();
    if (name === 'marker' && (node as Element).hasAttribute('data-type')) {
      const carrier = rename(node as Element, CARRIER);
      const end = node.ownerDocument!.createElement(CARRIER_END);
      carrier.after(end);
      carriers.set(end, carrier);
    } else if (name === CARRIER_END) {
      const carrier = carriers.get(node);
      if (carrier?.parentNode) rename(carrier, 'marker');
      // the sanitiser itself takes the unknown end element out
    }
  });
}

/** Moves the nodes over: writing and reading them again could turn harmless text into markup. */
function rename(element: Element, name: string): Element {
  const renamed = element.ownerDocument.createElement(name);
  for (const attribute of [...element.attributes]) renamed.setAttributeNode(attribute.cloneNode() as Attr);
  renamed.append(...element.childNodes);
  element.replaceWith(renamed);
  return renamed;
}
