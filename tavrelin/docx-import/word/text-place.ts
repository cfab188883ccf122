/** Finds a place of a Word paragraph in the text that it has become: blanks, formulas and references to figures may read otherwise there. */

interface TextStretch {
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

const SHORTEST = 4;

function findNear(text: string, offset: number, following: string): number {
  const near = Math.min(offset, text.length);
  if (text.startsWith(following, near)) return near;
  const letters = pickLetters(text);
  const place = letters.places.findIndex((at) => at >= near);
  const from = place < 0 ? letters.places.length : place;
  let wanted = pickLetters(following).letters;
  while (wanted.length >= SHORTEST) {
    const [before, after] = [letters.letters.lastIndexOf(wanted, from), letters.letters.indexOf(wanted, from)];
    const found = after < 0 || (before >= 0 && from - before < after - from) ? before : after;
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
