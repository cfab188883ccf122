/** The language of claims: tagging beside wink-nlp, indexing for the phrase search, and endless texts, on which no pattern may run away. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import model from 'wink-eng-lite-web-model';
import winkNLP from 'wink-nlp';
import { listAcronyms } from '../tavrelin/claim-language/acronyms.ts';
import { decorateClaimParagraphs } from '../tavrelin/claim-language/claims/claim-paragraphs.ts';
import { parseClaimReferences } from '../tavrelin/claim-language/claims/claim-references.ts';
import { statusKeyFromText } from '../tavrelin/claim-language/claims/claim-status.ts';
import { Token } from '../tavrelin/claim-language/claim-token.ts';
import { groupReferenceSignsResolvingNames } from '../tavrelin/claim-language/group-reference-signs.ts';
import { pluralize, singularize } from '../tavrelin/claim-language/noun-forms.ts';
import { expandNumberRanges, findLabeledRanges } from '../tavrelin/claim-language/number-ranges.ts';
import { NumberTemplate } from '../tavrelin/claim-language/number-template.ts';
import { matchAcronymExpansion, PhraseSearch } from '../tavrelin/claim-language/phrase-search.ts';
import { identifySectionHeadings } from '../tavrelin/claim-language/section-headings.ts';
import { applyStatusCase } from '../tavrelin/claim-language/claims/status-case.ts';
import { tagText } from '../tavrelin/claim-language/tag-text.ts';
import { extractTermCandidates } from '../tavrelin/claim-language/term-candidates.ts';
import { findTermDefinitions } from '../tavrelin/claim-language/term-definitions.ts';
import { tokenizeBlocks } from '../tavrelin/claim-language/tokenize.ts';
import { conjugate, stemVerb } from '../tavrelin/claim-language/verb-forms.ts';
import { median, type BenchRow } from './row.ts';

/** Public patent texts, one paragraph a line. */
const paragraphs = readFileSync(join(import.meta.dirname, 'texts/patents.txt'), 'utf8')
  .trim()
  .split('\n');

export async function run(): Promise<BenchRow[]> {
  const text = textOf(30_000);
  const tagger = winkNLP(model, ['sbd', 'pos']);
  const [tagging, rival] = taggingInTurns(
    () => tagText(text),
    () => tagger.readDoc(text).tokens().out(tagger.its.pos),
  );
  // The rival of this row is four times the shorter run: if that takes 50 ms, 200 are expected and
  // 400 allowed. Work that grows with the square of the length would take 16 times as long, which
  // is four times the rival.
  const long = textOf(120_000);
  return [
    { work: 'Tag 30,000 words', ours: tagging, rival: { name: 'wink-nlp', value: rival }, limit: 1 },
    {
      work: 'Tag 120,000 words',
      ours: await median(() => tagText(long)),
      rival: { name: 'four times 30,000', value: 4 * tagging },
      limit: 2, // more to clean up after; runaway growth would give 4
    },
    { work: 'Index 100 pages for the phrase search', ours: await median(() => indexBlocks(textOf(50_000))), limit: 100 },
    slowestOnEndlessText(),
  ];
}

/** Medians of many rounds in turns: both grow faster for a while, and the machine has other work. */
function taggingInTurns(...taggers: (() => unknown)[]): [ours: number, rival: number] {
  // `map` makes a separate list for each tagger, where `fill` would put the same one in every
  // place.
  const times = taggers.map((): number[] => []);
  for (let round = 0; round < 60; round++)
    for (const [index, tag] of taggers.entries()) {
      const start = performance.now();
      tag();
      times[index]!.push(performance.now() - start);
    }
  // Of 60 sorted times, index 30 is the upper of the two in the middle. The comparison is needed
  // because `sort` would otherwise order numbers as text.
  return times.map((all) => all.sort((a, b) => a - b)[30]) as [number, number];
}

/**
 * Takes whole paragraphs and starts over at the first when they run out, so the text has at least
 * as many words as asked for and exceeds that by less than one paragraph.
 */
function textOf(words: number): string {
  const lines: string[] = [];
  for (let count = 0, line = 0; count < words; line++) {
    const paragraph = paragraphs[line % paragraphs.length]!;
    lines.push(paragraph);
    // An empty line still counts as one word, since splitting it gives one empty string, and so
    // the loop comes to its end.
    count += paragraph.split(' ').length;
  }
  return lines.join('\n');
}

function indexBlocks(text: string): PhraseSearch {
  const search = new PhraseSearch();
  for (const records of tokenizeBlocks(text)) {
    const block: Token[] = [];
    // Each token is given the very array it is then put into. The block is therefore filled in
    // place, and goes to the search only when it is complete.
    for (const record of records) block.push(new Token(record, block));
    search.addBlock(block);
  }
  return search;
}

/**
 * The keys are the names shown in the row. Each entry is called with the text alone, so functions
 * that take lists, lines or further arguments are wrapped.
 */
const readers: Readonly<Record<string, (text: string) => unknown>> = {
  applyStatusCase: (text) => applyStatusCase(text, 'title'),
  conjugate,
  // Plain lines stand in for paragraphs here: `String` gives the text of a line, and the last
  // function gives nothing back.
  decorateClaimParagraphs: (text) =>
    decorateClaimParagraphs(text.split('\n'), { getText: String, isEmpty: (line) => !line.trim() }, () => undefined),
  expandNumberRanges,
  extractTermCandidates,
  findLabeledRanges,
  findTermDefinitions,
  groupReferenceSigns: (text) => groupReferenceSignsResolvingNames([text]),
  identifySectionHeadings: (text) => identifySectionHeadings(text.split('\n')),
  listAcronyms,
  // The acronym in brackets comes after the endless text, so the search for its expansion has the
  // whole megabyte in front of it.
  matchAcronymExpansion: (text) => matchAcronymExpansion('AAA', `${text} (AAA) `),
  'NumberTemplate.fromString': NumberTemplate.fromString,
  parseClaimReferences,
  // Building the index counts here as well as the search in it.
  phraseSearch: (text) => indexBlocks(text).search('a lamp'),
  pluralize,
  singularize,
  statusKeyFromText,
  stemVerb,
};

/** A megabyte each: of digits, commas, blanks, brackets, letters and mixtures. */
function slowestOnEndlessText(): BenchRow {
  let slowest = { work: '', ours: 0 };
  for (const unit of ['1', ',', ' ', '\n', '(', ')', '[', '{', 'a', 'A', 'a ', '1, ', '[1] ', 'lid 10 ', 'claim 1 ']) {
    // `repeat` drops the fraction: `1, ` has three characters and is repeated 333,333 times. The
    // `x` at the end makes a pattern fail that wants the run to reach the end of the text, and
    // only such a failure shows whether it then tries again from every place.
    const text = `1. ${unit.repeat(1_000_000 / unit.length)}x`;
    for (const [name, read] of Object.entries(readers)) {
      // Each pair is run once, without a median: 15 units through 18 readers make 270 runs, and a
      // pattern that runs away stands out in a single one.
      const start = performance.now();
      read(text);
      const ours = performance.now() - start;
      if (ours > slowest.ours) slowest = { work: `1 MB of ${JSON.stringify(unit)} through ${name}, the slowest`, ours };
    }
  }
  // Only the slowest pair becomes a row, so if that one stays within a second, all of them do.
  return { ...slowest, limit: 1000 };
}
