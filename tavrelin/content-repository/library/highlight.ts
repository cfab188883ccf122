/** What a search shows of a text: its hits marked, each with some words around it. */
import { regex } from '../../common/text/regex.ts';
import { normalise, splitAtWords, wordsOf } from './search-words.ts';

/** In characters, on each side of a hit. */
const CONTEXT = 50;

interface Piece {
  readonly text: string;
  /** A gap is what stands between two words. */
  readonly kind: 'hit' | 'word' | 'gap';
}

export interface Highlighted {
  /** Safe HTML. */
  readonly highlighted: readonly string[];
  readonly occurrenceCount: number;
}

/** Finds each phrase as it is written, in any case, and not within a longer word. */
export function makeExactTermRegex(phrases: readonly string[], flags = 'gi'): RegExp {
  const edgeOf = (isWord: boolean) => (isWord ? '\\b' : '');
  return new RegExp(
    phrases.map((phrase) => edgeOf(/^\w/.test(phrase)) + regex`/${phrase}/E`.source + edgeOf(/\w$/.test(phrase))).join('|'),
    flags,
  );
}

/** For all texts of one search. `quoted` are phrases to be found as they stand, `nonQuoted` the pieces of the query between them. */
export function createHighlighter(quoted: readonly string[], nonQuoted: readonly string[]): (text: string) => Highlighted {
  const isHit = nonQuoted.length ? wordTest(nonQuoted) : undefined;
  return (text) => {
    const pieces = findPhrases(text, quoted).flatMap((piece) => (piece.kind === 'hit' ? piece : findWords(piece.text, isHit)));
    const runs = cutRuns(joinHits(pieces));
    return {
      highlighted: runs.map((run) => run.map(toHtml).join('')),
      occurrenceCount: runs.flat().filter(({ kind }) => kind === 'hit').length,
    };
  };
}

function findPhrases(text: string, phrases: readonly string[]): Piece[] {
  const pieces: Piece[] = [];
  let end = 0;
  if (phrases.length)
    for (const { 0: found, index } of text.matchAll(makeExactTermRegex(phrases))) {
      pieces.push({ text: text.slice(end, index), kind: 'word' }, { text: found, kind: 'hit' });
      end = index + found.length;
    }
  return [...pieces, { text: text.slice(end), kind: 'word' }];
}

/** Words of the query count whole, a piece of one word also as the beginning of longer words. Texts have few different words. */
function wordTest(nonQuoted: readonly string[]): (word: string) => boolean {
  const words = new Set(wordsOf(nonQuoted.join(' ')));
  const beginnings = nonQuoted.map((piece) => piece.toLowerCase());
  const known = new Map<string, boolean>();
  return (word) => {
    let isHit = known.get(word);
    if (isHit === undefined) {
      isHit = words.has(normalise(word)) || beginnings.some((beginning) => word.toLowerCase().startsWith(beginning));
      known.set(word, isHit);
    }
    return isHit;
  };
}

/** An empty gap closes the text: a word before a phrase stays a hit of its own. */
function findWords(text: string, isHit: ((word: string) => boolean) | undefined): Piece[] {
  const cut = isHit ? splitAtWords(text) : [{ text, isWord: true }];
  const pieces = cut.map(({ text, isWord }): Piece => ({ text, kind: !isWord ? 'gap' : isHit?.(text) ? 'hit' : 'word' }));
  return [...pieces.filter((piece) => piece.text), { text: '', kind: 'gap' }];
}

/** Two hits with one gap between them are one. */
function joinHits(pieces: readonly Piece[]): Piece[] {
  const joined: Piece[] = [];
  for (const piece of pieces) {
    const [hit, gap] = [joined.at(-2), joined.at(-1)];
    if (piece.kind === 'hit' && gap?.kind === 'gap' && hit?.kind === 'hit')
      joined.splice(-2, 2, { text: hit.text + gap.text + piece.text, kind: 'hit' });
    else joined.push(piece);
  }
  return joined;
}

/** From some words before the first hit to some behind the last, with all that stands between. Hits that touch end a run. */
function cutRuns(pieces: readonly Piece[]): Piece[][] {
  const runs: Piece[][] = [[]];
  for (const piece of pieces) {
    const run = runs.at(-1)!;
    const last = run.at(-1);
    if (!piece.text) continue;
    if (piece.kind === 'hit' && last?.kind === 'hit') runs.push([piece]);
    else if (piece.kind === 'hit' || !last || last.kind === 'hit') run.push(piece);
    else run[run.length - 1] = { text: last.text + piece.text, kind: 'word' };
  }
  return runs.filter((run) => run.some(({ kind }) => kind === 'hit'));
}

function toHtml({ text, kind }: Piece, index: number, run: readonly Piece[]): string {
  if (kind === 'hit') return `<mark>${escapeText(text)}</mark>`;
  if (index === 0) return escapeText(endOf(text));
  return escapeText(index === run.length - 1 ? beginningOf(text) : text);
}

/** Whole words, unless there are none. The character before or behind tells where words end. */
const endOf = (text: string): string =>
  text.length <= CONTEXT ? text : `…${/\b\w.{0,49}$/.exec(text.slice(-CONTEXT - 1))?.[0] ?? text.slice(-CONTEXT)}`;
const beginningOf = (text: string): string =>
  text.length <= CONTEXT ? text : `${/^.{0,49}\w\b/.exec(text.slice(0, CONTEXT + 1))?.[0] ?? text.slice(0, CONTEXT)}…`;

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\u00a0': '&nbsp;' };
const escapeText = (text: string): string => text.replace(/[&<>\u00a0]/g, (character) => escapes[character]!);
