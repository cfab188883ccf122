import { expect, test } from 'vitest';
import { getAcronym, listAcronyms } from './acronyms.ts';
import { Token, type TokenRecord } from './claim-token.ts';
import { stemWord } from './stem-word.ts';
import { tokenizeBlocks } from './tokenize.ts';

/** Words as they are, [acronyms] with their hint, {codes}; blanks and punctuation left out. */
const write = ({ tk, tokenType, acronymIntroHint }: TokenRecord): string =>
  ({ word: tk, acronym: `[${tk} ${acronymIntroHint}]`, gibberish: `{${tk}}` })[tokenType as string] ?? '';
const words = (line: string): string => tokenizeBlocks(line)[0]!.map(write).filter(Boolean).join(' ');

test('every token knows its place', () => {
  const [first, second] = tokenizeBlocks('The light emitting diode (LED) is lit.\r\n');
  expect(first!.map(({ tk }) => tk).join('|')).toBe('The| |light| |emitting| |diode| |(|LED|)| |is| |lit|.|\r');
  expect(first![9]).toEqual({
    tk: 'LED',
    tokenType: 'acronym',
    charOffset: 26,
    blockIdx: 0,
    wordIdx: 4,
    clauseIdx: 0,
    acronym: 'LED',
    acronymIntroHint: 'before',
  });
  expect(second).toEqual([]);
  const claim = tokenizeBlocks('A device comprising: a lamp; and a switch, wherein the lamp is lit')[0]!;
  expect(
    ['A', 'comprising', 'lamp', ';', 'switch', 'wherein', 'lit'].map((word) => claim.find(({ tk }) => tk === word)!.clauseIdx),
  ).toEqual([0, 1, 1, 2, 2, 3, 3]);
});

test.each([
  ['LED (light emitting diode) lamps', '[LED after] light emitting diode lamps'],
  ['a diode or LED, which', 'a diode or [LED before] which'],
  ['a diode (hereinafter "LED") lamp', 'a diode hereinafter [LED before] lamp'],
  ['Diode (LED) lamps of a long description', 'Diode [LED before] lamps of a long description'],
  ['the PCT', 'the [PCT none]'],
  ['the PCT application, PCT/US01', 'the PCT application {PCT/US01}'],
  ['FIG. 2 and SEQ ID NO: 1', 'FIG 2 and SEQ ID NO 1'],
  ['II and XIV, CO2, US1234 and R1', 'II and XIV CO2 US1234 and R1'],
  ['wherein R1 is OH', 'wherein R1 is OH'],
  ['the LEDs of a PAM-4 link', 'the [LEDs none] of a [PAM-4 none] link'],
  ['THE LED AND THE LAMP', 'THE LED AND THE LAMP'],
  ["with N,N'-diisopropylethylamine, 9-O-Dimethoxytrityl.", "with {N,N'-diisopropylethylamine} {9-O-Dimethoxytrityl}"],
  ["a word-processor, don't; the device’s (2-bit) x = y", "a word-processor don't the device s 2-bit x = y"],
])('"%s" is read as %s', (line, expected) => {
  expect(words(line)).toBe(expected);
});

test('acronyms are found in text', () => {
  expect(['LED lamp', 'the LED', ''].map(getAcronym)).toEqual(['LED', '', '']);
  expect(listAcronyms('an LED, a RAM and an LED')).toEqual(['LED', 'RAM', 'LED']);
});

test('words that mean the same have the same stem', () => {
  const same = [
    ['apparatus', 'apparatuses'],
    ['Lights', 'light(s)', 'lighting'],
    ['person', 'people'],
    ['have', 'has', 'had'],
    ['identify', 'identification'],
    ['this', 'these', 'those', 'them'],
  ];
  for (const group of same) expect(new Set(group.map(stemWord)).size, group.join()).toBe(1);
  expect(stemWord('(light-emitting)')).toBe(`${stemWord('light')} ${stemWord('emitting')}`);
  expect(['LEDs', 'one', ''].map(stemWord)).toEqual(['LEDs', 'one', '']);
});

test('a token finds the words around it', () => {
  const block: Token[] = [];
  for (const record of tokenizeBlocks('Said lamp, an LED')[0]!) block.push(new Token(record, block, { number: 3, numberText: 'claim 3' }));
  const lamp = block[2]!;
  expect([lamp.prevWord, lamp.nextWord, lamp.nthWordAway(2), lamp.nthWordAway(3), lamp.nthWordAway(0)].map(String)).toEqual([
    'Said',
    'an',
    'LED',
    'undefined',
    'lamp',
  ]);
  expect([lamp.tkIdx, lamp.clauseId, lamp.endPath, lamp.blockText, lamp.prevWord!.isArticle, lamp.claimNumber]).toEqual([
    2,
    '0-0',
    [0, 9],
    'Said lamp, an LED',
    true,
    3,
  ]);
});
