import { expect, test } from 'vitest';
import { parse } from '../dom/dom-nodes.ts';
import { populateIdsDocument } from '../package/ids-document.ts';
import { ooxmlLibraryConfig } from '../package/library-config.ts';
import { wordNamespace } from '../dom/namespaces.ts';
import { createImage, createRun, deepClone, hasTag, LOCAL_DPI_EXTENSION, mergeChildElements } from './template-elements.ts';
import { findFaults } from '../testing/check-docx.ts';
import { makePackage, openDocx, p, part, r } from '../testing/make-docx.ts';
import { findAllBookmarks, findBookmark } from './word-bookmarks.ts';
import { findAllFields, parseInstruction, replaceField } from './word-fields.ts';

const open = (body: string) => parse(part('w:body', body), 'text/xml');
const read = (node: Node) => new XMLSerializer().serializeToString(node).replace(/ xmlns:\w+="[^"]*"| xml:space="preserve"/g, '');
const bodyOf = (document: Document) => read(document).replace(/^<w:body>|<\/w:body>$/g, '');
const quietly = (run: () => unknown) => {
  const messages: string[] = [];
  ooxmlLibraryConfig.logger = (message) => messages.push(message);
  const result = run();
  ooxmlLibraryConfig.reset();
  return { result, messages };
};

const simple = (instruction: string) =>
  `<w:fldSimple w:instr="${instruction.replaceAll('"', '&quot;')}">${r('old', '<w:b/>')}</w:fldSimple>`;
const mark = (type: string, properties = '') => `<w:r>${properties}<w:fldChar w:fldCharType="${type}"/></w:r>`;
const complex = (instruction: string, end = mark('end')) =>
  `${mark('begin', '<w:rPr><w:b/></w:rPr>')}<w:r><w:instrText>${instruction}</w:instrText></w:r>${mark('separate')}${r('old')}${end}`;

test.each([
  ['  MERGEFIELD   claim.number ', { 'claim.number': 0 }, '0'],
  ['MERGEFIELD "a"', { a: null }, '________'],
  ['MERGEFIELD a \\* Upper \\* MERGEFORMAT', { a: 'x\ty' }, 'X Y'],
  ['MERGEFIELD a \\* caps', { a: 'one   TWO' }, 'One   Two'],
  ['MERGEFIELD a \\* FirstCap \\@ "MMMM D, YYYY"', { a: '2024-03-05' }, 'March 5, 2024'],
  ['DOCVARIABLE a \\@ "MM-DD-YYYY"', { a: 'March 5, 2024' }, '03-05-2024'],
  ['DOCVARIABLE a \\@ "MM-DD-YYYY"', { a: '20240305' }, '03-05-2024'],
  ['DOCVARIABLE a \\@ "MM-DD-YYYY"', { a: '2024/03/05' }, '03-05-2024'],
  ['MERGEFIELD a \\@ "MM-DD-YYYY"', { a: 'claim 5' }, 'claim 5'],
  ['IF a > 5 "many" "few"', { a: '10' }, 'many'],
  ['IF a > 5 "many" "few"', { a: 'x' }, 'few'],
  ['IF a <> "" a', { a: 'y' }, 'y'],
  ['IF a >= 5 "many"', { a: '10' }, ''],
  ['"MERGEFIELD" a', { a: 1 }, ''],
  ['mergefield a', { a: 1 }, ''],
  ['MERGEFIELD toString', {}, '________'],
])('the field %s shows its value', (instruction, values, text) => {
  expect(quietly(() => parseInstruction(instruction).evaluate(values)).result).toBe(text);
});

test('fields are filled as text, or stay and show the value', () => {
  const document = open(p(complex('MERGEFIELD a') + simple('MERGEFIELD b')));
  const [b, a] = findAllFields(document, document);
  b!.fill('B');
  const italic = createRun(document, 'A', open('<w:rPr><w:i/><w:b w:val="0"/></w:rPr>').documentElement.firstElementChild);
  a!.fill([italic, createRun(document, 'C')], true);
  const kept = ['begin', 'MERGE', 'separate', 'text', 'end'].map((type) => {
    const content =
      { MERGE: '<w:instrText>DOCVARIABLE b</w:instrText>', text: '<w:t>B</w:t>' }[type] ?? `<w:fldChar w:fldCharType="${type}"/>`;
    return `<w:r><w:rPr><w:b/></w:rPr>${content}</w:r>`;
  });
  expect(bodyOf(document)).toBe(
    `<w:p><w:r><w:rPr><w:i/><w:b w:val="0"/></w:rPr><w:t>A</w:t></w:r><w:r><w:rPr><w:b/></w:rPr><w:t>C</w:t></w:r>${kept.join('')}</w:p>`,
  );
});

