import { expect, test } from 'vitest';
import { replaceByWords, restoreChemicalName, restorePartName, restoreThreeWords } from './token-repairs.ts';
import { TreebankElement } from './treebank-element.ts';
import { newElement, newNounPhrase, newPhrase, newWordToken } from './treebank-element-factory.ts';

/** As "np[dt:the _ nn:lever]", with "_" for a blank. */
const show = (element: Element): string => {
  const label = element.getAttribute('pos') ?? '';
  if (element.localName !== 'token') return `${label || element.localName}[${Array.from(element.children, show).join(' ')}]`;
  return element.getAttribute('type') === 'space' ? '_' : `${label}:${element.textContent}`;
};
const phraseOf = (...tokens: readonly (readonly [label: string, text: string])[]): Element => {
  const phrase = newNounPhrase();
  phrase.append(...tokens.map(([label, text]) => newElement(label, text)));
  return phrase;
};

test.each([
  ['S', '', 'sentence[]'],
  ['NP', '', 'np[]'],
  ['SBAR', '', 'sbar[]'],
  ['NN', 'lever', 'nn:lever'],
  ['JJ', 'First', 'jjo:First'],
  ['VBG', 'x', null],
  ['vb', 'Comprising', 'vbt:Comprising'],
  ['-LRB-', '-LRB-', '-lrb-:('],
  [',', ',', ',:,'],
  ['SPACE', ' ', '_'],
])('the label %s with "%s"', (label, text, expected) => {
  if (expected === null) expect(() => newElement(label, text)).toThrow("can't set text on a unknown element");
  else expect(show(newElement(label, text))).toBe(expected);
});

test('what cannot be made or set', () => {
  expect(() => newPhrase('')).toThrow("can't create Phrase without a part-of-speech label");
  expect(() => newWordToken('', 'x')).toThrow("can't create word Token without a part-of-speech label");
  const element = new TreebankElement(newNounPhrase());
  expect(() => (element.id = '12')).toThrow('invalid id: 12');
});

const PLACE = 'partname';
test.each([
  [
    'housing 12',
    [
      ['dt', 'the'],
      ['space', ' '],
      ['nn', PLACE],
    ],
    'np[dt:the _ nn:housing _ ref:12]',
  ],
  ['housing 12)', [['nn', PLACE]], 'np[nn:housing _ ref:12 -rrb-:)]'],
  ['housing (12)', [['nn', PLACE]], 'np[nn:housing _ ref:(12)]'],
  [
    'lever 12',
    [
      ['dt', 'a'],
      ['space', ' '],
      ['nn', PLACE],
      ['space', ' '],
      ['cc', 'and'],
      ['space', ' '],
      ['nn', 'bolt'],
    ],
    'np[np[dt:a _ nn:lever _ ref:12] _ np[cc:and _ nn:bolt]]',
  ],
] as const)('the part "%s" is put back', (replaced, tokens, expected) => {
  const phrase = phraseOf(...tokens);
  restorePartName(
    [...phrase.children].find(({ textContent }) => textContent === PLACE)!,
    replaced,
    PLACE,
  );
  expect(show(phrase)).toBe(expected);
});

test('chemical names, three words and other stretches are put back', () => {
  const name = phraseOf(['nn', 'an#'], ['nn', 'chemnonsense'], ['nn', '#x']);
  expect(restoreChemicalName([...name.children], '2-$&-ol')).toBe(false);
  expect(show(name)).toBe('np[nn:an nn:2-$&-ol nn:x]');
  expect(restoreChemicalName([name.firstElementChild!], 'x')).toBe(true);

  const [end, open] = [phraseOf(['nn', 'x']), phraseOf(['nn', 'x'], ['space', ' '], ['dt', 'the'], ['nn', 'rod'])];
  for (const phrase of [end, open]) restoreThreeWords(phrase.firstElementChild!, 'end portion of');
  expect(show(end)).toBe('np[np[nn:end _ nn:portion _ in:of]]');
  expect(show(open)).toBe('np[np[nn:end _ nn:portion] _ pp[in:of _ np[dt:the nn:rod]]]');

  const [words, punctuation] = [phraseOf(['nn', 'preXpost']), phraseOf([',', 'X'])];
  expect(replaceByWords([...words.children], 'one, two', 'X', 3, ['cd', 'nn'])).toHaveLength(5);
  expect(show(words)).toBe('np[nn:pre cd:one, _ nn:two nn:post]');
  expect(() => replaceByWords([...punctuation.children], 'a', 'X', 0, [])).toThrow("can't replace token with pos ,");
});
