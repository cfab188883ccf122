/** Text written into runs, and the characters that have an element of their own there. */
import { ooxmlEl } from './ooxml-functions.ts';
import { insertInOrder } from './dom/schema-order.ts';

/** By local name. A text read from a run has one character for each. */
export const specialCharacters: ReadonlyMap<string, string> = new Map([
  ['tab', '\t'],
  ['ptab', '\t'],
  ['br', '\r'],
  ['cr', '\r'],
  ['noBreakHyphen', '\u2011'],
  ['softHyphen', '\u00ad'],
]);
/** Backwards, so that a line break becomes `w:br`. */
const specialElements = new Map(Array.from(specialCharacters, ([name, character]) => [character, name] as const).reverse());

export interface TextRunOptions {
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly superscript?: boolean;
  readonly subscript?: boolean;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly styleId?: string;
}

/** A `w:rPr` as options is moved into the run, another element into the run's properties. Without text the run has none. */
export function makeTextRun(text?: string | null, options: TextRunOptions | Element = {}): Element {
  const run = ooxmlEl('r');
  let properties = ooxmlEl('rPr');
  if (!(options instanceof Element)) {
    const { superscript, subscript } = options;
    if (options.underline) insertInOrder(properties, ooxmlEl('u', { val: 'single' }));
    if (options.strike) insertInOrder(properties, ooxmlEl('strike', { val: true }));
    if (superscript || subscript) insertInOrder(properties, ooxmlEl('vertAlign', { val: superscript ? 'superscript' : 'subscript' }));
    if (options.bold) insertInOrder(properties, ooxmlEl('b', { val: true }));
    if (options.italic) insertInOrder(properties, ooxmlEl('i', { val: true }));
    if (options.styleId) insertInOrder(properties, ooxmlEl('rStyle', { val: options.styleId }));
  } else if (options.localName === 'rPr') properties = options;
  else properties.append(options);
  if (properties.firstElementChild) run.append(properties);
  if (text !== null && text !== undefined) run.append(...makeTextElements(text));
  return run;
}

function makeTextElements(text: string): Element[] {
  const pieces = text.split(/([\t\r\u2011\u00ad])/).filter((piece) => piece !== '');
  return (pieces.length ? pieces : ['']).map((piece) => {
    const name = specialElements.get(piece);
    if (name) return ooxmlEl(name);
    const element = ooxmlEl('t');
    setRunText(element, piece);
    return element;
  });
}

/** Takes a `w:t` or a run, whose text then stands in its first `w:t`. */
export function setRunText(element: Element, text: string): void {
  let target = element;
  if (element.localName === 'r') {
    const [first, ...others] = [...element.children].filter(({ tagName }) => tagName === 'w:t');
    for (const other of others) other.remove();
    target = first ?? ooxmlEl('t');
    if (!first) element.append(target);
  }
  target.textContent = text;
  if (/^\s|\s$/.test(text)) target.setAttribute('xml:space', 'preserve');
}
