import { expect, test, vi } from 'vitest';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { EPIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { fakeRegister, letterPdf } from '../testing/fake-register.ts';
import { createCachePdfUrl, registerDocumentTypes } from './register-documents.ts';
import { EPRegisterFetcher } from './register-fetcher.ts';
import { EPRegisterManager } from './register-manager.ts';

async function open(applicationNumber: string, officeActionDate: string) {
  vi.spyOn(console, 'debug').mockReturnValue();
  const { services } = await openDocument();
  const register = fakeRegister();
  const requests = Object.keys(register).map((name) => vi.spyOn(register, name as keyof typeof register));
  const lookUp = vi.fn(async (url: unknown) =>
    Response.json({ prettyDocId: `No. ${String(url).slice(-6)}`, firstInventor: 'Ann', pdfLink: 'x' }),
  );
  const fetcher = new EPRegisterFetcher({
    ...{ services, applicationNumber, officeActionDate, epRegisterManager: new EPRegisterManager(register) },
    ...{ fetch: lookUp as unknown as typeof globalThis.fetch, urls: { citationInspector: 'https://look.up' } },
  });
  return { services, fetcher, lookUp, countRequests: () => [...requests, lookUp].reduce((sum, { mock }) => sum + mock.calls.length, 0) };
}

const issuesOf = (html = '') => EPIssue.getIssuesFromHtml<EPIssue>(html).map(({ category }) => category);

test('an event of the register fills the document once, and later visits ask for nothing', async () => {
  const { services, fetcher, lookUp, countRequests } = await open('EP21999102', '2025-10-14');
  const { epProsecution, media } = services;
  const filling = fetcher.fetchAll();
  expect(fetcher.isFetching).toBe(true);
  await Promise.all([filling, fetcher.fetchAll(), fetcher.fetchOfficeActionHtml()]);
  expect(issuesOf(epProsecution.officeActionHtml)).toEqual(['excluded-subject-matter', 'lack-of-inventive-step', 'lack-of-clarity']);
  expect(epProsecution.officeActionHtml).not.toMatch(/<style|<br/);
  expect(epProsecution.officeActionHtml).toMatch(/because the\s+subject-matter of/);
  expect(epProsecution.bibliographicData!.toJSON()).toEqual({
    ...{ title: 'ORDERING SYSTEM', filingDate: '06.05.2021', firstApplicant: 'Lantern Basket Inc.' },
    ...{ docketNumber: 'LB-2207-EP', examinerName: 'Quillfeather, Rosalind' },
  });
  expect(epProsecution.citedArt!.map(({ id, docNumber }) => [id, docNumber])).toEqual([
    ['D1', 'US20170990456A1'],
    ['D2', 'WO2018999456A1'],
  ]);
  const { officeAction, claims, originalDescription, otherDocuments } = epProsecution.epRegisterDocuments!;
  const names = [officeAction, claims!, originalDescription!, ...otherDocuments].map(({ hash }) => media.getMediaFile(hash)!.filename);
  expect(names[0]).toBe('EP21999102 2025-10-14 Annex to the communication.pdf');
  expect(lookUp).toHaveBeenCalledTimes(2);

  const count = countRequests();
  await fetcher.fetchAll();
  expect(countRequests()).toBe(count);
  expect(epProsecution.claimsHtml).toBeUndefined();
  await fetcher.fetchClaimsTask.perform();
  expect(epProsecution.claimsHtml).toMatch(/^<p>/);
});

test('an upload is read from its document, also in a window that never saw it, and a lookup that fails leaves the reference', async () => {
  const { services, fetcher, lookUp } = await open('PCT/EP2023/999105', '2024-11-21');
  const { epProsecution, media } = services;
  const docType = registerDocumentTypes.pctReport;
  const document = { date: '2024-11-21', docType, procedure: '', pageCount: 1 };
  epProsecution.uploadedOA = { ...document, pdfUrl: createCachePdfUrl({ ...document, applicationNumber: 'PCT/EP2023/999105' }) };
  const hash = await media.createMediaFile(new File([letterPdf('05') as BlobPart], 'oa.pdf'));
  epProsecution.epRegisterDocuments = { officeAction: { docType, hash }, otherDocuments: [] };
  lookUp.mockResolvedValueOnce(new Response('', { status: 500 })).mockRejectedValueOnce(new TypeError('offline'));
  await fetcher.fetchAll();
  expect(issuesOf(epProsecution.officeActionHtml)).toEqual(['lack-of-novelty', 'lack-of-inventive-step', 'lack-of-clarity']);
  expect(epProsecution.citedArt!.map((citation) => 'docNumber' in citation)).toEqual([false, false, true]);
  expect(epProsecution.bibliographicData!.toJSON()).toMatchObject({
    title: '',
    firstApplicant: 'Antler Radio AB',
    docketNumber: 'AN-55-WO',
  });
});

test('an upload has applicant and examiner from its letter, and its title from the register', async () => {
  const { services, fetcher } = await open('21 999 102.3', '2025-10-14');
  const document = { date: '2025-10-14', docType: 'unknown', procedure: '', pageCount: 1 };
  const upload = { ...document, applicationNumber: '21 999 102.3', pdfBuffer: letterPdf('02') };
  services.epProsecution.uploadedOA = await fetcher.epRegisterManager.insertDoc(upload);
  const data = await fetcher.fetchBibliographicData();
  expect(data.toJSON()).toMatchObject({ firstApplicant: 'Lantern Basket Inc.', examinerName: 'Quillfeather, Rosalind' });
  await expect.poll(() => [data.title, data.filingDate]).toEqual(['ORDERING SYSTEM', '06.05.2021']);
});

test('what a service does not give is left out, and the rest of the package goes on', async () => {
  const { services, fetcher } = await open('EP21999102', '2025-10-14');
  const { epRegisterManager } = fetcher;
  const { getPdf } = epRegisterManager;
  vi.spyOn(epRegisterManager, 'getSearchablePdf').mockRejectedValue(new Error('No recognition'));
  vi.spyOn(epRegisterManager, 'getPdf').mockImplementation((document) =>
    document.docType === 'Description' ? Promise.reject(new Error('Gone')) : getPdf.call(epRegisterManager, document),
  );
  vi.spyOn(epRegisterManager, 'getBiblioData').mockRejectedValue(new Error('No table'));
  const { officeAction, originalDescription } = await fetcher.fetchSearchablePdfs();
  expect([officeAction, originalDescription!].map(({ hash }) => !!services.media.getMediaFile(hash))).toEqual([true, false]);
  expect((await fetcher.fetchBibliographicData()).toJSON()).toMatchObject({ title: '', examinerName: 'Quillfeather, Rosalind' });
});

test('an office action of another day is no event', async () => {
  const { fetcher, services } = await open('EP21999102', '2025-10-15');
  await expect(fetcher.fetchAll()).rejects.toThrow('Unable to find prosecution event');
  expect(services.epProsecution.officeActionHtml).toBeUndefined();
});
