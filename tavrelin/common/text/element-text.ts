/** Regular-expression search and replace over an element's text, across the elements inside it. */
import { regex } from './regex.ts';
import { textNodes } from './text-nodes.ts';

/** One match. Its range stays in place while the text around it changes. */
export class ElementTextMatch {
  readonly el: Element;
  readonly result: RegExpExecArray;
  readonly range: Range;

  constructor(el: Element, result: RegExpExecArray, range: Range) {
    this.el = el;
    this.result = result;
    this.range = range;
  }

  toString(): string {
    return this.range.toString();
  }

  toRange(): Range {
    return this.range;
  }

  cloneContents(): DocumentFragment {
    return this.range.cloneContents();
  }

  extractContents(): DocumentFragment {
    return this.range.extractContents();
  }

  toHtml(): string {
    const holder = this.el.ownerDocument.createElement('div');
    holder.append(this.cloneContents());
    return holder.innerHTML;
  }

  replaceWith(...nodes: readonly Node[]): void {
    // deleting can leave the range outside of the element in which the match began; the marker keeps the place
    const marker = this.el.ownerDocument.createElement('span');
    this.range.insertNode(marker);
    this.range.setStartAfter(marker);
    this.range.deleteContents();
    marker.replaceWith(...nodes);
  }
}

/** A text is searched as it stands, its first place only; an expression as its global flag says. */
export function matchInElementText(element: Element, pattern: string | RegExp): ElementTextMatch[] {
  const expression = typeof pattern === 'string' ? regex`/${pattern}/E` : new RegExp(pattern); // a copy, which searches from the start
  const text = element.textContent ?? '';
  const first = expression.global ? null : expression.exec(text);
  const results = expression.global ? text.matchAll(expression) : first ? [first] : [];
  const places = new TextPlaces(element);
  return Array.from(results, (result) => new ElementTextMatch(element, result, places.range(result.index, result[0].length)));
}

/** The text at an offset; of no length, the place there. */
export const textAt = (element: Element, offset: number, length: number): ElementTextMatch | undefined =>
  matchInElementText(element, new RegExp(`(?<=^[^]{${offset}})[^]{${length}}`))[0];

type Replacement = string | Node;

/**
 * In a replacement text, which is markup, $1 stands for the text of the first group and $0 for that of the match.
 * A function gets what one of `String.replace` gets.
 */
export function replaceInElementText<Root extends Element>(
  element: Root,
  pattern: string | RegExp,
  replacement: Replacement | ((match: string, ...details: any[]) => Replacement),
): Root {
  if (replacement instanceof Node && pattern instanceof RegExp && pattern.global)
    throw new Error('Global replacements must be strings or functions');
  const text = element.textContent ?? '';
  const replacements = matchInElementText(element, pattern).map((match): [ElementTextMatch, Node] => {
    const { result } = match;
    const value =
      typeof replacement === 'function'
        ? replacement(result[0], ...result.slice(1), result.index, text, ...(result.groups ? [result.groups] : []))
        : replacement;
    return [match, typeof value === 'string' ? toFragment(expand(value, result), element.ownerDocument) : value];
  });
  for (const [match, node] of replacements.reverse()) match.replaceWith(node);
  return element;
}

function expand(text: string, groups: RegExpExecArray): string {
  return text.replace(/\$(\d+)/g, (reference, digits) => {
    const number = Number(digits);
    return number < groups.length ? escapeMarkup(groups[number] ?? '') : reference;
  });
}

/** Found text is text: "a<b" must not become an element. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}

function toFragment(markup: string, document: Document): DocumentFragment {
  const inert = new DOMParser().parseFromString('<template></template>', 'text/html').querySelector('template')!;
  inert.innerHTML = markup;
  return document.importNode(inert.content, true);
}

/** Turns text offsets into ranges. Offsets must not go backwards, so that one walk over the text nodes serves all matches. */
class TextPlaces {
  private readonly element: Element;
  private readonly nodes: readonly Text[];
  private index = 0;
  /** Offset at which the current node begins. */
  private begin = 0;

  constructor(element: Element) {
    this.element = element;
    this.nodes = textNodes(element);
  }

  range(start: number, length: number): Range {
    const range = this.element.ownerDocument.createRange();
    range.selectNodeContents(this.element);
    if (!this.nodes.length) return range;
    // on the border of two nodes, a match begins in the second and ends in the first
    this.goTo((end) => end > start);
    range.setStart(this.nodes[this.index]!, start - this.begin);
    if (!length) {
      range.collapse(true);
      return range;
    }
    this.goTo((end) => end >= start + length);
    range.setEnd(this.nodes[this.index]!, start + length - this.begin);
    return range;
  }

  private goTo(isThere: (end: number) => boolean): void {
    while (this.index < this.nodes.length - 1 && !isThere(this.begin + this.nodes[this.index]!.length))
      this.begin += this.nodes[this.index++]!.length;
  }
}
