import { beforeEach, expect, test, vi } from 'vitest';
import type { AnalyzerDefinition } from '../../lib/service-interfaces/content-understanding.ts';
import { fetchOcrResults, getAzureAiClientFromBaseUrl, getContentUnderstandingData, makeSearchablePdf } from './ai-proxy-client.ts';

const schema = { description: 'Claims' } as AnalyzerDefinition;
const pdf = new TextEncoder().encode('%PDF');
let requests: [route: string, body: unknown][];
/** By route; of several answers each is given once, the last one again and again. */
let answers: Record<string, Response | object | readonly object[]>;

const client = getAzureAiClientFromBaseUrl('https://ai.test/', async (url, options) => {
  const route = `${options?.method ?? 'GET'} ${String(url).replace('https://ai.test/', '')}`;
  requests.push([route, options?.body && JSON.parse(options.body as string)]);
  const answer = answers[route]!;
  const next = Array.isArray(answer) ? (answer.length > 1 ? answer.shift() : answer[0]) : answer;
  return next instanceof Response ? next.clone() : Response.json(next);
});
beforeEach(() => {
  requests = [];
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  answers = {
    'GET ocr/status': {},
    'POST ocr/start': { operationLocation: 'a/b' },
    'GET ocr/results/a%2Fb': [{ status: 'notStarted' }, { status: 'running' }, { status: 'succeeded', analyzeResult: { pages: [] } }],
    'GET ocr/results/a%2Fb/pdf': new Response('%PDF with text'),
    'GET contentUnderstanding/status': {},
    'POST contentUnderstanding/start': { operationLocation: 'c' },
    'GET contentUnderstanding/results/c': [{ status: 'Running' }, { status: 'Succeeded', result: { contents: [] } }],
  };
  return () => void vi.useRealTimers();
});

/** The result or the failure's message, after as much waiting as it takes. */
async function outcome<Result>(work: Promise<Result>): Promise<Result | string> {
  const result = work.catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(300_000);
  return result;
}

test('a scanned PDF gets a text that can be searched', async () => {
  const result = await outcome(makeSearchablePdf(client, pdf));
  expect(result).toEqual({ pdf: new TextEncoder().encode('%PDF with text'), analyzeResult: { pages: [] } });
  expect(requests[1]).toEqual(['POST ocr/start', { base64Pdf: btoa('%PDF') }]);
});

test.each([
  ['application/pdf', { contentEncoding: 'base64', contentFormat: 'pdf', content: btoa('%PDF') }],
  ['text/html', { contentEncoding: 'utf-8', contentFormat: 'text', content: '%PDF' }],
])('data are extracted from %s', async (type, sent) => {
  const result = await outcome(getContentUnderstandingData(client, pdf, type, schema));
  expect(result).toEqual({ status: 'Succeeded', result: { contents: [] } });
  expect(requests[1]![1]).toEqual({ ...sent, schema });
});

test.each<[string, Response | object, ocr: string | undefined, understanding: string | undefined]>([
  ['GET ocr/status', Response.json({ message: 'maintenance' }, { status: 503 }), 'OCR service is not available: maintenance', undefined],
  ['POST ocr/start', new Response('', { status: 500 }), 'Failed to start OCR job', undefined],
  ['GET ocr/results/a%2Fb', { error: { message: 'lost' } }, 'Error checking OCR status: lost', undefined],
  ['GET ocr/results/a%2Fb', { status: 'running' }, 'The OCR job took too long', undefined],
  ['POST contentUnderstanding/start', { error: 'quota', message: 'Try later' }, undefined, 'quota\n\nTry later'],
  ['GET contentUnderstanding/results/c', { status: 'succeeded' }, undefined, 'Unexpected Content-Understanding status: succeeded'],
  ['GET contentUnderstanding/results/c', { status: 'Running' }, undefined, 'The Content-Understanding job took too long'],
])('%s answers %o', async (route, answer, ocr, understanding) => {
  answers[route] = answer;
  if (ocr) expect(await outcome(makeSearchablePdf(client, pdf))).toBe(ocr);
  else expect(await outcome(getContentUnderstandingData(client, pdf, '', schema))).toContain(understanding);
});

test('a recognition that does not end is given up after four minutes', async () => {
  const fetch = async () => Response.json({ status: 'running' });
  expect(await outcome(fetchOcrResults(fetch, 'a', 'https://ai.test'))).toBe('Unexpected error retrieving OCR results');
});
