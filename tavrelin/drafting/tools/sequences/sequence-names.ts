/** How a sequence is named in lists and messages. */
import { trustHTML } from '@ember/template';
import { formatList } from '../../../claim-language/format-list.ts';
import { htmlToPlainText } from '../../../common/text/html-text.ts';
import type { Sequence } from '../../../document-services/references/sequence.ts';

type Named = Pick<Sequence, 'number' | 'numberText' | 'nicknameRichText'>;

/** HTML: "3 - IL-2", or "3" without a nickname. */
export const shortLabel = ({ number, nicknameRichText }: Named): string =>
  nicknameRichText ? `${number} - ${nicknameRichText}` : `${number}`;

/** For templates: names hold text with subscript and superscript only. */
export const shownLabel = (sequence: Named) => trustHTML(shortLabel(sequence));

/** "1, 3, & 5"; neighbours become "4–5". */
export const numbersOf = (sequences: readonly Named[]): string =>
  formatList(
    sequences.map(({ number }) => number),
    '&',
  );

/** More names than these would fill the window. */
const MOST_NAMED = 20;

/** "sequence 3 - IL-2", "sequences 3 - IL-2 & 5 - X". */
export function selectionText(sequences: readonly Named[]): string {
  if (sequences.length > MOST_NAMED) return `sequences ${numbersOf(sequences)}`;
  const names = sequences.map(({ number, nicknameRichText }) => ({ number, name: `${number} - ${htmlToPlainText(nicknameRichText)}` }));
  if (names.length === 1) return `sequence ${names[0]!.name}`;
  const mapper = { getIndex: ({ number }: (typeof names)[number]) => number, render: ({ name }: (typeof names)[number]) => name };
  return `sequences ${formatList(names, { conjunction: '&', minRangeDelta: Number.MAX_VALUE, mapper })}`;
}
