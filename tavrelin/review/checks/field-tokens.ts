/** Cuts the texts of the open document into words that know their place. */
import { tokenizeBlocks } from '../../claim-language/tokenize.ts';
import { splitSentences } from '../../claim-language/split-sentences.ts';
import type { SpecField } from '../../document-services/spec/spec-section.ts';
import { EditorToken } from './authoring-phrase.ts';
import { readRuns, textBlocksIn, TextBlock, textOf, type TextRun } from './text-block.ts';

/** One for all fields that are read together, so that numbers run on. Start it at 0, 0. */
export interface TokenCounter {
  paragraphNumber: number;
  tokenIndex: number;
}

/** One list per block that has text left, in document order. */
export function* getFieldTokens(field: SpecField, counter: TokenCounter): Generator<readonly EditorToken[]> {
  const { domContainer } = field;
  for (const element of textBlocksIn(domContainer)) {
    const runs = readRuns(domContainer, element);
    const block = new TextBlock(field, element, textOf(runs));
    if (block.isNumbered) counter.paragraphNumber++;
    if (runs.length) yield tokenizeBlock(block, runs, counter);
  }
}

function tokenizeBlock(block: TextBlock, runs: readonly TextRun[], counter: TokenCounter): readonly EditorToken[] {
  const { paragraphNumber } = counter;
  const blockTokens: EditorToken[] = [];
  const sentences = splitSentences(block.text);
  let sentence = 0;
  let sentenceEnd = sentences[0]!.length;
  let first = 0;
  for (const record of tokenizeBlocks(block.text)[0]!) {
    const start = record.charOffset;
    const end = start + record.tk.length;
    while (start >= sentenceEnd && sentence < sentences.length - 1) sentenceEnd += sentences[++sentence]!.length;
    while (first < runs.length - 1 && runs[first + 1]!.start <= start) first++;
    const covering: TextRun[] = [];
    for (let at = first; at < runs.length && runs[at]!.start < end; at++) covering.push(runs[at]!);
    const place = {
      block,
      paragraphNumber,
      sentenceId: `${paragraphNumber}-${sentence}`,
      tokenIndex: counter.tokenIndex++,
      isSubSup: covering.some(({ isSubSup }) => isSubSup),
      tag: covering.find(({ tag }) => tag)?.tag,
    };
    blockTokens.push(new EditorToken({ ...record, blockIdx: block.path[0]! }, blockTokens, place));
  }
  return blockTokens;
}
