/**
 * The words of a claim before its amendments. Where something was inserted or deleted they have marks, so that the amendments come back
 * after the words were corrected.
 */
import { AMENDMENT_MARK } from './amendment-marks.ts';

export interface PriorText {
  readonly html: string;
  /** By the name of its change. */
  readonly inserted: ReadonlyMap<string, DocumentFragment>;
}

const parse = (html: string): HTMLElement => new DOMParser().parseFromString(html, 'text/html').body;

function createMark(name: string, end: 'start' | 'end'): HTMLElement {
  const element = document.createElement(AMENDMENT_MARK);
  Object.assign(element.dataset, { name, end });
  return element;
}

function createChangeMarker(name: string, end: 'start' | 'end'): Element {
  const element = document.createElement(`suggestion-${end}`);
  element.setAttribute('name', name);
  return element;
}

export function readPriorText(html: string): PriorText {
  const claim = parse(html);
  const inserted = new Map<string, DocumentFragment>();
  for (const start of claim.querySelectorAll('suggestion-start')) {
    const name = start.getAttribute('name') ?? '';
    const end = [...claim.querySelectorAll('suggestion-end')].find((element) => element.getAttribute('name') === name);
    if (!end) continue;
    if (name.startsWith('insertion')) {
      const range = document.createRange();
      range.setStartAfter(start);
      range.setEndBefore(end);
      inserted.set(name, range.extractContents());
      const block = paragraphOf(claim, start);
      const last = paragraphOf(claim, end);
      end.remove();
      if (last !== block) {
        block.append(...last.childNodes); // it was divided
        last.remove();
      }
    } else end.replaceWith(createMark(name, 'end'));
    start.replaceWith(createMark(name, 'start'));
  }
  return { html: claim.innerHTML, inserted };
}

/** An insertion that the user took away with the words around it does not come back. */
export function putAmendmentsBack({ html, inserted }: PriorText): string {
  const claim = parse(html);
  for (const mark of claim.querySelectorAll<HTMLElement>(AMENDMENT_MARK)) {
    const { name = '', end: side } = mark.dataset;
    const start = createChangeMarker(name, 'start');
    const end = createChangeMarker(name, 'end');
    const content = inserted.get(name)?.cloneNode(true) as DocumentFragment | undefined;
    const [first, ...others] = Array.from(content?.children ?? []).filter((element) => element.matches('p, h1, h2, h3, h4, h5, h6'));
    if (!content) mark.replaceWith(side === 'end' ? end : start);
    else if (!first) mark.replaceWith(start, ...content.childNodes, end);
    else {
      const block = paragraphOf(claim, mark);
      const rest = document.createRange();
      rest.setStartAfter(mark);
      rest.setEndAfter(block.lastChild!);
      others.at(-1)?.append(end, rest.extractContents());
      block.after(...others);
      mark.replaceWith(start, ...first.childNodes);
    }
  }
  return claim.innerHTML;
}

function paragraphOf(claim: Element, element: Element): Element {
  let paragraph = element;
  while (paragraph.parentElement !== claim) paragraph = paragraph.parentElement!;
  return paragraph;
}
