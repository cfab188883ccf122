import { expect, test } from 'vitest';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { readPdf, readPdfTexts } from '../drawings/exchange/pdf-file.ts';
import { serializePdf } from './serialize-pdf.ts';

const PAGE_NUMBER = '<span data-role="empty-doc-info" data-export-field="page-number">[Page Number]</span>';

/** The texts of each page, from top to bottom. */
async function write(content: string, { isLandscape = false, signature = '' } = {}) {
  const { services } = await openDocument();
  const { spec, media } = services;
  const canvas = new OffscreenCanvas(200, 100);
  canvas.getContext('2d')!.fillRect(0, 0, 200, 100);
  const hash = await media.createMediaFile(new File([await canvas.convertToBlob({ type: 'image/webp' })], 'a', { type: 'image/webp' }));
  for (const section of [...spec.dynamicSections]) spec.deleteSection(section);
  spec.headerSection.html = '<p>KV-1</p>';
  spec.footerSection.html = `<p>Page ${PAGE_NUMBER}</p>`;
  const section = { title: 'Text', featureConfigName: 'unnumbered', options: { isLandscape } } as const;
  await spec.addSectionFromTemplate({ ...section, content: content.replace('<img>', `<img data-src-hash="${hash}">`) });
  if (signature) await spec.addSectionFromTemplate({ title: '', featureConfigName: 'signature', options: {}, content: signature });
  const { blob, errors } = await serializePdf(services);
  const file = new TextDecoder('latin1').decode(await blob.arrayBuffer());
  const pages = await readPdf(blob, (pdf) =>
    Promise.all(
      Array.from({ length: pdf.numPages }, async (_, index) => {
        const page = await pdf.getPage(index + 1);
        const texts = (await readPdfTexts(page)).filter(({ str }) => str.trim());
        return { texts, width: page.view[2]!, lines: texts.map(({ str }) => str.trim()) };
      }),
    ),
  );
  return { pages, file, errors: [...errors] };
}

test('a text that was never seen before is all there, and every font is in the file', async () => {
  const { pages, file, errors } = await write(
    '<p>H<sub>2</sub>O, 10\u00a0µm ≤ x, <b>bold</b> <i>slanted</i> H₂SO₄ 𝑥 中国 سلام عالم שלום רב</p><pre>code</pre><ol><li>one</li></ol><p><img></p>' +
      '<figure class="table"><table><thead><tr><th>Claim</th></tr></thead><tbody><tr><td>new</td></tr></tbody></table></figure>',
  );
  expect(errors).toEqual([]);
  expect(pages.map(({ lines }) => lines.join(' ').replaceAll(/\s+/g, ' '))).toEqual([
    expect.stringMatching(/^KV-1 Page 1 H 2 O, 10 \u03bcm ≤ x, bold slanted H 2 SO 4 x 中 国 רב שלום عالم سلام code 1\. one Claim new$/),
  ]);
  expect(file.match(/\/FontFile2/g)!.length).toBe(file.match(/\/Type \/FontDescriptor/g)!.length);
  expect(file).not.toMatch(/Helvetica|Identity-H\)/);
});

test('headings stand with their text, no line of a paragraph alone, and each page repeats the heading of a table', async () => {
  const long = (letter: string) => letter.repeat(60); // no two of them in one line
  const lines = (count: number) => Array.from({ length: count }, () => long('x'));
  const text = (content: readonly string[]) => `<p>${content.join(' ')}</p>`;
  const [abc, def] = ['abc', 'def'].map((letters) => [...letters].map(long)) as [string[], string[]];
  const numbers = Array.from({ length: 60 }, (_, index) => `row ${index + 1}`);
  const rows = numbers.map((number) => `<tr><td>${number}</td></tr>`).join('');
  const { pages } = await write(
    `${text(lines(29))}<h2>Heading</h2>${text(abc)}${text(lines(25))}${text(def)}` +
      `<figure class="table"><table><thead><tr><th>Head</th></tr></thead><tbody>${rows}</tbody></table></figure>`,
  );
  const [first, second, third, ...others] = pages.map((page) => page.lines.slice(3)); // without header and footer
  expect([first, second]).toEqual([lines(29), ['HEADING', ...abc, ...lines(25)]]);
  expect(third!.slice(0, 5)).toEqual([...def, 'Head', 'row 1']);
  expect(others.map(([top]) => top)).toEqual(others.map(() => 'Head'));
  expect([third!, ...others].flat().filter((line) => line.startsWith('row'))).toEqual(numbers);
  expect(pages.map((page) => page.lines.slice(1, 3).join(' '))).toEqual(pages.map((_, index) => `Page ${index + 1}`));
});

test('a signature stands on one page', async () => {
  const signature = ['Respectfully submitted,', 'Ada Marsh', 'Marsh & Co'];
  const [first, second] = (
    await write('<p>text</p>'.repeat(24), { signature: signature.map((line) => `<p>${line.replace('&', '&amp;')}</p>`).join('') })
  ).pages.map(({ lines }) => lines.slice(3));
  expect([first!.at(-1), second]).toEqual(['text', signature]);
});

test('a row that is higher than a page goes on on the next ones', async () => {
  const words = Array.from({ length: 150 }, (_, index) => String(index).padStart(50, 'x'));
  const { pages } = await write(
    `<figure class="table"><table><tbody><tr><td>a</td><td>${words.join(' ')}</td></tr></tbody></table></figure>`,
  );
  const lines = pages.flatMap((page) => page.lines.slice(3));
  expect(lines.join('').match(/x+\d+/g)).toEqual(words);
});

test('text columns stand side by side, and what follows stands below them', async () => {
  const words = Array.from({ length: 100 }, (_, index) => String(index).padStart(30, 'x'));
  const { pages } = await write(
    `<p>start</p><div class="editor-page-columns" data-column-count="2"><div class="editor-page-columns-content"><p>${words.join(' ')}</p></div></div><p>end</p>`,
  );
  const texts = pages.flatMap((page, number) =>
    page.texts.slice(3).map(({ str, x, y }) => ({ str: str.trim(), x: Math.round(x), y, number })),
  );
  expect(texts.map(({ str }) => str)).toEqual(['start', ...words, 'end']);
  const last = texts.filter(({ number }) => number === pages.length - 1);
  expect(new Set(last.map(({ x }) => x)).size).toBe(2);
  expect(last.at(-1)!.y).toBe(Math.max(...last.map(({ y }) => y)));
});

test('a wide section has wide pages', async () => {
  const { pages } = await write(`<p>${'word '.repeat(60)}</p>`, { isLandscape: true });
  expect(pages.map(({ width }) => width)).toEqual([792]);
  expect(Math.max(...pages[0]!.texts.map(({ x, width }) => x + width))).toBeGreaterThan(612);
});
