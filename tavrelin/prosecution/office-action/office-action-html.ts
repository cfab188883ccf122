/** Office actions as callers hand them over: as text, as an element or as a list whose first element counts. */
import type { DOMArray } from '../../docx-library/dom/dom-array.ts';
import { isDOMArray } from '../../docx-library/dom/dom-nodes.ts';

export type OfficeActionHtml = string | Element | DOMArray;

/** Text is parsed where nothing in it can run or load. */
export function toRoot(html: OfficeActionHtml): Element {
  if (typeof html === 'string') return new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
  if (!isDOMArray(html)) return html;
  const root = html.elementAt();
  if (!root) throw new Error('The office action has no element.');
  return root;
}
