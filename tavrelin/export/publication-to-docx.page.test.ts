import { beforeEach, expect, test } from 'vitest';
import template from '../../bundle-assets/word-templates/publication.docx?url';
import { fakeShell } from '../../tests/fake-bridge.ts';
import { columnWidths } from './publication-table.ts';
import { publicationXmlToDocx } from './publication-to-docx.ts';

beforeEach(async () => {
  fakeShell.reset();
  fakeShell.answers.getResourcesDir = () => '/assets';
  fakeShell.files['/assets/word-templates/publication.docx'] = new Uint8Array(await (await fetch(template)).arrayBuffer());
});

const xml = (content: string) => `<tsxm:text xmlns:tsxm="urn:t" xmlns:cals="urn:c" xmlns:tsip="urn:i">${content}</tsxm:text>`;
/** One line per paragraph, headings with "#", tables as they are. */
async function convert(descriptions: string[], claims: string[] = [], title?: string) {
  const { docx } = await publicationXmlToDocx(descriptions.map(xml), claims.map(xml), title);
  const lines = [...docx.body.children].filter(({ localName }) => localName !== 'sectPr');
  return lines.map((line) => (line.localName === 'tbl' ? line : (line.querySelector('pStyle') ? '# ' : '') + line.textContent));
}

test('a publication becomes a Word document in the order of its paragraphs', async () => {
  const description = [
    '<tsxm:p tsxm:num="3">Third: R&D &amp; H<tsxm:sub>2</tsxm:sub>O &#8211; <tsip:img tsip:inline="no"/> end</tsxm:p>',
    '<tsxm:heading>FIELD</tsxm:heading>\n  <tsxm:p tsxm:num="1">First<tsxm:br/>line</tsxm:p>',
  ];
  expect(await convert(description, ['<tsxm:ol><tsxm:li>1. A device.</tsxm:li></tsxm:ol>'], 'DEVICE')).toEqual([
    ...['# DEVICE', '', '', '# FIELD', 'First', 'line'],
    ...['Third: R&D & H2O – ', '[embedded image]', ' end', '', '# CLAIMS', '1. A device.', ''],
  ]);
  await expect(publicationXmlToDocx(['<tsxm:p>'], [])).rejects.toThrow('Error parsing IP API XML');
});

test('cells that span columns and rows stay in their places', async () => {
  const cell = (text: string, attributes = '') => `<cals:entry ${attributes}>${text}</cals:entry>`;
  const rows = [
    [cell('a', 'cals:morerows="1"'), cell('b', 'cals:namest="col2" cals:nameend="col3"')],
    [cell('c'), cell('')],
    [cell('d'), cell('e'), cell('f', 'cals:morerows="1"')],
    [cell('g')],
    [cell('h'), cell('i'), cell('j')],
  ];
  const columns = '<cals:colspec/>'.repeat(3);
  const body = rows.map((cells) => `<cals:row>${cells.join('')}</cals:row>`).join('');
  const table = `<tsxm:tables><cals:table><cals:tgroup>${columns}<cals:tbody>${body}</cals:tbody></cals:tgroup></cals:table></tsxm:tables>`;
  const [element] = (await convert([table])) as [Element];
  const shown = Array.from(element.getElementsByTagName('w:tr'), (row) =>
    Array.from(row.getElementsByTagName('w:tc'), (each) => {
      const value = (name: string) => each.getElementsByTagName(`w:${name}`)[0]?.getAttribute('w:val') ?? '';
      return [each.textContent, value('gridSpan'), value('vMerge')].join('|');
    }),
  );
  expect(shown).toEqual([
    ['a||restart', 'b|2|'],
    ['||continue', 'c||', '||'],
    ['d||', 'e||', 'f||restart'],
    ['g||', '||continue'],
    ['h||', 'i||', 'j||'],
  ]);
  expect([columnWidths([1, 1, 2]), columnWidths([NaN, 1, 1])]).toEqual([
    [2252, 2252, 4506],
    [3003, 3003, 3004],
  ]);
  expect(await convert(['<tsxm:tables/>'])).toContain('[failed to process table]');
});
