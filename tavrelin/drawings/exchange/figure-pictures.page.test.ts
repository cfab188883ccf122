import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import { addImageToFigure, AddImgToFigError, UNUSABLE_PICTURE, type PictureKind } from './figure-pictures.ts';

setupPage();

const svgFile = (content: string, size = 'width="400" height="100"') =>
  new File([`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${content}</svg>`], 'a.svg', { type: 'image/svg+xml' });

async function pngFile(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' });
}

async function openFigure() {
  const { services } = await openDocument();
  const [figure] = services.drawings.addSheet().figures;
  const add = (file: File, kind: PictureKind = 'image', attributes = {}) =>
    addImageToFigure(file, attributes, kind, (picture) => services.media.createMediaFile(picture), figure!);
  return { services, figure: figure!, add };
}

test('pictures are reduced to a size that fits, never enlarged, and lie around the point where they were put', async () => {
  const { figure, add, services } = await openFigure();
  const large = await add(await pngFile(4000, 1000), 'image', { position: { x: 300, y: 200 } });
  const side = 2.5 * pixelsPerCm;
  expect([large.dimensions, large.cell.size]).toEqual([
    { width: 4000, height: 1000 },
    { width: side, height: side / 4 },
  ]);
  expect(large.cell.position).toEqual({ x: 300 - side / 2, y: 200 - side / 8 });
  const behind = await add(await pngFile(10, 10), 'background');
  expect([behind.cell.size, behind.cell.shape, behind.cell.partId]).toEqual([{ width: 10, height: 10 }, 'backgroundImage', undefined]);
  expect(Math.min(...figure.cells.map(({ z }) => z ?? 0))).toBe(behind.cell.z);
  expect(services.media.mediaFiles.map(({ hash }) => hash)).toEqual([large.cell.imageData!.hash, behind.cell.imageData!.hash]);
});

test('an SVG picture is stored without what could run, and its styles colour nothing else', async () => {
  const { figure, add } = await openFigure();
  const { cell } = await add(
    svgFile('<defs><style>rect, svg { fill: rgb(1, 2, 3) }</style></defs><script>1</script><rect onclick="1" width="9" height="9"/>'),
  );
  await add(svgFile('<rect width="9" height="9"/>'));
  expect(cell.svg).not.toMatch(/script|onclick/);
  const [, scope] = /class="(svg-[^"]+)"/.exec(cell.svg!)!;
  expect(cell.svg).toContain(`.${scope} rect, .${scope} svg, .${scope} {`);
  const fills = figure.canvas.withPaper(({ paper }) =>
    [...paper.el.querySelectorAll('[joint-selector=scalable] rect')].map((rect) => getComputedStyle(rect).fill),
  );
  expect(fills).toEqual(['rgb(1, 2, 3)', 'rgb(0, 0, 0)']);
});

test('a file that is no picture is refused with words for the user', async () => {
  const { figure, add } = await openFigure();
  const error = await add(new File(['text'], 'a.png', { type: 'image/png' })).catch((reason: unknown) => reason);
  expect(error).toBeInstanceOf(AddImgToFigError);
  expect((error as AddImgToFigError).displayMessage).toBe(UNUSABLE_PICTURE);
  expect(figure.nonFigureCells).toEqual([]);
});
