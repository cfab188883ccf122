import { expect, test } from 'vitest';
import { CachedComputer } from './formatting/cached-computer.ts';
import { docx$ } from './dom/docx-query.ts';
import { makeIdIterator } from './id-iterator.ts';
import { matchesAnyOf, ooxmlEl } from './ooxml-functions.ts';
import { OoxmlPropertySet } from './patent/ooxml-property-set.ts';
import { makeTextRun } from './run-text.ts';
import { makeNSTagSelector, w } from './dom/selector-makers.ts';
import { deepSplit, wDom } from './word-markup.ts';

const xml = (element: Element) =>
  docx$(element)
    .xml()
    .replace(/ xmlns:\w+="[^"]*"/g, '');

test.each([
  [w`num[numId="3"]`, '*|num[*|numId="3"]'],
  [w`sdtPr > tag`, '*|sdtPr > *|tag'],
  [w`w:p:has(> w\\:r), w:ins[author='a w:b, c']`, "*|p:has(> *|r), *|ins[*|author='a w:b, c']"],
  [makeNSTagSelector()`w:p`, 'w:p'],
])('selectors match in any namespace: %s', (made, selector) => expect(made).toBe(selector));

test('text becomes runs with elements for tabs and breaks', () => {
  expect(xml(makeTextRun('a\tb \r', { bold: true, styleId: 'S', superscript: true, subscript: true }))).toBe(
    '<w:r><w:rPr><w:rStyle w:val="S"/><w:b w:val="true"/><w:vertAlign w:val="superscript"/></w:rPr>' +
      '<w:t>a</w:t><w:tab/><w:t xml:space="preserve">b </w:t><w:br/></w:r>',
  );
  expect(xml(makeTextRun(''))).toBe('<w:r><w:t/></w:r>');
  expect(xml(makeTextRun())).toBe('<w:r/>');
  expect(xml(makeTextRun('constructor'))).toBe('<w:r><w:t>constructor</w:t></w:r>');
});

test('templates take nodes in, and drop what follows the first element', () => {
  const runs = docx$([makeTextRun('a'), makeTextRun('b')]);
  const made = wDom`<w:p>
    <w:pPr/>
    ${runs}${null}
  </w:p><w:p/>`;
  expect(xml(made)).toBe('<w:p><w:pPr/><w:r><w:t>a</w:t></w:r><w:r><w:t>b</w:t></w:r></w:p>');
  expect(() => wDom`<w:p/><w:p>${makeTextRun('a')}</w:p>`).toThrow('no placeholder found');
});

test('splitting what stands around an element', () => {
  const body = wDom`<w:body><w:sdt><w:sdtPr/><w:p><w:pPr/><w:r/><w:t/><w:tab/></w:p></w:sdt></w:body>`;
  const [run, text] = [...body.querySelectorAll(w`r, t`)];
  expect(deepSplit(body, run!)).toBe(body.firstElementChild);
  const first = deepSplit(body, text!, { after: true });
  expect([...body.children].map(xml)).toEqual([
    '<w:sdt><w:sdtPr/><w:p><w:pPr/><w:r/><w:t/></w:p></w:sdt>',
    '<w:sdt><w:sdtPr/><w:p><w:pPr/><w:tab/></w:p></w:sdt>',
  ]);
  expect(first).toBe(body.firstElementChild);
});

test('values stored in an element', () => {
  const paragraph = wDom`<w:p xmlns:qv="urn:kelvo-variraz:word"><w:r/></w:p>`;
  const open = () => new OoxmlPropertySet(paragraph, { propertiesTag: 'docxPr', prefix: 'qv' });
  open().setBool('flag', false);
  expect(paragraph.children).toHaveLength(1);
  open().setScalar('bodyId', 7);
  open().setBool('flag', true);
  open().setArray('list', [{ a: 1 }, { a: 2, b: null }]);
  const [id, flag, list] = [open().getScalar('bodyId'), open().getBool('flag'), open().getArray('list')];
  expect({ id, flag, list: list.map((entry) => entry.a) }).toEqual({ id: '7', flag: true, list: ['1', '2'] });
  open().setArray('list');
  open().setOrRemoveScalar('bodyId', '');
  expect(open().html()).toMatch(/^<qv:docxPr .*id="xmlProps_\w+"><qv:flag\/><\/qv:docxPr>$/);
  expect(() => new OoxmlPropertySet(paragraph, { propertiesTag: 'docx' })).toThrow('propertiesTag must end in "Pr"');
});

test('small functions', () => {
  const computer = new CachedComputer();
  expect(['', 'a', 'abc'].map((text) => computer.strHash(text))).toEqual([5381, 177604, 193415941]);
  let count = 0;
  const element = ooxmlEl('p');
  const compute = () => computer.cacheOrCompute(['x', element, 1], () => void count++);
  compute();
  compute();
  expect([count, computer.cacheOrCompute(['x', element], () => 'short')]).toEqual([1, 'short']);

  expect([matchesAnyOf('claims', 'background, claims'), matchesAnyOf(null, 'a'), matchesAnyOf('claim', 'claims')]).toEqual([
    true,
    false,
    false,
  ]);
  const ids = makeIdIterator(776);
  const made = Array.from({ length: 3 }, () => ids.next().value as number);
  expect(new Set(made).size).toBe(3);
  expect(made.every((id) => String(id).startsWith('776') && id < 2 ** 31)).toBe(true);
});
