import { expect, test, vi } from 'vitest';
import { contentHash } from './content-hash.ts';
import { createCachePdfUrl } from './register-documents.ts';
import { analyzerId, EPRegisterManager } from './register-manager.ts';
import { MemoryStore, type EPRegisterFetchSide } from './register-store.ts';
import { searchOpinionAnalyzer } from './analyzers.ts';

const pdfUrl = 'https://register.test/1?appnumber=EP1';
const document = { date: '2024-01-05', docType: 'Claims', procedure: '', pdfUrl, pageCount: 1 };
const open = (fetchSide: Partial<EPRegisterFetchSide> = {}, store = new MemoryStore()) =>
  new EPRegisterManager(fetchSide as EPRegisterFetchSide, store);

test('what is asked for twice at a time is fetched once, and a failure is not kept', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  const pdf = vi.fn<EPRegisterFetchSide['pdf']>(async () => new Uint8Array([1]));
  pdf.mockRejectedValueOnce(new Error('offline'));
  const [one, other] = [open({ pdf }), open({ pdf })];
  const results = await Promise.allSettled([one.getPdf(document), other.getPdf(document)]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await one.getPdf(document)).toEqual(new Uint8Array([1]));
  await one.getPdf(document);
  expect(pdf).toHaveBeenCalledTimes(2);
});

test('uploads are never fetched, and documents of one day and type keep their own files', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const twins = [document, { ...document, pdfUrl: `${pdfUrl}&page=2` }];
  const store = new MemoryStore();
  const manager = open({ docList: async () => twins, pdf: async (url) => new TextEncoder().encode(url) }, store);
  const list = await manager.getDocList('EP1');
  const pdfs = await Promise.all(list.map((each) => manager.getPdf(each)));
  expect(pdfs.map((bytes) => new TextDecoder().decode(bytes))).toEqual([pdfUrl, `${pdfUrl}&page=2#2`]);

  const upload = { ...document, pdfUrl: createCachePdfUrl({ ...document, applicationNumber: ' EP 1 ' }) };
  await expect(manager.getPdf(upload)).rejects.toThrow('Call insertDoc() first.');
  await expect(manager.insertDoc({ ...upload, pdfBuffer: new Uint8Array(), applicationNumber: ' ' })).rejects.toThrow('non-empty');
  await expect(manager.getPdf({ ...document, pdfUrl: 'https://x.test' })).rejects.toThrow(
    'No application number found in URL for "https://x.test" for Claims',
  );
  await store.writeFile('EP2/doc-list.json', '{}');
  expect(await manager.getDocList('EP2')).toEqual([]);
});

test('answers of the services may be empty or odd', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const answer = vi.fn();
  const manager = open({ pdf: async (url) => new TextEncoder().encode(url), contentUnderstandingData: answer });
  const opinion = { ...document, docType: 'European search opinion' };
  answer.mockResolvedValueOnce({ result: { contents: [] } });
  await expect(manager.getRejectionExtractor(opinion)).rejects.toThrow(/understanding data for https:\/\/register\.test\/1$/);
  await expect(manager.getRejectionExtractor(document)).rejects.toThrow('Unexpected value: Claims');
  const fields = {
    Date: { valueString: null },
    PageCount: { valueNumber: '3' },
    PriorArtCitations: { valueArray: [null, {}, { valueObject: { ShortReference: { valueString: 'D1' } } }] },
    IssuesRaised: { valueArray: 'none' },
  };
  answer.mockResolvedValueOnce({ result: { contents: [{ fields }] } });
  const { date, pageCount, priorArtCitations, issuesRaised } = await manager.getRejectionExtractor({
    ...opinion,
    ...{ date: '2024-01-06', pdfUrl: `${pdfUrl}&page=2` },
  });
  expect({ date, pageCount, priorArtCitations, issuesRaised }).toEqual({
    ...{ date: '', pageCount: 0, issuesRaised: [] },
    priorArtCitations: [{ shortReference: 'D1', fullReference: '' }],
  });
  answer.mockRejectedValueOnce(new Error('busy'));
  expect(await manager.analyzeIssue('Claim 1 is not new', '')).toBeNull();
});

test('results are kept under names that change with what was asked', () => {
  expect(['', 'abc', { a: 'bc' }, new Uint8Array([97, 98, 99])].map(contentHash)).toEqual(['45h', '375fut', '375fut', '375fut']);
  expect(() => contentHash({ a: 1 } as never)).toThrow('Unsupported data type');
  const ids = [searchOpinionAnalyzer, { ...searchOpinionAnalyzer, description: 'x' }].map(analyzerId);
  expect(new Set(ids).size).toBe(2);
  expect(ids[0]).toMatch(/^custom\.analyzer\.\w+\.2025\.11\.01$/);
});

test('signs of the description are marked with their parts, and those in parentheses in the claims', async () => {
  const manager = open();
  const description = await manager.getDescriptionHtml(
    document,
    'The valve 10 has a seat 12, a spring 14 and <b>no</b> lid.\n\nThe valve 10 opens\nat 10 bar. The seats 12 are round.',
  );
  const descriptionDoc = new DOMParser().parseFromString(description, 'text/html');
  expect(Array.from(descriptionDoc.querySelectorAll('p'), ({ textContent }) => textContent)).toEqual([
    'The valve 10 has a seat 12, a spring 14 and <b>no</b> lid.',
    'The valve 10 opens\nat 10 bar. The seats 12 are round.',
  ]);
  const marks = Array.from(
    descriptionDoc.querySelectorAll('[data-sign]'),
    (mark) => `${mark.getAttribute('data-part-group')} ${mark.textContent}`,
  );
  expect(marks.slice(0, 2)).toEqual(['valve 10', 'seat(s) 12']);

  const claimsMd = '1.\nA valve (10) with a ball-\nshaped seat (12,\n14) for 10 bar.\n\n2. The valve of claim 1 (a<b and c>d).';
  expect(await manager.getClaimsHtml(document, { claimsMd, descriptionDoc })).toBe(
    '<p>1. A valve (<span data-sign="10">10</span>) with a ball-shaped seat (<span data-sign="12">12</span>, <span data-sign="14">14</span>) for 10 bar.</p>\n' +
      '<p>2. The valve of claim 1 (a&lt;b and c&gt;d).</p>',
  );
  const published = { ...document, docType: 'Published international application - A1' };
  expect(await manager.getClaimsHtml(published, { claimsMd: `WO 2019/1\n\nA valve opens.\n\nClaims\n\n${claimsMd}` })).toBe(
    '<p>1. A valve (10) with a ball-shaped seat (12, 14) for 10 bar.</p>\n<p>2. The valve of claim 1 (a&lt;b and c&gt;d).</p>',
  );
});
