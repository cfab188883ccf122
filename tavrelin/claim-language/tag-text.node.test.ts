import { expect, test } from 'vitest';
import { posTag } from './pos-tags.ts';
import { splitSentences } from './split-sentences.ts';
import { tagText, type TagTextOptions } from './tag-text.ts';
import type { NounAnalysis, VerbAnalysis } from './word-analysis.ts';

const tokensOf = (text: string, options?: TagTextOptions) => tagText(text, options).flatMap(({ tokens }) => tokens);
const tagged = (text: string, options?: TagTextOptions): string =>
  tokensOf(text, options)
    .map((token) => `${token.text}/${token.pos!.tags ?? token.pos!.tag}`)
    .join(' ');
const single = { dont_combine: true };

test('sentences keep their blanks where the caller wants them', () => {
  const text = '  First one.  Second one. ';
  expect(splitSentences(text, 'trim')).toEqual(['First one.', 'Second one.']);
  expect(splitSentences(text, 'split')).toEqual(['  ', 'First one.', '  ', 'Second one.', ' ']);
  expect(splitSentences(text)).toEqual(['  ', 'First one.  ', 'Second one. ']);
  expect(splitSentences(text, 'leading')).toEqual(['  First one.', '  Second one.', ' ']);
  expect(() => splitSentences(text, 'none' as 'trim')).toThrow(
    "Invalid space handling option: none. Valid options are: 'leading', 'trailing', 'trim', 'split'.",
  );
});

test.each(['See Fig. 3 of U.S. Pat. No. 5,123,456, e.g. by J. Smith et al. Nature.', '12. A method of approx. 5 steps, cf. Eq. 7.'])(
  '"%s" is one sentence',
  (text) => {
    expect(splitSentences(text)).toEqual([text]);
  },
);

test.each([
  ['the coupled device', 'the coupled device/DT|JJ|NN'],
  ['a processor capable of storing', 'a processor/DT|NN capable/JJ of/INN storing/JJ'],
  ['the device quickly rotates the lever', 'the device/DT|NN quickly rotates/RB|VB the lever/DT|NN'],
  ['when the valve opens, the gate drives a wheel', 'when/GC the valve/DT|NN opens,/VBZ the gate/DT|NN drives/VBZ a wheel/DT|NN'],
  [
    'a lid comprising a shaft, wherein the shaft rotates.',
    'a lid/DT|NN comprising/VBC a shaft,/DT|NN wherein/INN the shaft/DT|NN rotates./VBZ',
  ],
  ['wherein the lid opens and the shaft rotates', 'wherein/INN the lid/DT|NN opens/VBZ and/CC the shaft/DT|NN rotates/VBZ'],
  [
    'wherein a lever moves the lid, and the shaft rotates',
    'wherein/INN a lever/DT|NN moves/VBZ the lid,/DT|NN and/CC the shaft/DT|NN rotates/VBZ',
  ],
  [
    'wherein a lever moves the lid and the valve plates',
    'wherein/INN a lever/DT|NN moves/VBZ the lid/DT|NN and/CC the valve plates/DT|NN|NN',
  ],
  ['wherein the lid opens when it turns', 'wherein/INN the lid/DT|NN opens/VBZ when/GC it/PRP turns/VBZ'],
  ['the valve plates and the pump motors', 'the valve plates/DT|NN|NN and/CC the pump motors/DT|NN|NN'],
  ['a first', 'a/DT first/JJ'],
  ['a device further comprising at least one of a lid', 'a device/DT|NN further comprising/VBCF at least one of/JJC a lid/DT|NN'],
  ['it is placed in this embodiment, the lid', 'it/PRP is/CP placed/JJ in this embodiment,/INP the lid/DT|NN'],
  ['the lid in  accordance with claim 3', 'the lid/DT|NN in accordance with/INN claim/NN 3/CD'],
])('"%s" is tagged %s', (text, expected) => {
  expect(tagged(text)).toBe(expected);
});

test.each([
  ['The Lid', 'Lid NN capitalised'],
  ['the coupled lid', 'coupled JJ determiner signal before ambiguous verb/adjective'],
  ['lids coupled', 'coupled VB ed'],
  ['it has 0', '0 CD regex suffix'],
  ['lids 2nd', '2nd CD parsefloat'],
  ['lids comprising', 'comprising VBC lexicon'],
  ['lids will be', 'will be CP lexicon'],
  ['an end-to-end', 'end-to-end JJ hyphenated compound adjective'],
  ['lids –', '– UH wordless_string'],
])('in "%s" is read %s', (text, expected) => {
  const tokens = tokensOf(text, single).map(({ text: word, pos, posReason }) => `${word} ${pos!.tag} ${posReason}`);
  expect(tokens).toContain(expected);
});

test('every token knows its place in the text', () => {
  const text = ' A lid.\nIt  is at  least one lid; they cannot  turn.';
  const tokens = tokensOf(text, single);
  expect(tokens.map(({ text: word, offset }) => `${word}@${offset}`).join(' ')).toBe(
    'A@1 lid.@3 It@8 is@12 at least one@-1 lid;@29 they@34 @39 cannot@39 turn.@47',
  );
  expect(tokens.filter(({ start }) => start)).toHaveLength(2);
  expect(tagText(' \n')).toEqual([]);
});

test('a caller may tag words first', () => {
  const preprocessor: TagTextOptions['preprocessor'] = (tokens) =>
    tokens.map((token) => (/^(?:big|lid)/.test(token.text) ? token.copy({ pos: posTag('NNCT') }) : token));
  expect(tagged('the big lid turns', { preprocessor })).toBe('the/DT big lid/NNCT turns/NN');
});

test('single words have a finer reading', () => {
  const analyses = 'devices plurality it larger comprising had LEDs'.split(' ').map((word) => tokensOf(word)[0]!.analysis);
  expect(analyses.map((analysis) => (analysis as NounAnalysis).which)).toEqual(['NNS', 'NNC', 'PRP', 'JJR', 'VBG', 'VBD', 'NNS']);
  expect(analyses[0]).toMatchObject({ isPlural: true, article: 'a' });
  expect((analyses[0] as NounAnalysis).conjugate()).toEqual({ singular: 'device', plural: 'devices' });
  expect(analyses.slice(4, 6).map((verb) => [(verb as VerbAnalysis).form, (verb as VerbAnalysis).tense])).toEqual([
    ['gerund', 'present'],
    ['past', 'past'],
  ]);
});

test('a verb gives its base form', () => {
  const [, receiving] = tokensOf('by receiving', single);
  expect([receiving!.pos!.tag, receiving!.stem]).toEqual(['VBG', 'receive']);
});
