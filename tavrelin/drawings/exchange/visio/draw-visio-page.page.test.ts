import { expect, test } from 'vitest';
import { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import type { VisioConnector } from './draw-visio-page.ts';
import { drawAll, drawPages, loadFixture, shape, writePages } from './testing/make-visio.ts';
import { VisioPackage } from './visio-package.ts';
import { letterPortrait } from '../../cells/page-metrics.ts';
import { buildVsdxTemplate } from './vsdx-template.ts';

const SCHEMAS = 'http://schemas.openxmlformats.org';

const textOf = (node: Element | undefined): string =>
  Array.from(node?.querySelectorAll('.v-line') ?? [], (line) => line.textContent.trim()).join(' ');

test.each([
  ['use-cases', { pages: 1, words: 60, links: 15 }],
  ['masters', { pages: 1, words: 9, links: 0 }],
  ['connector', { pages: 3, words: 31, links: 1 }],
  ['turned', { pages: 3, words: 27, links: 0 }],
  ['lines', { pages: 1, words: 10, links: 0 }],
])('%s: every word comes once, and every connector that is glued at both ends joins two cells', async (name, expected) => {
  const pages = await drawAll(await loadFixture(name));
  const words = pages.flatMap(({ svg }) => textOf(svg).split(' ').filter(Boolean));
  const links = pages.flatMap(({ connectors }) => connectors.filter(({ source, target }) => source.cell && target.cell));
  expect({ pages: pages.length, words: words.length, links: links.length }).toEqual(expected);
});

test('a connector knows the cells that it joins and where it touches them', async () => {
  const [page] = await drawAll(await loadFixture('connector'));
  const [{ source, target, vertices }] = page!.connectors as [VisioConnector];
  expect([textOf(page!.cells.get(source.cell!)), textOf(page!.cells.get(target.cell!)), vertices]).toEqual([
    'Shape to copy',
    'Shape to remove',
    [],
  ]);
  expect([source.x, source.y, target.x, target.y].map(Math.round)).toEqual([557, 227, 492, 175]);
});

test('what lies on the background comes with each page that shows it', async () => {
  const [first, second] = await drawPages(
    { shapes: shape(1), attributes: 'BackPage="2"' },
    { shapes: shape(1) },
    { shapes: shape(1, {}, '<Text>frame</Text>'), attributes: 'Background="1" BackPage="2"' },
  );
  expect([textOf(first!.svg), textOf(second!.svg)]).toEqual(['frame 1', '1']);
});

test('a shape of endless width and letters without any format can be read', async () => {
  const [page] = await drawPages({ shapes: shape(1, { Width: 1e308 }) + shape(2).replace('TextStyle="0"', 'TextStyle="9"') });
  expect(textOf(page!.svg)).toBe('1 2');
});

test.each([
  ['upright', {}, 0],
  ['turned over', { FlipX: 1 }, 0],
  ['upside down', { FlipY: 1 }, 0],
  ['turned by a quarter', { Angle: Math.PI / 2 }, -90],
])('letters stay readable on a shape that is %s', async (_, values, angle) => {
  const [page] = await drawPages({ shapes: shape(1, values) });
  document.body.append(page!.svg);
  const { a, b, c, d } = page!.svg.querySelector('text')!.getCTM()!;
  page!.svg.remove();
  expect([Math.round((Math.atan2(b, a) * 180) / Math.PI), Math.round(a * d - b * c)]).toEqual([angle, 1]);
});

test.each([
  ['as they are', ''],
  ['changed', '<Shapes><Shape ID="2"/></Shapes>'],
])('a small file whose masters, used %s, would unfold into millions of shapes is refused', async (_, own) => {
  const archive = buildVsdxTemplate([{ pageMetrics: letterPortrait }]);
  const master = (id: number) => `<Shape ID="1" Type="Group" ${id > 6 ? '' : `Master="${id}"`}/>`;
  for (const { path } of archive.entries.filter((entry) => /masters\/master\d/.test(entry.path))) {
    const inside = master(Number(/\d/.exec(path)![0]) + 1).repeat(20);
    archive.file(
      path,
      (await archive.file(path)!.text()).replace(
        /<Shapes>.*<\/Shapes>/s,
        `<Shapes><Shape ID="9"><Shapes>${inside}</Shapes></Shape></Shapes>`,
      ),
    );
  }
  const page = await archive.file('visio/pages/page1.xml')!.text();
  archive.file('visio/pages/page1.xml', page.replace('</Shapes>', `${master(1).replace('/>', `>${own}</Shape>`)}</Shapes>`));
  await expect(drawAll(await archive.generateAsync())).rejects.toThrow('too many shapes');
});

test('a damaged picture is named; the others come, also beside a link to no address', async () => {
  const picture = (id: number) =>
    shape(id, {}, `<ForeignData><Rel xmlns:r="${SCHEMAS}/officeDocument/2006/relationships" r:id="rId${id}"/></ForeignData>`);
  const archive = await ZipArchive.open(await writePages({ shapes: picture(1) + picture(2) }));
  archive
    .file('visio/media/1.svg', '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')
    .file('visio/media/2.png', 'no picture');
  const links = ['../media/1.svg"', '../media/2.png"', 'C:\\100%.doc" TargetMode="External"'].map(
    (target, index) => `<Relationship Id="rId${index + 1}" Type="" Target="${target}/>`,
  );
  archive.file(
    'visio/pages/_rels/page1.xml.rels',
    `<Relationships xmlns="${SCHEMAS}/package/2006/relationships">${links.join('')}</Relationships>`,
  );
  const [page] = await drawAll(await archive.generateAsync());
  expect([page!.missingPictures, page!.svg.querySelectorAll('image').length]).toEqual([['visio/media/2.png'], 1]);
});

test('a master that is made of itself ends the reading, not the program', async () => {
  const archive = await ZipArchive.open(await loadFixture('masters'));
  for (const { path } of archive.entries.filter((entry) => /masters\/master\d/.test(entry.path)))
    archive.file(path, (await archive.file(path)!.text()).replace(/<Shape /, '<Shape Master="2" '));
  const [page] = await drawAll(await archive.generateAsync());
  expect(page!.cells.size).toBeGreaterThan(0);
});

test.each([
  ['no zip file', new Uint8Array(100)],
  ['another kind of document', undefined],
])('%s is refused with a message', async (_, bytes) => {
  await expect(VisioPackage.open(bytes ?? (await new ZipArchive().file('a.txt', 'a').generateAsync()))).rejects.toThrow(/\w+ /);
});
