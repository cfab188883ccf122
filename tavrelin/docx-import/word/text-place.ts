/** Finds a place of a Word paragraph in the text that it has become: blanks, formulas and references to figures may read otherwise there. */
import type { TextPlace } from '../../document-services/base/text-places.ts';

export interface TextStretch {
  readonly offset: number;
  readonly text: string;
}

/** `following` is what the Word paragraph has from the place on. The least certain answer is the offset as it is. */
export function findTextPlace(text: string, offset: number, marked: string, following: string): TextStretch {
  const start = findNear(text, offset, following);
  const rest = text.slice(start);
  if (!marked || rest.startsWith(marked)) return { offset: start, text: marked };
  return { offset: start, text: rest.slice(0, measure(rest, marked)) };
}

/** Where text nearest to the offset begins, or -1. */
export function nearestIndexOf(text: string, wanted: string, offset: number): number {
  const [before, after] = [text.lastIndexOf(wanted, offset), text.indexOf(wanted, offset)];
  return after < 0 || (before >= 0 && offset - before < after - offset) ? before : after;
}

/** Shorter texts stand everywhere. */
const TELLING = 16;

/**
 * A place in a text that has been edited since. Nothing is found where the marked text has changed, or all that followed the place:
 * a comment or change must not land on other words.
 */
export function findUnchangedText(
  text: string,
  { offset, text: marked = '', locatorText = '' }: Partial<TextPlace>,
): TextStretch | undefined {
  const withBlanks = (each: string) => each.replaceAll(/\s/g, ' ');
  const plain = withBlanks(text);
  const stretchAt = (place: number): TextStretch => ({ offset: place, text: text.slice(place, place + marked.length) });
  const wanted = withBlanks(marked.length > locatorText.length ? marked : locatorText);
  if (!wanted) return { offset: text.length, text: '' };
  const shortest = Math.min(wanted.length, Math.max(marked.length, TELLING));
  for (let length = wanted.length; ; length = Math.max(length >> 1, shortest)) {
    const place = nearestIndexOf(plain, wanted.slice(0, length), offset ?? 0);
    if (place >= 0) return stretchAt(place);
    if (length === shortest) break;
  }
  const place = marked ? plain.indexOf(withBlanks(marked)) : -1;
  const isOnlyOne = place >= 0 && place === plain.lastIndexOf(withBlanks(marked));
  return isOnlyOne ? stretchAt(place) : undefined;
}

const SHORTEST = 4;

function findNear(text: string, offset: number, following: string): number {
  const near = Math.min(offset, text.length);
  if (text.startsWith(following, near)) return near;
  const letters = pickLetters(text);
  const place = letters.places.findIndex((at) => at >= near);
  const from = place < 0 ? letters.places.length : place;
  let wanted = pickLetters(following).letters;
  while (wanted.length >= SHORTEST) {
    const found = nearestIndexOf(letters.letters, wanted, from);
    if (found >= 0) return letters.places[found]!;
    wanted = wanted.slice(0, wanted.length >> 1);
  }
  return near;
}

/** How many characters the marked text has here. */
function measure(text: string, marked: string): number {
  const { letters, places } = pickLetters(text);
  const wanted = pickLetters(marked).letters;
  return wanted && letters.startsWith(wanted) ? places[wanted.length - 1]! + 1 : marked.length;
}

/** Without blanks, with the offset of each. */
function pickLetters(text: string): { readonly letters: string; readonly places: readonly number[] } {
  const found = [...text.matchAll(/\S/g)];
  return { letters: found.join(''), places: found.map(({ index }) => index) };
}
