import { getContext, settled } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import type ApiService from '../services/api.ts';
import type AppConfigService from '../services/app-config.ts';
import type VorlaneService from '../services/vorlane.ts';
import { fetchAndOcrCitationPdfs, fetchAnnotatedCitationPdfs } from './citation-pdfs.ts';

setupPage();

const urls = { citationCacheService: '/cache', citationCacheUpdate: '/update', pdfAnnotationService: '/notes' };

/** Dialogs are answered by `answerDialog`; the first word of a document's link says how the server answers. */
function open(answerDialog: (arg: any) => void) {
  const { owner } = getContext() as unknown as { readonly owner: Owner };
  vi.spyOn(owner.lookup('service:app-config') as AppConfigService, 'urls', 'get').mockReturnValue(urls);
  const dialogs: string[][] = [];
  vi.spyOn(owner.lookup('service:vorlane') as VorlaneService, 'render').mockImplementation(((_: unknown, arg: any) => {
    dialogs.push(arg.citationNames);
    answerDialog(arg);
  }) as never);
  const requests: string[] = [];
  const fetch = async (input: unknown, { headers, body }: RequestInit = {}) => {
    const url = String(input);
    requests.push(typeof body === 'string' ? `${url} ${body}` : url);
    const link = new URLSearchParams(url.split('?')[1]).get('url') ?? '';
    if (link.startsWith('missing')) return new Response('', { status: 404 });
    if ((headers as Record<string, string> | undefined)?.['Accept'] === 'application/json')
      return Response.json({ hasText: link.startsWith('text') });
    return new Response(`%PDF ${link || 'marked'}`);
  };
  vi.spyOn(owner.lookup('service:api') as ApiService, 'fetch').mockImplementation(fetch);
  return { owner, dialogs, requests };
}

const documents = ['text', 'missing', 'scan'].map((pdfLink) => ({ pdfLink, firstInventor: 'Kim', formattedDocNumber: pdfLink }));
const show = (results: readonly { readonly result: unknown }[]) =>
  results.map(({ result }) =>
    result instanceof Uint8Array ? new TextDecoder().decode(result).slice(5) : result instanceof Response ? result.status : result,
  );

test('only PDFs without text are offered for recognition, and those that fail are named and kept', async () => {
  const skipping = open(({ noSkip }) => noSkip());
  expect(show(await fetchAndOcrCitationPdfs(skipping.owner, [...documents, {}]))).toEqual(['text', 404, 'scan', null]);
  expect(skipping.dialogs).toEqual([['Kim scan']]);

  const reading = open(({ yesOcr, onClose }) => (yesOcr ?? onClose)());
  expect(show(await fetchAndOcrCitationPdfs(reading.owner, documents))).toEqual(['text', 404, 'scan']);
  expect(reading.dialogs).toEqual([['Kim scan'], ['Kim scan']]);
  await settled();
});

test('the passages that the office action cites are marked', async () => {
  const { owner, requests } = open(() => {});
  const html = '<p>Regarding claim 1, D1 discloses a valve (paragraphs [0021] to [0023]; column 3, line 5).</p>';
  const citations = [
    { shortRef: 'D1', docNumber: 'US 2017 1', pdfLink: 'a' },
    { shortRef: 'D2', docNumber: 'EP1', pdfLink: 'b' },
    { shortRef: 'D3' },
  ];
  expect(show(await fetchAnnotatedCitationPdfs(owner, html, citations))).toEqual(['marked', 'marked']);
  const sent = requests.map((request) => JSON.parse(request.replace('/notes/annotation/annotate ', '')));
  expect(
    sent.map(({ publicationNumber, paragraphAnnotations: paragraphs }) => [publicationNumber, paragraphs.map(({ pin }: any) => pin)]),
  ).toEqual([
    ['US20171', [21, 22, 23]],
    ['EP1', []],
  ]);
  expect(sent[0].lineAnnotations).toEqual([{ type: 'line', pin: 3.05, claims: [1] }]);
});