test('a field that does not end in its paragraph stays as it is', () => {
  const document = open(p(complex('MERGEFIELD a', '')));
  const before = bodyOf(document);
  const { result, messages } = quietly(() => findAllFields(document, document)[0]!.fill('x'));
  expect([result, bodyOf(document), messages]).toEqual([false, before, ["Instruction text node '' has no next sibling with a field end!"]]);
});

test.each([
  ['', '________'],
  [null, ''],
  ['x', 'X'],
])('a named field gets %s', (value, text) => {
  const document = open(p(simple('MERGEFIELD a \\* Upper')));
  expect(replaceField(document, document, 'a', value)).toBe(true);
  expect(document.documentElement.textContent).toBe(text);
  expect(replaceField(document, document, 'a', value)).toBe(false);
});

const start = (name: string, id = 1) => `<w:bookmarkStart w:id="${id}" w:name="${name}"/>`;
const end = (id = 1) => `<w:bookmarkEnd w:id="${id}"/>`;
const table = '<w:tbl/>';

test.each([
  ['whole paragraphs and tables', start('x') + p('a') + table + p('b') + end() + p('c') + table, `c${table}`],
  ['one whole paragraph, keeping the marks of others', p(start('x') + start('y', 2) + r('a') + end()) + p(r('b') + end(2)), '[y]b[2]'],
  ['words of a paragraph', p(r('a') + start('x') + r('b') + end() + r('c')), 'ac'],
  ['up to a page break', p(start('x') + r('a')) + p(`<w:r><w:br/></w:r>${end()}${r('b')}`), 'b'],
  [
    'nothing when the marks stand apart',
    `${p(start('x') + r('a'))}<w:tbl><w:tr><w:tc>${p(end())}</w:tc></w:tr></w:tbl>${p('b')}`,
    `a${table}b`,
  ],
])('removing a bookmark around %s', (_name, body, left) => {
  const document = open(body);
  quietly(() => findBookmark(document, 'x')!.remove());
  const text = bodyOf(document)
    .replace(/<w:tbl>.*<\/w:tbl>/, table)
    .replace(/<w:bookmarkStart[^>]*w:name="(\w)"\/>|<w:bookmarkEnd w:id="(\d)"\/>/g, '[$1$2]')
    .replace(/<(?!w:tbl\/)[^>]*>/g, '');
  expect(text).toBe(left);
});

test('bookmarks are copied, hidden and replaced', () => {
  const link = `<w:hyperlink>${r('link')}</w:hyperlink>`;
  const body =
    start('x') +
    p(r('a') + link, '<w:jc w:val="left"/>').replace('<w:p>', '<w:p w:rsidR="1">') +
    p(simple('MERGEFIELD b').replace(/<w:rPr>.*<\/w:rPr>/, '')) +
    `<w:tbl><w:tr><w:tc>${p(start('y', 2) + r('c') + end(2))}</w:tc></w:tr></w:tbl>` +
    end() +
    start('lost', 9);
  const document = open(body);
  const { result, messages } = quietly(() => findAllBookmarks(document));
  const [bookmark] = result as ReturnType<typeof findAllBookmarks>;
  expect(messages).toEqual(["Can't find end node for bookmark with id '9'."]);
  const [copy, , copyOfTable] = bookmark!.cloneContents().map(read);
  expect(copy).toBe('<w:p><w:pPr><w:jc w:val="left"/></w:pPr><w:r><w:t>a</w:t></w:r></w:p>');
  expect(copyOfTable).toBe('<w:tbl><w:tr><w:tc><w:p><w:r><w:t>c</w:t></w:r></w:p></w:tc></w:tr></w:tbl>');
  expect(bookmark!.getVariableField('b')!.isSimple()).toBe(true);

  bookmark!.hide();
  expect(document.querySelectorAll('*|vanish')).toHaveLength(6);
  expect(document.querySelectorAll('*|tr > *|trPr > *|hidden')).toHaveLength(1);
  expect(document.querySelector('*|fldSimple > *|rPr')).toBeNull();
  expect(document.querySelector('*|hyperlink *|vanish')).toBeNull();
  bookmark!.replaceParagraphs([1, 2].map(() => document.createElementNS(wordNamespace, 'w:p')));
  expect(bodyOf(document).replace(/<w:bookmark\w+ w:id="2"[^>]*>/g, '')).toBe('<w:p/><w:p/><w:bookmarkStart w:id="9" w:name="lost"/>');
});

