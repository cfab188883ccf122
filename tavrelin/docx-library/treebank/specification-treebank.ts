/** The parsed specification: which names each reference sign goes by, and whether they agree. */
import { ComponentPhrase } from './component-phrase.ts';
import { labelOf, REFERENCE_SIGN } from './labels.ts';
import { isPartName, PartNameGroupProps, PartNamePhrase, type PartNameGroup } from './part-name-phrase.ts';
import { Treebank } from './treebank.ts';

export interface PartDescription {
  /** Several parts with one name give the first and the last sign: "112–118". */
  readonly referenceSign: string;
  readonly partNames: readonly { readonly variant: string; readonly count: number }[];
  /** The names do not mean one part. */
  readonly isInconsistent?: true;
}

/** A group whose names are so many times those of the next one is the right one. */
const DOMINANCE = 1.5;

export class SpecificationTreebank extends Treebank {
  private signs: ReadonlyMap<string, readonly PartNamePhrase[]> | undefined;

  constructor(source: string | Element) {
    super(source);
    this.identifyPartNameGroups();
  }

  get partNameGroupProps(): PartNameGroupProps {
    return new PartNameGroupProps(this.root);
  }
  get partNamePhrases(): readonly Element[] {
    return this.phraseElements.filter(isPartName);
  }
  listPartNamePhrases(): readonly PartNamePhrase[] {
    return [...this.referenceSignMap.values()].flat();
  }
  get referenceSignTokens(): readonly Element[] {
    return [...this.root.getElementsByTagName('token')].filter((token) => labelOf(token) === REFERENCE_SIGN);
  }
  get referenceSignMap(): ReadonlyMap<string, readonly PartNamePhrase[]> {
    return (this.signs ??= Map.groupBy(
      this.partNamePhrases.map((element) => {
        const phrase = new PartNamePhrase(element);
        phrase.properties.components = new ComponentPhrase(element).components;
        return phrase;
      }),
      ({ referenceSign }) => referenceSign,
    ));
  }

  get partNameGroupIds(): readonly string[] {
    return this.partNameGroupProps.groupAttributes.map(({ groupId }) => groupId);
  }
  get inconsistentPartNameGroupAttrs(): readonly PartNameGroup[] {
    return this.partNameGroupProps.groupAttributes.filter(({ isInconsistent }) => isInconsistent);
  }
  get inconsistentPartNameGroupIds(): readonly string[] {
    return this.inconsistentPartNameGroupAttrs.map(({ groupId }) => groupId);
  }
  get inconsistentPartNameReferenceSigns(): readonly string[] {
    return [...new Set(this.inconsistentPartNameGroupAttrs.map(({ referenceSign }) => referenceSign))];
  }
  getPartNameGroups(referenceSign: string): ReadonlyMap<string, readonly PartNamePhrase[]> {
    return Map.groupBy(this.referenceSignMap.get(referenceSign) ?? [], ({ groupId }) => groupId);
  }

  identifyPartNameGroups(): void {
    const { partNameGroupProps } = this;
    partNameGroupProps.clearGroups();
    for (const [referenceSign, phrases] of this.referenceSignMap) {
      const groups = bySize(Map.groupBy(phrases, ({ lastRequiredComponent }) => lastRequiredComponent?.stem ?? ''));
      const hasDominant = groups[0]![1].length >= DOMINANCE * (groups[1]?.[1].length ?? 0);
      const correctGroupId = hasDominant ? `${referenceSign}-${groups[0]![0]}` : undefined;
      for (const [stem, members] of groups) {
        const groupId = `${referenceSign}-${stem}`;
        for (const phrase of members) phrase.groupId = groupId;
        partNameGroupProps.pushGroup({ groupId, isInconsistent: groupId !== correctGroupId, correctGroupId, referenceSign });
      }
    }
  }

  /** In the order of their numbers: 2, 12, 12a, 100. */
  get allReferenceSigns(): readonly string[] {
    const keys = new Map(Array.from(this.referenceSignMap.keys(), (sign) => [sign, sign.trim().replace(/^\(?(\d*)/, padNumber)]));
    return [...keys.keys()].sort((one, other) => keys.get(one)!.localeCompare(keys.get(other)!, 'en'));
  }
  describePart(referenceSign: string): PartDescription {
    const groups = bySize(this.getPartNameGroups(referenceSign));
    const partNames = groups.map(([, phrases]) => ({ variant: joinNames(phrases.map(({ name }) => name)), count: phrases.length }));
    return { referenceSign: referenceSign.trim(), partNames, ...(groups.length > 1 && { isInconsistent: true }) };
  }
  /** Neighbours with one name, "bolt 112" to "bolt 118", become one entry. */
  listParts(): readonly PartDescription[] {
    const runs: PartDescription[][] = [];
    for (const part of this.allReferenceSigns.map((sign) => this.describePart(sign))) {
      const run = runs.at(-1);
      if (run && isAnotherOf(run[0]!, part)) run.push(part);
      else runs.push([part]);
    }
    return runs.map((run) => {
      const [first] = run as [PartDescription];
      if (run.length === 1) return first;
      const count = run.reduce((sum, { partNames }) => sum + partNames[0]!.count, 0);
      return { referenceSign: `${first.referenceSign}–${run.at(-1)!.referenceSign}`, partNames: [{ ...first.partNames[0]!, count }] };
    });
  }
}

/** Groups of one size keep their order. */
const bySize = <Member>(groups: ReadonlyMap<string, readonly Member[]>): [string, readonly Member[]][] =>
  [...groups].sort(([, one], [, other]) => other.length - one.length);

const padNumber = (_start: string, digits: string): string => `0000000${digits}`.slice(digits ? -8 : 0);

/** "widget(s) | widget housing". */
function joinNames(names: readonly string[]): string {
  const inLine = names.map((name) => (/^[A-Z][a-z](?!.*\s[A-Z][a-z])/.test(name) ? name[0]!.toLowerCase() + name.slice(1) : name));
  const joined: string[] = [];
  for (const name of [...new Set(inLine)].sort()) {
    if (joined.length && name === `${joined.at(-1)}s`) joined.push(`${joined.pop()}(s)`);
    else joined.push(name);
  }
  return joined.join(' | ');
}

/** Numbers below 100 stand for themselves, and so do parts whose names disagree. */
function isAnotherOf(first: PartDescription, part: PartDescription): boolean {
  const hundreds = String(Math.round(parseInt(first.referenceSign, 10) / 100));
  const hasOneName = [first, part].every(({ referenceSign, isInconsistent }) => /^\d{3}/.test(referenceSign) && !isInconsistent);
  return hasOneName && first.partNames[0]!.variant === part.partNames[0]!.variant && part.referenceSign.startsWith(hundreds);
}
