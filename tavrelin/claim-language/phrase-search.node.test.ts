import { expect, test } from 'vitest';
import { Token } from './claim-token.ts';
import { matchAcronymExpansion, PhraseSearch } from './phrase-search.ts';
import { TokenPhrase } from './token-phrase.ts';
import { tokenizeBlocks } from './tokenize.ts';

const claim = { number: 3, numberText: 'claim 3' };

function searchIn(...lines: string[]): PhraseSearch {
  const search = new PhraseSearch();
  for (const records of tokenizeBlocks(lines.join('\n'))) {
    const block: Token[] = [];
    for (const record of records) block.push(new Token(record, block, claim));
    search.addBlock(block);
  }
  return search;
}
const find = (query: string, ...lines: string[]): string[] =>
  searchIn(...lines)
    .search(query)
    .map(({ text }) => text);

test.each([
  ['LED', 'a light emitting diode (LED) is lit', 'light emitting diode'],
  ['LED', 'LED (light emitting diode) lamps', 'light emitting diode'],
  ['LED', 'first light, then light emitting diode (LED)', 'light emitting diode'],
  ['LED', 'the light emitting diode or LED, which', 'light emitting diode'],
  ['LEDs', 'light-emitting diodes (hereinafter "LEDs") are', 'light-emitting diodes'],
  ['P2P', 'P2P (peer to peer) nets', 'peer to peer'],
  ['OD', 'a display of organic (OD) kind', 'display of organic'],
  ['LED', 'LED (light that is emitted by a small diode)', undefined],
  ['LED', 'an LED lamp', undefined],
])('%s in "%s" is %s', (acronym, line, longForm) => {
  const match = matchAcronymExpansion(acronym, line);
  expect(match?.[0]).toBe(longForm);
  if (match) expect(line.slice(match.index)).toMatch(new RegExp(`^${longForm}`));
});

test.each([
  ['emitting lights', ['a light that emits; an emitted light'], ['light that emits', 'emitted light']],
  ['the light diode', ['diode big light diode'], ['light diode']],
  ['lamp', ['a lamp, wherein the Lamp'], ['lamp', 'Lamp']],
  ['red lamp', ['a red switch; a lamp', 'red', 'lamp'], []],
  ['red lamp', [`red ${'very '.repeat(14)}lamp`, `red ${'very '.repeat(15)}lamp`], [`red ${'very '.repeat(14)}lamp`]],
  [
    'LED lamp',
    ['a light emitting diode (LED)', 'a lamp, an LED', 'a lamp of a light emitting diode'],
    ['lamp, an LED', 'lamp of a light emitting diode'],
  ],
  ['AB', ['apple CD (AB) or cider AB (CD)'], ['AB', 'AB']],
  ['gear', ['lever'], []],
])('"%s" in %j is found at %j', (query, lines, phrases) => {
  expect(find(query, ...lines)).toEqual(phrases);
});

test('the number of phrases can be limited', () => {
  const search = searchIn('a lamp, a lamp, a lamp');
  expect(search.search('lamp', undefined, 2)).toHaveLength(2);
  expect(search.search('the lamps')).toBe(search.search('lamp'));
});

test('a phrase knows the text around it', () => {
  const [phrase] = searchIn('claims', 'When the red lamp, is lit').search('red lamps');
  expect(phrase).toMatchObject({
    text: 'red lamp',
    precedingText: 'When the ',
    succeedingText: ', is lit',
    withArticle: 'the red lamp',
    paragraphRef: 'claim 3 ¶2',
    phraseId: '1:9-1:17',
    phraseLength: 3,
    wordLength: 2,
  });
  const [when, , the, , red, , lamp, , , is] = phrase!.blockTokens;
  expect([when, the, red, lamp, is].map((token) => phrase!.wordDist(token!))).toEqual([1, 0, 0, 0, 0]);
  phrase!.add(the);
  expect([...phrase!].join('')).toBe('the red lamp');
  const [stranger] = searchIn('lamp').search('lamp');
  expect(() => phrase!.add(stranger!.first)).toThrow("Can't add foreign token");
  expect([new TokenPhrase().wordDist(the!), phrase!.wordDist(stranger!.first!)]).toEqual([-Infinity, Infinity]);
});
