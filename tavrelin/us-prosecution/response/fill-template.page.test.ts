import { expect, test } from 'vitest';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { parse } from '../../docx-library/dom/dom-nodes.ts';
import { findFaults } from '../../docx-library/testing/check-docx.ts';
import { part, p, r } from '../../docx-library/testing/make-docx.ts';
import { loadTemplate } from '../testing/open-package.ts';
import { fillBasicFields, fillTemplate } from './fill-template.ts';
import { htmlRunProperties } from './html-runs.ts';

const textOf = (node: Node) => new XMLSerializer().serializeToString(node).replace(/ xmlns:\w+="[^"]*"| xml:space="preserve"/g, '');

test('values are kept as variables of the file, the template’s own first', async () => {
  const template = await ZipArchive.open(await loadTemplate('template-1'));
  const settings = await template.file('word/settings.xml')!.text();
  const variables =
    '<w:docVars><w:docVar w:name="firm" w:val="M"/><w:docVar w:name="appNum" w:val="old"/></w:docVars><w15:docId xmlns:w15="http://schemas.microsoft.com/office/word/2012/wordml"/>';
  template.file('word/settings.xml', settings.replace('</w:settings>', `${variables}</w:settings>`));
  const picture = { buffer: new TextEncoder().encode('x'), contentType: 'image/jpeg', cx: 9, cy: 9 };
  await fillTemplate(template, {
    basicFields: { appNum: '17/412,386', numInventors: 2 },
    claims: [],
    issues: [],
    mediaMap: { a: picture, b: picture },
  });
  const written = parse(await template.file('word/settings.xml')!.text(), 'text/xml');
  expect(
    Array.from(written.querySelectorAll('*|docVar'), (each) => `${each.getAttribute('w:name')}=${each.getAttribute('w:val')}`),
  ).toEqual(['firm=M', 'appNum=17/412,386', 'numInventors=2']);
  expect(written.documentElement.lastElementChild!.localName).toBe('docId');
  expect(await findFaults(await template.generateAsync())).toEqual([]);
});

const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const write = (instruction: string) => `<w:r><w:instrText>${instruction}</w:instrText></w:r>`;
const field = (instruction: string) => `${mark('begin')}${instruction}${mark('separate')}${r('old')}${mark('end')}`;
const inventors = field(write('MERGEFIELD numInventors'));

test.each([
  ['a value in a condition', field(write('IF ') + inventors + write(' &gt; 1 "et al." "alone"')), 'et al.'],
  ['a value in the text of a condition', field(write('IF numInventors &gt; 1 "all ') + inventors + write('" ""')), 'all 2'],
  ['a text with quotation marks', field(write('IF ') + field(write('MERGEFIELD title')) + write(' = "A “lid”" "yes" "no"')), 'no'],
  ['the number of the page', field(write('IF ') + field(write('PAGE')) + write(' = 1 "first" ""')), 'old'],
])('fields inside fields: %s', (_name, content, expected) => {
  const document = parse(part('w:document', p(content)), 'text/xml');
  fillBasicFields(document, document, { numInventors: 2, title: 'A "lid"' }, { replaceFields: true });
  expect(Array.from(document.querySelectorAll('*|t'), ({ textContent }) => textContent).at(-1)).toBe(expected);
  const marks = Array.from(document.querySelectorAll('*|fldChar'), (each) => each.getAttribute('w:fldCharType'));
  expect(marks.filter((type) => type === 'begin')).toHaveLength(marks.filter((type) => type === 'end').length);
});

test('HTML becomes runs', () => {
  const document = parse(part('w:document', p('<w:bookmarkStart w:id="7" w:name="x"/>')), 'text/xml');
  const html =
    'a<b>b</b><strong>c</strong>H<sub>2</sub><img src="x" onerror="window.hacked = 1"><img data-src-hash="p"><i data-bookmark="m">d</i>';
  const runs = htmlRunProperties(document, html, { p: { rId: 'rId9', cx: 5, cy: 6 } });
  expect(runs.map((run) => (run.querySelector('*|drawing') ? run.querySelector('*|blip')!.getAttribute('r:embed') : textOf(run)))).toEqual([
    '<w:r><w:t>a</w:t></w:r>',
    '<w:r><w:rPr><w:b w:val="true"/></w:rPr><w:t>b</w:t></w:r>',
    '<w:r><w:rPr><w:b w:val="true"/></w:rPr><w:t>c</w:t></w:r>',
    '<w:r><w:t>H</w:t></w:r>',
    '<w:r><w:rPr><w:vertAlign w:val="subscript"/></w:rPr><w:t>2</w:t></w:r>',
    'rId9',
    '<w:bookmarkStart w:id="8" w:name="m"/>',
    '<w:r><w:rPr><w:i w:val="true"/></w:rPr><w:t>d</w:t></w:r>',
    '<w:bookmarkEnd w:id="8"/>',
  ]);
});
