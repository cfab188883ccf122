/**
 * Parsers read some stretches badly: chemical names, parts with their signs. Before the parse a word can take the place of each;
 * these functions put the stretch back.
 */
import { isNounTag, labelOf, wordTags } from './labels.ts';
import { newNounPhrase, newPhrase, newPunctToken, newReferenceSignToken, newSpaceToken, newWordToken } from './treebank-element-factory.ts';

export const CHEMICAL_PLACEHOLDER = 'chemnonsense';

/** `position` is the placeholder's in the text of the tokens. Gives the new tokens; words get the tags in turn. */
export function replaceByWords(
  tokens: readonly Element[],
  replacement: string,
  placeholder: string,
  position: number,
  tags: readonly string[],
): readonly Element[] {
  const [first] = tokens as [Element];
  const tag = labelOf(first);
  if (!wordTags.has(tag)) throw new Error(`can't replace token with pos ${tag}`);
  const text = textOf(tokens);
  const around = (piece: string) => (piece ? [newWordToken(tag, piece)] : []);
  const left = [...tags];
  const words = (replacement.match(/[^\s\w]*\w\S*|\s+|\S+/g) ?? []).map((piece) => {
    if (/\w/.test(piece)) return newWordToken(left.shift() ?? tag, piece);
    return piece.trim() ? newPunctToken('', piece) : newSpaceToken(piece);
  });
  const made = [...around(text.slice(0, position)), ...words, ...around(text.slice(position + placeholder.length))];
  first.before(...made);
  for (const token of tokens) removeWithEmptyParents(token);
  return made;
}

function removeWithEmptyParents(element: Element): void {
  const parent = element.parentElement;
  element.remove();
  if (parent && !parent.children.length) removeWithEmptyParents(parent);
}

/** The parser may have torn "#chemnonsense#" apart. A single token is left to the caller, who then gets true. */
export function restoreChemicalName(tokens: readonly Element[], name: string): boolean {
  if (tokens.length === 1) return true;
  takeOut(tokens[0]!, new RegExp(`#(?=${CHEMICAL_PLACEHOLDER}|$)`));
  takeOut(tokens.at(-1)!, /#/);
  const token = tokens.find(({ textContent }) => textContent.includes(CHEMICAL_PLACEHOLDER));
  if (token) token.textContent = token.textContent.replace(CHEMICAL_PLACEHOLDER, () => name);
  return false;
}
function takeOut(token: Element, mark: RegExp): void {
  token.textContent = token.textContent.replace(mark, '');
  if (!token.textContent) token.remove();
}

/** "Housing 12": what stands beside it in its phrase becomes phrases of its own. */
export function restorePartName(token: Element, replaced: string, placeholder: string): void {
  const [, name = '', blanks = '', rest = ''] = /^(\S+)(\s+)(.*)$/s.exec(replaced) ?? [];
  const sign = newReferenceSignToken(rest);
  const [before = '', after = ''] = token.textContent.split(placeholder);
  const copies = [before, after].map((text) => {
    const copy = token.cloneNode() as Element;
    copy.textContent = text;
    return text ? [copy] : [];
  }) as [Element[], Element[]];
  token.replaceWith(...copies[0], newWordToken('nn', name), newSpaceToken(blanks), sign, ...copies[1]);
  if (sign.nextElementSibling) {
    wrap(withoutBlanks(siblings(sign, 'nextElementSibling', () => true)));
    const own = siblings(sign, 'previousElementSibling', isPartOfName).reverse();
    if (own.length) wrap([...withoutBlanks(own), sign]);
  }
  if (!/^[^(]*\)$/.test(rest)) return;
  sign.textContent = rest.slice(0, -1);
  sign.after(newPunctToken('-RRB-', ')'));
}

/** "Portion of it": a noun phrase, and what follows hangs on its preposition. */
export function restoreThreeWords(token: Element, replaced: string): void {
  const [first = '', blanks = '', second = '', space = '', preposition = ''] = replaced.split(/(\s+)/);
  const [next, ...others] = siblings(token, 'nextElementSibling', () => true);
  const phrase = newNounPhrase();
  token.replaceWith(phrase);
  token.textContent = first;
  phrase.append(token, newSpaceToken(blanks), newWordToken('nn', second));
  const end = [newSpaceToken(space), newWordToken('in', preposition)] as const;
  if (!next) return phrase.append(...end);
  const prepositional = newPhrase('pp');
  next.before(end[0], prepositional);
  prepositional.append(end[1], next);
  const object = newNounPhrase();
  object.append(...others);
  return prepositional.append(object);
}

const textOf = (elements: readonly Element[]): string => elements.map(({ textContent }) => textContent).join('');
const isSpace = (element: Element | undefined): boolean => element?.getAttribute('type') === 'space';
const isPartOfName = (element: Element): boolean =>
  element.localName === 'token' && (isSpace(element) || isNounTag(labelOf(element)) || /^(?:jjo?|dt)$/.test(labelOf(element)));

/** The nearest first, up to one that does not pass. */
function siblings(element: Element, side: 'nextElementSibling' | 'previousElementSibling', test: (each: Element) => boolean): Element[] {
  const found: Element[] = [];
  for (let next = element[side]; next && test(next); next = next[side]) found.push(next);
  return found;
}
const withoutBlanks = (elements: readonly Element[]): Element[] => elements.slice(elements.findIndex((element) => !isSpace(element)));

function wrap(elements: readonly Element[]): void {
  const phrase = newNounPhrase();
  elements[0]?.before(phrase);
  phrase.append(...elements);
}
