import { expect, test } from 'vitest';
import type { LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import { setupPage } from '../../../tests/page.ts';
import { couplingPdf } from '../../../tests/published-patent.ts';
import { figureRangeFromOcr, PatentPdfPreview, sheetRangeFromOcr } from './patent-pdf-preview.ts';

setupPage();

const PDF = 'https://patents.test/a.pdf';
const FINDER = 'https://server.test/figures';

function openPreview(answers: Record<string, unknown>) {
  const fetch = (async (input: string) => {
    const answer = answers[input];
    if (answer instanceof Uint8Array) return new Response(answer as BodyInit);
    return answer ? Response.json(answer) : new Response('', { status: 404 });
  }) as typeof globalThis.fetch;
  return new PatentPdfPreview({ apiService: { fetch }, figFinderUrl: FINDER, input: '123', publicationNumber: 'US123B2' });
}

test.each([
  ['the service that finds them', { [FINDER]: { path: '/state', result: '/range' }, '/range': { start: 3, end: 999 } }, [3, 4]],
  [
    'the service, after a while',
    { [FINDER]: { path: '/state' }, '/state': { state: 'SUCCESS', result: '/range' }, '/range': { start: 2, end: 2 } },
    [2],
  ],
  ['the headings of the PDF when that fails', {}, [2, 3]],
])('the drawing sheets are known from %s', async (_, answers, expected) => {
  const preview = openPreview({ [PDF]: couplingPdf(), ...answers });
  await preview.loadUsPdfFromUrl(PDF, true);
  expect([...preview.selectedPages]).toEqual(expected);
});

test('a PDF that is not there is named', async () => {
  const preview = openPreview({});
  await preview.loadUsPdfFromUrl(PDF);
  expect([preview.isLoading, preview.alert]).toEqual([
    false,
    {
      status: 'error',
      message: 'There was an error fetching the pdf for patent 123 (US123B2). Please try again or contact Kelvo support.',
    },
  ]);
});

const read = (...pages: (readonly string[])[]) =>
  ({
    pages: pages.map((texts) => {
      const lines = texts.map((content) => ({ content, polygon: [/^\d/.test(content) ? 0.5 : 2, 0] }));
      return { lines, words: lines };
    }),
  }) as unknown as LayoutResult;

test.each([
  [sheetRangeFromOcr, [['text'], ['Sheet 1 of 2'], ['no heading'], ['US 1 Sheet 2 of 2']], { start: 2, end: 4 }],
  [sheetRangeFromOcr, [['Sheet 1 of 1'], ['text']], undefined],
  [figureRangeFromOcr, [['FIGS. 1-3', 'FIG.3'], ['Figure 12B'], ['fig. 2A'], ['5', '10', 'Fig. 1']], { start: 2, end: 3 }],
])('%o finds drawing sheets by recognised text', (find, pages, expected) => {
  expect(find(read(...pages))).toEqual(expected);
});
