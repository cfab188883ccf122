/*
 * Checks what the styles service makes of stored page styles by opening a document, changing or
 * merging it, and writing it back to files. The files written under `styles/` are compared whole,
 * so a part too many or too few fails as well. The events are collected in one list, which also
 * fixes their order.
 */
import { expect, test } from 'vitest';
import { makeFiles, openDocument, readFiles } from '../session/testing/open-document.ts';

const margins = { top: 1134, right: 1134, bottom: 1134, left: 1418, header: 705, footer: 705 };
const written = async (files: Parameters<typeof readFiles>[0]) => (await readFiles(files, (path) => path.startsWith('styles/'))) as never;

// The first row opens a document without an index. In the second, the two missing margins are
// filled in, the start '3' is refused as a string and 'roman' as an unknown format.
test.each([
  [undefined, { margins, pageNumber: { start: 1, format: 'decimal' } }],
  [
    { margins: { top: 10, right: 20, bottom: 30, left: 40 }, pageNumber: { start: '3', format: 'roman' } },
    { margins: { top: 10, right: 20, bottom: 30, left: 40, header: 705, footer: 705 }, pageNumber: { start: 1, format: 'decimal' } },
  ],
])('what page styles lack has a default (%j)', async (stored, expected) => {
  const { services, files } = await openDocument(stored && { 'styles/index.json': stored });
  services.write(files);
  expect(await written(files)).toEqual({
    'styles/index.json': expected,
    'styles/styles.xml': '',
    'styles/numbering.xml': '',
    'styles/header1.xml': '',
    'styles/footer1.xml': '',
  });
});

test('a merged document brings its styles along', async () => {
  const { services, files } = await openDocument({ 'styles/styles.xml': '<old/>', 'styles/header1.xml': '<header/>' });
  const events: string[] = [];
  services.on('dirty', () => events.push('dirty'));
  services.styles.on('marginsChanged', () => events.push('margins'));
  // Fires `marginsChanged` and then `dirty`, the first pair expected below. The 900 itself is lost
  // in the merge, whose index has no margins and so brings the defaults.
  services.styles.margins.top = 900;
  await services.merge(
    makeFiles({ 'styles/index.json': { pageNumber: { start: 7, format: 'lowerRoman' } }, 'styles/styles.xml': '<new/>' }),
    {
      onlyServices: ['styles'],
    },
  );
  services.write(files);
  // The second pair comes from the merge. The old header ends up empty, since the merged document
  // has none: styles are replaced as a whole, not mixed.
  expect([events, await written(files)]).toEqual([
    ['margins', 'dirty', 'margins', 'dirty'],
    {
      'styles/index.json': { margins, pageNumber: { start: 7, format: 'lowerRoman' } },
      'styles/styles.xml': '<new/>',
      'styles/numbering.xml': '',
      'styles/header1.xml': '',
      'styles/footer1.xml': '',
    },
  ]);
});