test('a section break behind a passage is neither lost nor repeated', () => {
  const document = open(start('x') + p('a', '<w:sectPr/>') + end() + p('b'));
  const bookmark = findBookmark(document, 'x')!;
  bookmark.replaceParagraphs([bookmark.cloneContents()[0]!, bookmark.cloneContents()[0]!]);
  const paragraphs = Array.from(document.querySelectorAll('*|p'), (each) => (each.querySelector('*|sectPr') ? '---' : each.textContent));
  expect(paragraphs).toEqual(['a', 'a', '---', 'b']);
});

test('elements of templates', () => {
  const document = open(p(r('x')).replace('<w:p>', '<w:p w:rsidR="1">'));
  expect([hasTag(document.querySelector('*|p'), 'P'), hasTag(document.createElement('p'), 'p')]).toEqual([true, false]);
  expect(read(createRun(document, '\ta\u2011'))).toBe('<w:r><w:t/><w:tab/><w:t>a</w:t><w:noBreakHyphen/><w:t/></w:r>');
  expect(read(createRun(document, 'constructor'))).toBe('<w:r><w:t>constructor</w:t></w:r>');
  expect(read(deepClone(document, document.querySelector('*|p')!))).toBe('<w:p><w:r><w:t>x</w:t></w:r></w:p>');
  const [target, source] = ['<w:rPr><w:b/></w:rPr>', '<w:rPr><w:b w:val="0"/><w:i/></w:rPr>'].map(
    (xml) => open(xml).documentElement.firstElementChild!,
  );
  mergeChildElements(target!.ownerDocument, target!, source!);
  expect(read(target!)).toBe('<w:rPr><w:b/><w:i/></w:rPr>');
});

test('a picture in the line of text', async () => {
  const opened = await openDocx(
    await makePackage(p('x'), {
      'word/media/a.png': 'x',
      '[Content_Types].xml':
        '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="png" ContentType="image/png"/><Default Extension="xml" ContentType="application/xml"/><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>',
      'word/_rels/document.xml.rels':
        '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/image" Target="media/a.png"/></Relationships>',
    }),
  );
  const image = { cx: '9', cy: '8', uniqueInt: '1234567890', pictureCount: 1, rEmbed: 'rId1', uri: LOCAL_DPI_EXTENSION };
  opened.docx.getParagraphs()[0]!.append(createImage(opened.docx.documents.document, image));
  opened.updateZip();
  expect(await findFaults(await opened.generateAsync())).toEqual([]);
});

test('citations without a table in the template are counted', async () => {
  const opened = await openDocx(await makePackage(p('no tables')));
  const left: number[] = [];
  const citation = { countryCode: '', prettyDocId: '', publicationDate: '', assignee: '', cite: 'A paper' };
  await quietly(() => populateIdsDocument(opened, [citation, citation], (count) => left.push(count))).result;
  expect(left).toEqual([2]);
});

test('a disclosure statement gets its citations', async () => {
  const field = `<w:tc>${p(complex('MERGEFIELD PLACEHOLDER'))}</w:tc>`;
  const rows = (columns: number) => `<w:tbl><w:tr><w:tc>${p('Head')}</w:tc></w:tr><w:tr>${field.repeat(columns)}</w:tr></w:tbl>`;
  const opened = await openDocx(await makePackage(rows(3) + rows(3) + rows(1)));
  const patent = { countryCode: 'US', prettyDocId: 'US 2010/0123456 A1', publicationDate: '2011-04-07', assignee: 'A\tB', cite: '' };
  await populateIdsDocument(opened, [
    { ...patent, countryCode: '', cite: 'A paper' },
    { ...patent, style: 'italic' },
    { ...patent, publicationDate: 'soon' },
  ]);
  const tables = [...opened.docx.wDocument.querySelectorAll('*|tbl')].map((element) =>
    Array.from(element.querySelectorAll('*|tr'), (row) => Array.from(row.children, (cell) => cell.textContent).join('|')),
  );
  expect(tables).toEqual([['Head', 'US-20100123456-A1|04-07-2011|AB', 'US-20100123456-A1||AB'], ['Head'], ['Head', 'A paper']]);
  expect(opened.docx.wDocument.querySelectorAll('*|i')).toHaveLength(0);
  expect(await findFaults(await opened.generateAsync())).toEqual([]);
});
