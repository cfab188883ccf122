import { expect, test } from 'vitest';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { columnLetters, XlsxWorkbook } from './xlsx-workbook.ts';

const relations = (...targets: string[]) =>
  `<x>${targets.map((target, index) => `<Relationship Id="r${index}" Target="${target}"/>`).join('')}</x>`;
const anchor = (column: number, row: number, picture: string) =>
  `<xdr:oneCellAnchor><xdr:from><xdr:col>${column}</xdr:col><xdr:row>${row}</xdr:row></xdr:from><xdr:pic><a:blip r:embed="${picture}"/></xdr:pic></xdr:oneCellAnchor>`;

test('a cell has the picture that lies over it, else the one that is its value', async () => {
  const archive = new ZipArchive();
  const parts = {
    'xl/workbook.xml': '<x xmlns:r="r"><sheets><sheet r:id="r0"/></sheets></x>',
    'xl/_rels/workbook.xml.rels': relations('worksheets/sheet1.xml'),
    'xl/worksheets/sheet1.xml':
      '<x xmlns:r="r"><row r="2"><c r="B2" vm="4" t="e"><v>#VALUE!</v></c></row><row r="5"><c r="B5" vm="5"/><c r="C5" vm="4"/></row><drawing r:id="r0"/></x>',
    'xl/worksheets/_rels/sheet1.xml.rels': relations('../drawings/drawing1.xml'),
    'xl/drawings/drawing1.xml': `<x xmlns:xdr="x" xmlns:a="a" xmlns:r="r">${anchor(1, 4, 'r0')}${anchor(1, 4, 'r1')}${anchor(27, 0, 'r1')}</x>`,
    'xl/drawings/_rels/drawing1.xml.rels': relations('../media/over.PNG', '/xl/media/other.emf'),
    'xl/metadata.xml': '<x><valueMetadata><bk><rc v="1"/></bk><bk><rc v="0"/></bk></valueMetadata></x>',
    'xl/richData/rdrichvalue.xml': '<x><rv><v>1</v></rv><rv><v>0</v><v>5</v></rv></x>',
    'xl/richData/richValueRel.xml': '<x xmlns:r="r"><rel r:id="r0"/><rel r:id="r1"/></x>',
    'xl/richData/_rels/richValueRel.xml.rels': relations('../media/first.jpg', '../media/second.jpg'),
    'xl/media/over.PNG': 'over',
    'xl/media/other.emf': 'other',
    'xl/media/first.jpg': 'first',
    'xl/media/second.jpg': 'second',
  };
  for (const [path, text] of Object.entries(parts)) archive.file(path, text);
  const workbook = await XlsxWorkbook.fromFile(new Blob([await archive.generateAsync()]));
  const pictureIn = async (column: string, row: number) => {
    const image = await workbook.getImageForCell(column, row);
    return image && `${new TextDecoder().decode(image.data)} ${image.ext} ${image.type}`;
  };
  expect(workbook.rows.map(({ number }) => number)).toEqual([2, 5]);
  expect(await Promise.all([pictureIn('B', 2), pictureIn('B', 5), pictureIn('C', 5), pictureIn('AB', 1), pictureIn('A', 1)])).toEqual([
    'first .jpg image/jpeg',
    'over .png image/png',
    'first .jpg image/jpeg',
    'other .emf ',
    undefined,
  ]);
  expect([0, 25, 26, 701, 702].map(columnLetters)).toEqual(['A', 'Z', 'AA', 'ZZ', 'AAA']);
});
