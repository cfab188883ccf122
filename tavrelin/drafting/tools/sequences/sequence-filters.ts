/** Which sequences the page shows, and what makes one a duplicate. */
import type { Sequence } from '../../../document-services/references/sequence.ts';

export interface SequenceFilter {
  readonly key: 'all' | 'duplicates' | 'flagged' | 'undefinedOrganisms';
  readonly label: string;
  readonly passes: (sequence: Sequence, duplicates: ReadonlySet<Sequence>) => boolean;
}

export const filterOptions: readonly SequenceFilter[] = [
  { key: 'all', label: 'All Sequences', passes: () => true },
  { key: 'duplicates', label: 'Duplicate Sequences', passes: (sequence, duplicates) => duplicates.has(sequence) },
  { key: 'flagged', label: 'Flagged Sequences', passes: ({ flags }) => flags.hasAnySet },
  { key: 'undefinedOrganisms', label: 'Undefined Organism', passes: ({ organism }) => !organism.trim() },
];

/** Those with the same listing or the same nickname as another one, to the letter. */
export function findDuplicates(sequences: readonly Sequence[]): ReadonlySet<Sequence> {
  const duplicates = new Set<Sequence>();
  for (const read of [({ listingText }: Sequence) => listingText, ({ nicknameRichText }: Sequence) => nicknameRichText]) {
    const first = new Map<string, Sequence>();
    for (const sequence of sequences) {
      const text = read(sequence);
      const same = first.get(text);
      if (text && same) duplicates.add(same).add(sequence);
      else first.set(text, sequence);
    }
  }
  return duplicates;
}
