import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { makeFiles, openDocument, readFiles } from '../session/testing/open-document.ts';

setupPage();
const isProsecution = (path: string) => /^(office-action|prosecution-package|ep-prosecution|review)/.test(path);

const citation = { id: 'c1', docId: 'US1', firstInventor: 'Smith', prettyDocId: 'US 1' };
const officeAction = {
  citationHints: [citation],
  unknownArt: ['Lee'],
  firstApplicant: 'A',
  numApplicants: 2,
  firstInventor: '',
  numInventors: '',
  artUnit: '3600',
  confirmationNum: '1',
  filingDate: '2020',
  examiner: 'Jones, Ann',
  notificationDate: '',
  finality: 'final',
  customerNum: '',
  classification: '',
  pubNum: '',
  applicationNumber: '16/123,456',
  sspMonths: 3,
};
const document = (hash: string) => ({ docType: 'x', hash });
const stored = {
  'office-action.json': officeAction,
  'prosecution-package/oa-html.html': '<p><issue-start name="1"></issue-start>x<issue-end name="1"></issue-end></p>',
  'prosecution-package/claims.json': { claimsDocUrls: ['https://a.test'], html: '<p>1. A</p>' },
  'prosecution-package/attorney.json': [{ name: 'A' }, { name: 'B' }],
  'prosecution-package/template-file/my template.docx': 'PK',
  'ep-prosecution/index.json': {
    prosecutionEvent: { applicationNumber: '1', date: '2' },
    claimsHtml: '<p><img data-src-hash="h3"></p>',
    bibliographicData: { title: 'T', filingDate: '', firstApplicant: '', docketNumber: '', examinerName: '' },
    epRegisterDocuments: { officeAction: document('h1'), otherDocuments: [document('h2')] },
    citedArt: [{ id: 'D1', fullReference: 'EP 1' }],
    importedClaimList: [{ id: 'i', html: '<p>A</p>' }],
    isPackageBuilt: true,
  },
  'ep-prosecution/rejection-navigator.html': '<html><script>1</script></html>',
  'review/index.json': {
    sourceFileFormat: '.docx',
    validationOptions: {
      antecedentBasis: false,
      unsupportedConcepts: false,
      acronyms: false,
      formalities: false,
      partNameConsistency: false,
      profanities: false,
      profanityList: '',
      predictiveAnalytics: false,
    },
    docxParagraphMap: [{ ooxmlId: '1', kvSectionPath: 'spec/a.html', kvIndex: 0 }],
    migrations: { setDefaults: true },
  },
  'review/source.docx': 'PK',
};

test('office actions, European prosecutions and reviews are written as they were read', async () => {
  const { services, files } = await openDocument(stored);
  services.write(files);
  expect(await readFiles(files, isProsecution)).toEqual(stored);
  const { officeAction: us, epProsecution: ep, prosecutionPackage } = services;
  expect([us.flatApplicationNumber, us.isLoaded, prosecutionPackage.signingAttorney]).toEqual(['16123456', true, { name: 'A' }]);
  expect(us.getTaggables().map(({ name, matchingText }) => `${name}: ${matchingText}`)).toEqual([
    'default: Smith',
    'full: Smith (US 1)',
    'nameonly: Lee',
  ]);
  expect(ep.mediaFilesInUse).toEqual(['h1', 'h2', 'h3']);
});

test('what another window emptied is empty here', async () => {
  const { services } = await openDocument(stored);
  const onDirty = vi.fn();
  services.on('dirty', onDirty);
  await services.reload(makeFiles({ ...stored, 'office-action.json': { ...officeAction, examiner: '', citationHints: [] } }));
  expect([services.officeAction.examiner, services.officeAction.citations, onDirty.mock.calls.length]).toEqual(['', [], 0]);
  services.officeAction.examiner = 'Lee';
  expect(onDirty).toHaveBeenCalledOnce();
});

test('older and damaged records read as new ones; a new review has its checks on', async () => {
  const { services, files } = await openDocument({
    'prosecution-package/claims.json': { claimsDocUrl: 'https://a.test', html: '<p onclick="x()">A</p>' },
    'prosecution-package/attorney.json': { attorneyData: [{ name: 'A' }] },
    'review/index.json': { sourceFileFormat: '/../../casedata.json' },
    'office-action.json': 'no record',
  });
  const { prosecutionPackage, review } = services;
  expect([prosecutionPackage.claimsToJson(), prosecutionPackage.attorneyData]).toEqual([
    { claimsDocUrls: ['https://a.test'], html: '<p>A</p>' },
    [{ name: 'A' }],
  ]);
  expect([review.sourceFileFormat, review.validationOptions.antecedentBasis, review.validationOptions.predictiveAnalytics]).toEqual([
    undefined,
    true,
    false,
  ]);

  prosecutionPackage.insertAttorneyData({ name: 'B' });
  prosecutionPackage.setSigningAttorney(1);
  prosecutionPackage.insertAttorneyData({ name: 'C' }, 1);
  expect(prosecutionPackage.attorneyData.map(({ name }) => name)).toEqual(['B', 'C']);
  await prosecutionPackage.addTemplateFile(new File(['1'], 'one.docx'));
  services.write(files);
  await prosecutionPackage.addTemplateFile(new File(['2'], 'a\\b.docx'));
  services.write(files);
  expect(Object.keys(await readFiles(files, (path) => path.includes('template-file')))).toEqual([
    'prosecution-package/template-file/a_b.docx',
  ]);
});
