import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from './testing/open-document.ts';

setupPage();
const path = 'spec/plain-text.html';
const sections = [{ path, featureConfigName: 'description', title: 'Description', options: {} }];

test('pictures inside a text become media of the document; other addresses are never loaded', async () => {
  const html = '<p data-is-numbered="true">a<img src="data:image/png;base64,YQ=="><img src="https://elsewhere.test/b.png"></p>';
  const { services, files } = await openDocument({ 'spec/index.json': { sections }, [path]: html });
  services.write(files);
  const [picture, second] = services.media.mediaFiles;
  expect([picture!.contentType, second]).toEqual(['image/png', undefined]);
  const stored = html.replace('src="data:image/png;base64,YQ=="', `data-src-hash="${picture!.hash}"`);
  expect(await files.getFile(path)!.getText()).toBe(stored);
  expect(await files.getFile(`media/${picture!.hash}/original`)!.getText()).toBe('a');
});

test('pictures inside a drawing become media of the document', async () => {
  const element = {
    type: 'qv.Element',
    id: 'e',
    shape: 'rasterImageNew',
    figureId: 'f',
    imageData: { href: 'data:image/png;base64,YQ==' },
  };
  const label = { type: 'qv.FigureLabelElement', id: 'f', rootFigureId: 'f' };
  const { services, files } = await openDocument({
    'drawings/index.json': { drawings: ['drawings/sheets/s.json'] },
    'drawings/sheets/s.json': { figures: ['f'], drawingData: { cells: [label, element], qvVersion: 14 } },
  });
  services.write(files, { incremental: true });
  const [picture] = services.media.mediaFiles;
  const [sheet] = files.getFiles().filter(({ directory }) => directory === 'drawings/sheets');
  expect(await sheet!.getText()).toContain(`"imageData":{"hash":"${picture?.hash}"}`);
});

test('entries that nobody knows stay in the document, and so do their media', async () => {
  const index = { contentType: 'image/png', filename: 'x' };
  const media = { 'media/abc/index.json': index, 'media/abc/original': 'a', 'media/def/index.json': index, 'media/def/original': 'd' };
  const { services, files } = await openDocument({ ...media, 'holograms/1.json': { hash: 'abc' } });
  services.write(files);
  const paths = ['holograms/1.json', 'media/abc/original', 'media/def/original'];
  expect(paths.filter((entry) => files.getFile(entry))).toEqual(paths.slice(0, 2));
});
