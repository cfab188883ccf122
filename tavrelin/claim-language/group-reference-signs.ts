/** Groups the reference signs of a text by sign and part name, which shows signs that go by different names. */
import { findReferenceSigns, type FoundReferenceSign } from './reference-signs.ts';
import { stemWord } from './stem-word.ts';

export interface SignOccurrence {
  readonly foundRef: FoundReferenceSign;
  readonly blockIndex: number;
  /** The same for singular and plural. */
  readonly nameKey: string;
}

export interface SignNameGroup {
  readonly sign: string;
  /** Such as "drive gear(s)". */
  readonly groupName: string;
  readonly occurrences: readonly SignOccurrence[];
}

/** For each sign, in order, its names, the most frequent first. */
export const groupReferenceSigns = (blocks: readonly string[]): SignNameGroup[][] => groupOccurrences([...occurrencesIn(blocks)].flat());

/** The same, but an odd longer name that ends like a more frequent one of the sign counts as that. */
export const groupReferenceSignsResolvingNames = (blocks: readonly string[]): SignNameGroup[][] =>
  bySign([...occurrencesIn(blocks)].flat()).map((occurrences) => nameGroups(resolveNames(occurrences)));

/** "(1)" at the end of a line numbers an equation. */
const equationNumbers = /(?<=\s)\(\d+\)(?=[^\S\n]*$)/gm;

/** One list for each block: finding them takes a while. */
export function* occurrencesIn(blocks: readonly string[]): Generator<SignOccurrence[]> {
  const equations = blocks.join('\n').match(equationNumbers) ?? [];
  for (const [blockIndex, block] of blocks.entries())
    yield findReferenceSigns(block, true, equations).map((foundRef) => ({ foundRef, blockIndex, nameKey: nameKeyOf(foundRef.name) }));
}

export const groupOccurrences = (occurrences: readonly SignOccurrence[]): SignNameGroup[][] => bySign(occurrences).map(nameGroups);

const bySign = (occurrences: readonly SignOccurrence[]): SignOccurrence[][] =>
  [...Map.groupBy(occurrences, ({ foundRef }) => foundRef.sign)]
    .sort(([one], [other]) => parseInt(one, 10) - parseInt(other, 10) || one.localeCompare(other))
    .map(([, ofSign]) => ofSign);

function nameKeyOf(name: string): string {
  const words = name.toLowerCase().split(/\s+/);
  return [...words.slice(0, -1), stemWord(words.at(-1)!)].join(' ');
}

/** The occurrences of each key; those outside of lists count for more, then shorter names. */
function byKey(occurrences: readonly SignOccurrence[]): [key: string, occurrences: SignOccurrence[]][] {
  const count = (ofKey: readonly SignOccurrence[]): number => ofKey.filter(({ foundRef }) => !foundRef.isRangeMember).length;
  const words = (key: string): number => key.split(' ').length;
  return [...Map.groupBy(occurrences, ({ nameKey }) => nameKey)].sort(
    ([one, ofOne], [other, ofOther]) => count(ofOther) - count(ofOne) || words(one) - words(other),
  );
}

const nameGroups = (occurrences: readonly SignOccurrence[]): SignNameGroup[] =>
  byKey(occurrences).map(([, ofKey]) => ({
    sign: ofKey[0]!.foundRef.sign,
    groupName: groupNameOf([...new Set(ofKey.map(({ foundRef }) => foundRef.name))]),
    occurrences: ofKey,
  }));

function groupNameOf(names: readonly string[]): string {
  const byLength = [...names].sort((one, other) => one.length - other.length);
  const base = byLength[0]!;
  const allLike = (change: (name: string) => string): boolean =>
    names.every((name) => change(name).toLowerCase() === change(base).toLowerCase());
  if (allLike((name) => name)) return base;
  if (names.every((name) => name.toLowerCase().replace(/s$/, '') === base.toLowerCase())) return `${base}(s)`;
  if (names.every((name) => name.toLowerCase().replace(/es$/, '') === base.toLowerCase())) return `${base}(es)`;
  const lastWord = /\S+$/;
  if (!allLike((name) => name.replace(lastWord, ''))) return base;
  return `${base.replace(lastWord, '')}${byLength.map((name) => lastWord.exec(name)![0]).join('/')}`;
}

const MOST_PASSES = 11;

function resolveNames(occurrences: readonly SignOccurrence[]): readonly SignOccurrence[] {
  let resolved = occurrences;
  for (let pass = 0; pass < MOST_PASSES; pass++) {
    const keys = byKey(resolved).map(([key, [first]]) => ({ key, ending: nameKeyOf(first!.foundRef.name) }));
    const next = resolved.map((occurrence) => {
      if (occurrence.nameKey === keys[0]!.key) return occurrence;
      const context = nameKeyOf(endOf(occurrence.foundRef));
      const match = keys.find(({ ending }) => context.endsWith(ending));
      return !match || match.key === occurrence.nameKey ? occurrence : renamed(occurrence, match.key);
    });
    if (next.every((occurrence, index) => occurrence === resolved[index])) break;
    resolved = next;
  }
  return resolved;
}

/** Takes the shortest end of the context that holds the key. */
function renamed({ foundRef, blockIndex }: SignOccurrence, nameKey: string): SignOccurrence {
  const context = endOf(foundRef);
  const start = [...context.matchAll(/\b(?=\S)/g)].findLast(({ index }) => context.length - index >= nameKey.length)?.index;
  return { foundRef: { ...foundRef, name: context.slice(start) }, blockIndex, nameKey };
}

/** Without the parenthesis before the sign. */
const endOf = ({ context }: FoundReferenceSign): string => context.replace(/(?<!\s)\s*\($/, '');
