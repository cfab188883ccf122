import { expect, test, vi } from 'vitest';
import { publishedSpecification } from './support-of-claims.ts';

test('the published specification is asked for until it comes, each time with a limit', async () => {
  const answers = [
    new Response('<p>Closed for maintenance</p>', { headers: { 'Content-Type': 'text/html' } }),
    Response.json({ paragraphs: [] }),
  ];
  const fetch = vi.fn<typeof globalThis.fetch>(async () => answers.shift()!);
  const read = publishedSpecification(fetch, 'https://portal.test', '17412386');
  expect([await read(), await read(), await read()]).toEqual([undefined, { paragraphs: [] }, { paragraphs: [] }]);
  const request = ['https://portal.test/17412386/documents/SPEC.json', { signal: expect.any(AbortSignal) }];
  expect(fetch.mock.calls).toEqual([request, request]);
});
