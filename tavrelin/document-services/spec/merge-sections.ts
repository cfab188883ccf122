/** How the sections of another document find their places among those of this one. */
import { fixedLayout } from './fixed-layout.ts';
import type { InlineSectionEntry } from './stored-specification.ts';

/** Sections are the same when they are called the same. One without a title is like no other. */
export const mergeName = ({ title }: { readonly title: string }): string => title.trim().toLowerCase() || crypto.randomUUID();

/** The text that its author wrote, without the heading that every such section begins with; empty when that is all. */
export function ownHtml({ inlineData, html }: InlineSectionEntry): string {
  const name = mergeName(inlineData);
  const template = fixedLayout.find((section) => 'content' in section && mergeName(section) === name);
  return withoutBeginning(html, template && 'content' in template ? template.content : '');
}

/** Word files call a section "CLAIMS" that is "Claims, Introduction" elsewhere: their headings tell that they are one. */
export function beginsWithSameHeading(html: string, other: string): boolean {
  const [first, expected] = [html, other].map((text) => parse(text).body.firstElementChild);
  return !!first && !!expected && isHeading(expected) && !!textOf(expected) && isSame(first, expected);
}

/** Without the elements that both begin with; empty when nothing else is there. One with a comment or a tracked change stays. */
export function withoutBeginning(html: string, beginning: string): string {
  const { body } = parse(html);
  for (const expected of parse(beginning).body.children) {
    const first = body.firstElementChild;
    if (!first || !isSame(first, expected) || first.querySelector(ANNOTATIONS)) break;
    first.remove();
  }
  return body.textContent.trim() || body.querySelector('img, table, figure, math') ? body.innerHTML : '';
}

/**
 * Index into `current` before which the section goes: behind the one that it followed in its own document, else before the next one
 * that both have, else last.
 */
export function findPlace(name: string, current: readonly string[], incoming: readonly string[]): number {
  const at = incoming.indexOf(name);
  const before = incoming.slice(0, at).findLast((other) => current.includes(other));
  if (before !== undefined) return current.indexOf(before) + 1;
  const behind = incoming.slice(at + 1).find((other) => current.includes(other));
  return behind === undefined ? current.length : current.indexOf(behind);
}

const ANNOTATIONS = 'comment-start, comment-end, suggestion-start, suggestion-end';

const isHeading = ({ tagName }: Element): boolean => /^H[1-6]$/.test(tagName);

/** Headings may differ in their level and in capitals. */
function isSame(element: Element, expected: Element): boolean {
  if (isHeading(expected)) return isHeading(element) && textOf(element) === textOf(expected);
  return element.tagName === expected.tagName && element.innerHTML === expected.innerHTML;
}

const textOf = ({ textContent }: Element): string => textContent.trim().toLowerCase();

const parse = (html: string): Document => new DOMParser().parseFromString(html, 'text/html');
