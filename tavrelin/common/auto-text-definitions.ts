/** What the editors replace while the user types, tried in this order on the text before the caret: shortcuts, capitals, quotation marks. */
import type { Shortcut } from './auto-text-shortcuts.ts';
import { capitalized } from './text/capitalized.ts';
import { regex } from './text/regex.ts';

/** One entry of `to` per group of `from`; null leaves the group as it was typed. */
export interface TransformationRule {
  readonly from: RegExp;
  readonly to: readonly (string | null)[] | ((groups: readonly string[]) => readonly (string | null)[]);
}

const DIGITS = '{#}';

const fixedRules: readonly TransformationRule[] = [
  { from: /([.?!…] )([a-z])$/, to: ([, letter]) => [null, letter!.toUpperCase()] },
  { from: /(^|\s)(")([^"]*)(")$/, to: [null, '“', null, '”'] },
  { from: /(^|\s)(')([^']*)(')$/, to: [null, '‘', null, '’'] },
];

export function buildAutoTextDefinitions(shortcuts: readonly Shortcut[]): TransformationRule[] {
  const named = shortcuts.filter(({ shortcut }) => shortcut); // one that is still being written would replace every second space
  return [...named.flatMap(rulesOf), ...fixedRules];
}

/** A shortcut that begins with a letter also works with a capital, which its phrase takes over. */
function rulesOf({ shortcut, phrase }: Shortcut): TransformationRule[] {
  const capital = capitalized(shortcut);
  return capital === shortcut ? [ruleOf(shortcut, phrase)] : [ruleOf(shortcut, phrase), ruleOf(capital, capitalized(phrase))];
}

/** Replaces the shortcut when a space follows it, and only at the start of a word. */
function ruleOf(shortcut: string, phrase: string): TransformationRule {
  const pieces = shortcut.split(DIGITS);
  const phrases = phrase.split(DIGITS);
  const typed = pieces.map((piece) => regex`/(${piece})/E`.source).join('(\\d+)');
  const to = pieces.flatMap((_, index) => [...(index ? [null] : []), phrases[index] || null]);
  return { from: new RegExp(`(^|\\s)${typed}( )$`), to: [null, ...to, null] };
}
