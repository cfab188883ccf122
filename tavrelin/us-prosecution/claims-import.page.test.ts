import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { openClaims } from '../document-services/session/testing/open-claims.ts';
import { makePackage, openDocx, p, r } from '../docx-library/testing/make-docx.ts';
import { claimsListHtml, getClaimsDocxFromPdf, importClaimsFromDocx, importClaimsFromHtmlForUSAmending } from './claims-import.ts';

setupPage();

const u = '<w:u w:val="single"/>';
const listing = [
  p('What is claimed is:'),
  p(r('1. (Currently Amended) A valve comprising a body, ') + r('a spring', u) + r(' and ') + r('a rubber', '<w:strike/>') + r(' seal.')),
  p('2. (Canceled)'),
  p('3. (Canceled)'),
  p('4. (Withdrawn) The valve of claim 1, wherein the seal is round.'),
  p('5. (New) The valve of claim 1, wherein the body is steel.'),
].join('');

const open = async () => {
  const { services, show } = await openClaims(['An old claim.']);
  const states = () => services.claims.claims.map(({ amendingState: { previousStatus, status } }) => `${previousStatus} > ${status}`);
  return { services, show, states };
};
const rest = [
  '2 < : ',
  '3 < : ',
  '4 < 1: The valve of claim 1, wherein the seal is round.',
  '5 < 1: The valve of claim 1, wherein the body is steel.',
];

test('claims of a Word file come with their amendments, and with the statuses that they had before', async () => {
  const { services, show, states } = await open();
  const file = new Blob([await makePackage(listing)]);
  const takeBack = await importClaimsFromDocx(file, services, { isChemDrawJsEnabled: false });
  expect(show()).toEqual(['1 < : A valve comprising a body, a spring and seal.', ...rest]);
  expect(services.suggestions.suggestions.map(({ author }) => author.name)).toEqual(Array(2).fill('Kelvo Variraz Claim Markup'));
  expect(states()).toEqual([
    'previously_presented > currently_amended',
    'canceled > canceled',
    'canceled > canceled',
    'previously_presented > withdrawn',
    'new > new',
  ]);
  expect(claimsListHtml(services.claims.claims)).toContain('<p>2–3. (canceled) </p><p>4. (withdrawn) The valve');
  await takeBack();
  expect(show()).toEqual(['1 < : An old claim.']);
});

test('amended claims refer to the claims that they name now', async () => {
  const { services, show } = await open();
  const third = r('3. (Currently Amended) The lid of claim [[2]]') + r('1', u) + r('.');
  const file = await makePackage([p('What is claimed is:'), p('1. (Original) A lid.'), p('2. (Original) A pot.'), p(third)].join(''));
  await importClaimsFromDocx(new Blob([file]), services, { isChemDrawJsEnabled: false });
  expect(show()).toEqual(['1 < : A lid.', '2 < : A pot.', '3 < 1: The lid of claim 1.']);
});

test('amendments of the last response are accepted in the next one', async () => {
  const { services, show, states } = await open();
  await importClaimsFromDocx(new Blob([await makePackage(listing)]), services, { isChemDrawJsEnabled: false, forRollover: true });
  await importClaimsFromHtmlForUSAmending(claimsListHtml(services.claims.claims), services);
  expect(show()).toEqual(['1 < : A valve comprising a body, a spring and seal.', ...rest]);
  expect(states()).toEqual(
    [...Array(5)]
      .map((_, index) => ['previously_presented', 'canceled', 'canceled', 'withdrawn', 'previously_presented'][index])
      .map((status) => `${status} > ${status}`),
  );
});

test('a file that cannot be read leaves the claims as they are', async () => {
  const { services, show } = await open();
  await expect(importClaimsFromDocx(new Blob(['no file']), services, { isChemDrawJsEnabled: false })).rejects.toThrow();
  expect(show()).toEqual(['1 < : An old claim.']);
});

test('the claims of a PDF come as the Word file that the server makes of it', async () => {
  const asked: string[] = [];
  const recognised = (await makePackage(p('1. (Original) A lid for a') + p('- 2 -') + p('pot.'))) as BufferSource;
  const answers = [{ path: '/status' }, { state: 'PENDING' }, { state: 'SUCCESS', result: 'https://ocr.test/result' }, recognised];
  const fetch = async (url: string | URL | Request) => {
    asked.push(String(url));
    const answer = answers.shift();
    return answer === recognised ? new Response(recognised) : Response.json(answer);
  };
  const file = await getClaimsDocxFromPdf(
    new File(['%PDF'], 'my claims.PDF'),
    { fetch },
    { ocrUrl: 'https://ocr.test/start', appNum: '17412386' },
  );
  const { docx } = await openDocx(new Uint8Array(await file.arrayBuffer()));
  expect([file.name, docx.text()]).toEqual(['my claims.docx', '1. (Original) A lid for a pot.']);
  expect(asked.at(-1)).toBe('https://ocr.test/result?format=docx&download=true&filename=17412386_claims_OCR.docx');
  await expect(
    getClaimsDocxFromPdf(file, { fetch: async () => new Response('', { status: 500 }) }, { ocrUrl: 'https://ocr.test', appNum: '1' }),
  ).rejects.toThrow('network error');
});
