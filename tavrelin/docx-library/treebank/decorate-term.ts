/** Chooses the phrases of the claims that introduce things or refer to them. */
import { isNounTag, isVerbTag, labelOf } from './labels.ts';
import { ComponentPhrase } from './component-phrase.ts';
import { TermPhraseProps } from './term-phrase.ts';
import { isPhrase } from './treebank-phrase.ts';

export function decorateTerm(element: Element): void {
  const phrase = new ComponentPhrase(element);
  if (!(phrase.isNounPhrase ? isNounTerm(phrase) : phrase.isVerbPhrase && phrase.components.some(({ pos }) => isVerbTag(pos)))) return;
  const { components, determiners, isIntro, text } = phrase;
  const [determiner] = determiners;
  const start = determiner ? phrase.charOffsetsForToken(determiner).start - phrase.charOffsets.start : 0;
  const end = start + (determiner?.textContent.length ?? 0);
  const properties = new TermPhraseProps(element);
  properties.isIntro = isIntro;
  properties.normalized = `${text.slice(0, start)}${text.slice(end)}`.trim().replace(/\s+/g, ' ').toLowerCase();
  properties.components = components;
}

function isNounTerm(phrase: ComponentPhrase): boolean {
  const { element, text, article, components } = phrase;
  if (phrase.isParenthetical) return !/^\d+%?$/.test(text) && !isBeforeNoun(element.closest('phrase[pos="prn"]')!);
  if (phrase.isNumber || phrase.isClaimRef) return false;
  const nouns = components.filter(({ pos }) => isNounTag(pos)).map(({ word }) => word);
  if (nouns.join('').length < 2 || article === 'either' || article === 'no') return false;
  const before = neighbour(element, 'previousElementSibling');
  // "in communication with"
  return !!article || !/^in$/i.test(before?.textContent ?? '');
}

/** "A (first) lever". */
function isBeforeNoun(parenthetical: Element): boolean {
  let element = parenthetical;
  while (!element.nextElementSibling && isPhrase(element.parentElement)) element = element.parentElement;
  const next = neighbour(element, 'nextElementSibling');
  return !!next && (labelOf(next) === 'np' || isNounTag(labelOf(next)));
}

function neighbour(element: Element, side: 'nextElementSibling' | 'previousElementSibling'): Element | null {
  let next = element[side];
  while (next && !next.textContent.trim()) next = next[side];
  return next;
}
