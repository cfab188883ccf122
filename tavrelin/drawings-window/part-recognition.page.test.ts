import { expect, test, vi } from 'vitest';
import { aiProxyPaths } from '../../lib/service-interfaces/ai-proxy.ts';
import { fakeServer } from '../../tests/fake-server.ts';
import { lookup, setupPage } from '../../tests/page.ts';
import type AppConfigService from '../services/app-config.ts';
import type BackendService from '../services/backend.ts';
import type SystemMessageService from '../services/system-message.ts';
import { openSheetPage } from './testing/open-sheet-page.ts';

setupPage();

/** A sign in the upper left of a picture of 100 by 50, and its figure's caption. */
const word = (content: string, x: number, y: number) => ({ content, confidence: 0.5, polygon: [x, y, x + 10, y, x + 10, y + 5, x, y + 5] });
const words = [word('12', 10, 10), word('FIG. 1', 40, 40), word('77', 60, 10)];

async function openPicture(angle: number, analyzeResult: object = { pages: [{ width: 100, height: 50, words, lines: words }] }) {
  lookup<BackendService>('backend').orgDomain = 'marsh';
  lookup<AppConfigService>('app-config').data = { urls: { azureAi: '/ai' } };
  const base = 'https://marsh.kelvo.test/ai';
  fakeServer({
    [`${base}/${aiProxyPaths.ocrStatus}`]: {},
    [`${base}/${aiProxyPaths.ocrStart}`]: { presignedUrl: `${base}/put`, s3ObjectKey: 'a', operationLocation: 'job' },
    [`${base}/put`]: {},
    [`${base}/${aiProxyPaths.ocrResult('job')}`]: { status: 'succeeded', analyzeResult },
  });
  const { page, services, figures } = await openSheetPage();
  const [figure] = figures;
  figure!.partSeries!.numberingScheme = 'manual';
  figure!.partSeries!.createPart().manualNumber = '12';
  const hash = await services.media.createMediaFile(new File(['picture'], 'a.png', { type: 'image/png' }));
  const picture = figure!.addElement(
    {
      shape: 'rasterImageNew',
      imageData: { hash, width: 100, height: 50 },
      position: { x: 100, y: 100 },
      size: { width: 100, height: 50 },
      angle,
    },
    { addToPart: false },
  );
  const numbers = () => figure!.elements.filter((element) => element !== picture);
  return { page, figure: figure!, numbers };
}
const message = () => lookup<SystemMessageService>('system-message').activeMessage;

test.each([
  [0, { x: 110, y: 110 }, { width: 10, height: 5 }],
  [90, { x: 160, y: 85 }, { width: 5, height: 10 }],
])('signs of a picture that is turned by %i degrees lie on it, once', async (angle, position, size) => {
  const { page, figure, numbers } = await openPicture(angle);
  await page.recognition.ocrAllImagesOnAllSheets();
  await page.recognition.ocrAllImagesOnAllSheets();
  expect(numbers()).toHaveLength(1);
  const [number] = numbers();
  expect([number!.partNumber, number!.ocrConfidence]).toEqual(['12', 50]);
  for (const name of ['x', 'y'] as const) expect(number!.position[name]).toBeCloseTo(position[name]);
  for (const name of ['width', 'height'] as const) expect(number!.size[name]).toBeCloseTo(size[name]);
  expect([figure.element.fillStyle, message()!.action!.text]).toEqual(['white', 'Review Parts']);
  page.undoStack.undo();
  expect(numbers()).toEqual([]);
});

test('a picture that cannot be read is said', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { page, numbers } = await openPicture(0, { pages: [] });
  await page.recognition.ocrAllImagesOnAllSheets();
  expect([numbers(), message()!.body]).toEqual([[], expect.stringContaining('Unable to identify part references in the image.')]);
});
