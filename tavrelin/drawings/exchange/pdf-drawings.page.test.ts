import { expect, test } from 'vitest';
import { couplingPdf } from '../../../tests/published-patent.ts';
import { setupPage } from '../../../tests/page.ts';
import { letterPortrait } from '../cells/page-metrics.ts';
import { importPdfDrawings } from './pdf-drawings.ts';
import { PdfPreview } from './pdf-preview.ts';

setupPage();

const file = () => new File([couplingPdf() as BlobPart], 'coupling.pdf');
const sizeOf = async (picture: Blob) => {
  const { width, height } = await createImageBitmap(picture);
  return [width, height];
};

test('a PDF shows its pages, and those selected become pictures as they were turned', async () => {
  const preview = new PdfPreview('coupling.pdf');
  expect(preview.isLoading).toBe(true);
  await preview.loadPdf(file());
  expect([preview.isLoading, ...preview.selectedPages]).toEqual([false, 1, 2, 3, 4]);
  const heading = preview.pdfContent[1]!.find(({ str }) => str.includes('Sheet 1'))!;
  expect([heading.x, heading.y, heading.width > heading.height]).toEqual([280, 40, true]);

  // turned while its picture is made
  await Promise.all([preview.rotatePage(2), preview.drawPage(2), preview.rotatePage(2), preview.rotatePage(2)]);
  expect([preview.rotatedPages.get(2), await sizeOf(preview.pageImages[1]!)]).toEqual([270, [792, 612]]);
  await preview.rotatePage(2);
  expect([preview.rotatedPages.size, await sizeOf(preview.pageImages[1]!)]).toEqual([0, [612, 792]]);

  await preview.rotatePage(3);
  preview.selectedPages.clear();
  preview.selectedPages.add(3).add(1);
  const [turned, upright] = await importPdfDrawings(preview);
  const { width, height } = letterPortrait.contentRect;
  const scale = Math.min(width / 612, height / 792);
  expect(upright!.meta.attrs.size!.width).toBeCloseTo(612 * scale);
  expect(upright!.meta.attrs.size!.height).toBeCloseTo(792 * scale);
  expect([await sizeOf(upright!.img), await sizeOf(turned!.img)]).toEqual([
    [1836, 2376],
    [2376, 1836],
  ]);
  expect([upright, turned].map((page) => page!.meta.metrics.isLandscape)).toEqual([false, true]);
  expect(turned!.meta.attrs.size!.height).toBeCloseTo(612 * scale);
});
