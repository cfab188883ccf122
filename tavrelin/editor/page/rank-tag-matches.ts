/** Puts the objects offered for typed text in order: whole names before parts of names, names before their other wordings. */
import type { Taggable } from '../taggable.ts';
import type { TagMatch } from '../tagging/tag-match.ts';

const MOST = 7;

type Match = Pick<TagMatch, 'isAlternateTextMatch' | 'taggable' | 'offset' | 'matchLength'>;

export function rankTagMatches<Item extends Match>(matches: readonly Item[]): Item[] {
  const covered = new Map(matches.map((match) => [match, match.matchLength / lengthOf(match.taggable)]));
  return [...matches].sort((a, b) => rank(a, b) || covered.get(b)! - covered.get(a)!).slice(0, MOST);
}

function rank(a: Match, b: Match): number {
  return (
    Number(a.isAlternateTextMatch) - Number(b.isAlternateTextMatch) ||
    (a.taggable.tagValue === b.taggable.tagValue ? Number(b.taggable.name === 'default') - Number(a.taggable.name === 'default') : 0) ||
    Number(a.offset !== 0) - Number(b.offset !== 0)
  );
}

function lengthOf(taggable: Taggable): number {
  let length = 0;
  for (const node of taggable.getContent().getChildren()) if (node.is('$text')) length += node.data.length;
  return length;
}
