/** A response to a US office action in memory: its sections and amended claims, the cited documents, and what the panels show. */
import { tracked } from '@glimmer/tracking';
import { claimMarkupSetting } from '../tavrelin/common/author.ts';
import { tagClaimReferences } from '../tavrelin/document-services/claims/tag-claim-references.ts';
import type { CitationRecord } from '../tavrelin/document-services/prosecution/citation-record.ts';
import { initializeServicesManager, type ServicesManager } from '../tavrelin/document-services/session/services-manager.ts';
import type { ClaimStatus } from '../tavrelin/claim-language/claims/claim-status.ts';
import type { BoilerplateInsert } from '../tavrelin/us-prosecution/writer/boilerplate-panel.gts';
import type { ClaimSupport, ShownSupport } from '../tavrelin/us-prosecution/writer/claim-support-panel.gts';
import { officeActionHtml } from './sample-office-action.ts';

export const citations: readonly CitationRecord[] = [
  {
    id: 'alder-us20190123456',
    docId: 'US20190123456A1',
    prettyDocId: 'US 2019/0123456 A1',
    firstInventor: 'Alder',
    pdfLink: 'https://patents.example/pdf/US20190123456A1.pdf',
    assignee: 'Norvale Instruments, Inc.',
    publicationDate: '2019-01-03',
  },
  {
    id: 'birch-us10234567',
    docId: 'US10234567B2',
    prettyDocId: 'US 10,234,567 B2',
    firstInventor: 'Birch',
    pdfLink: 'https://patents.example/pdf/US10234567B2.pdf',
    assignee: 'Halden Systems LLC',
    publicationDate: '2019-06-04',
  },
  {
    id: 'cole-us20150234567',
    docId: 'US20150234567A1',
    prettyDocId: 'US 2015/0234567 A1',
    firstInventor: 'Cole',
    pdfLink: 'https://patents.example/pdf/US20150234567A1.pdf',
    publicationDate: '2015-11-05',
  },
];
export const unknownArt = ['Krell, “Ceramics for valves”'];

export const amended = (kind: 'insertion' | 'deletion', id: string, text: string) => {
  const name = `${kind}:${id}:${claimMarkupSetting.uuid}`;
  return `<suggestion-start name="${name}"></suggestion-start>${text}<suggestion-end name="${name}"></suggestion-end>`;
};

const claims: readonly (readonly [status: ClaimStatus, html: string])[] = [
  [
    'original',
    `<p>A fluid coupling, comprising:</p><p>a valve body that defines a flow path;</p><p>a poppet received in the valve body; and</p><p>a wear indicator that ${amended('deletion', 'd1', 'changes its position when the poppet is worn')}${amended('insertion', 'i1', 'closes an electrical contact before the flow path is closed, so as to indicate that the poppet is worn')}.</p>`,
  ],
  ['original', '<p>The fluid coupling of claim 1, wherein the poppet is hollow.</p>'],
  ['original', '<p>The fluid coupling of claim 1, further comprising a spring that urges the poppet against a seat.</p>'],
  ['original', `<p>The fluid coupling of claim 1, wherein ${amended('deletion', 'd2', 'the ')}the poppet is made of a ceramic.</p>`],
  ['original', '<p>The fluid coupling of claim 4, wherein the ceramic has a Vickers hardness of at least 1500.</p>'],
  ['original', '<p>The fluid coupling of claim 4, wherein the ceramic is silicon nitride.</p>'],
  ['original', '<p>The fluid coupling of claim 3, further comprising a seal on the seat.</p>'],
  [
    'previously_presented',
    '<p>A hydraulic system, comprising:</p><p>a valve body that defines a flow path;</p><p>a poppet received in the valve body; and</p><p>a pump connected to the flow path.</p>',
  ],
  ['withdrawn', '<p>The fluid coupling of claim 1, further comprising a locking ring that surrounds the valve body.</p>'],
  [
    'new',
    '<p>The fluid coupling of claim 1, wherein the electrical contact comprises a conductive ring embedded in a seat of the valve body.</p>',
  ],
  ['new', '<p>The fluid coupling of claim 10, wherein the conductive ring is covered by a seal until the poppet is worn.</p>'],
];

const heading = (text: string) => `<h2>${text}</h2>`;
const sections: readonly { readonly title: string; readonly content: string; readonly pageBreakBefore?: true }[] = [
  {
    title: 'Introduction',
    content:
      '<p>In response to the Office Action dated March 14, 2024, please amend the above-identified application as follows. Amendments to the claims begin on page 2 of this paper. Remarks begin on page 4.</p>',
  },
  {
    title: 'Claims amendments',
    pageBreakBefore: true,
    content: `${heading('AMENDMENTS TO THE CLAIMS')}<p>This listing of claims will replace all prior versions, and listings, of claims in the application:</p>`,
  },
];
const remarks: typeof sections = [
  {
    title: 'Remarks',
    pageBreakBefore: true,
    content: `${heading('REMARKS')}<p>Claims 1–5 and 7–11 are pending. Claims 1 and 4 have been amended, claim 6 has been canceled, and claims 10 and 11 are new. No new matter has been added. Reconsideration is requested.</p>`,
  },
  {
    title: 'Claims - claim 4',
    content:
      '<h3>Claim Objections</h3><p>Claim 4 was objected to because of an informality. The claim has been amended as the Office Action suggests. Withdrawal of the objection is requested.</p>',
  },
  {
    title: '§102 - claims 1–3 and 7',
    content: `<h3>Rejection under 35 U.S.C. § 102</h3><p>Claims 1–3 and 7 were rejected under 35 U.S.C. § 102(a)(1) as allegedly anticipated by Alder (US 2019/0123456 A1). Applicant respectfully traverses.</p>
<p>Claim 1 recites a wear indicator that “closes an electrical contact before the flow path is closed.” Alder does not disclose this feature. The wear indicator 31 of Alder is a pin that can be seen from outside (Alder, ¶ 0031). It has no electrical contact, and it moves only after the flow path is closed.</p>
<p>The dependent claims are patentable at least for the same reasons. Withdrawal of the rejection is requested.</p>`,
  },
  {
    title: '§103 - claims 4–6 and 8',
    content: `<h3>Rejection under 35 U.S.C. § 103</h3><p>Claims 4–6 and 8 were rejected under 35 U.S.C. § 103 as allegedly unpatentable over Alder in view of Birch (US 10,234,567 B2). Applicant respectfully traverses.</p>
<p>Birch teaches a ceramic poppet (Birch, col. 4, lines 10–22), but no contact that such a poppet could close. A person of ordinary skill had no reason to give the pin of Alder an electrical contact.</p>`,
  },
  {
    title: 'Conclusion',
    content: `${heading('CONCLUSION')}<p>All claims are believed to be in condition for allowance. The Examiner is invited to call the undersigned if a conversation would help.</p>`,
  },
];

export async function makeSampleResponse(): Promise<ServicesManager> {
  const services = await initializeServicesManager({
    currentUser: { uuid: claimMarkupSetting.uuid, fullName: claimMarkupSetting.name },
    editorConfig: { claimAmending: { markup: true, status: true, shortDeletion: true, similarClauseSyncing: true } },
  });
  const { spec, officeAction, suggestions, caseData } = services;
  Object.assign(officeAction, {
    applicationNumber: '17/412,386',
    firstInventor: 'Lena Hartwell',
    firstApplicant: 'Norvale Instruments, Inc.',
    examiner: 'TELLER, JORDAN A',
    artUnit: '3753',
    confirmationNum: '4417',
    filingDate: '08/27/2021',
    notificationDate: '03/14/2024',
    finality: 'non-final',
    sspMonths: 3,
    citations,
    unknownArt,
  });
  caseData.docketNumber = 'MO-1042-US';
  caseData.title = '<p>Fluid coupling with wear indicator</p>';
  services.prosecutionPackage.officeActionHtml = officeActionHtml;
  services.claims.statusCapitalization = 'sentence';
  for (const [previousStatus, html] of claims) {
    const claim = await services.claims.addClaim({ html, previousStatus });
    for (const [, type, guid] of html.matchAll(/suggestion-start name="(\w+):(\w+)/g))
      suggestions.createSuggestion(guid!, { path: claim.contentFilePath }, type as 'insertion' | 'deletion', {
        author: claimMarkupSetting,
      });
  }
  services.claims.claims[5]!.amendingState.cancel();
  tagClaimReferences(services.claims);
  const add = async (entries: typeof sections) => {
    for (const { title, content, pageBreakBefore } of entries)
      await spec.addSectionFromTemplate({
        title,
        content,
        featureConfigName: 'unnumbered',
        options: pageBreakBefore ? { pageBreakBefore } : {},
      });
  };
  await add(sections);
  await spec.addSectionFromTemplate({ proxyType: 'claims', title: 'Claims', options: {} });
  await add(remarks);
  await services.tagging.tagThings({ tagRenderings: officeAction.getTaggables().filter(({ name }) => name !== 'nameonly') });
  return services;
}

export const boilerplate: readonly BoilerplateInsert[] = [
  {
    id: 'interview',
    name: 'Interview summary',
    html: '<p>Applicant thanks the Examiner for the courtesy of the telephone interview on [date]. The rejection of claims [numbers] was discussed. No agreement was reached.</p>',
  },
  {
    id: 'reserve',
    name: 'No admission',
    html: '<p>Applicant does not acquiesce in any characterization of the claims or of the cited documents that is not addressed here.</p>',
  },
  {
    id: 'hindsight',
    name: 'Hindsight',
    html: '<p>The reasons given for the combination rest on knowledge gained only from the present application. MPEP § 2142.</p>',
  },
  {
    id: 'fees',
    name: 'Fees 1',
    html: '<p>The Director is authorized to charge any fee required by this paper to Deposit Account No. [number].</p>',
  },
];

const paragraphs = {
  '021': 'The valve body 12 extends from an inlet to an outlet and defines a flow path between them.',
  '023': 'A poppet 20 is received in the valve body and can be moved along its axis.',
  '031': 'Before the poppet reaches the seat, it touches a conductive ring. The contact tells that the poppet has become shorter.',
  '032': 'The conductive ring 33 is embedded in the seat, 0.2 mm below its surface.',
};
const at = (...numbers: readonly (keyof typeof paragraphs)[]) => numbers.map((number) => ({ number, text: paragraphs[number] }));
const found = (phrase: string, isSupported = true) => ({ phrase, isSupported, scrollTo: () => {} });

const support: readonly ShownSupport[] = [
  { ref: 'Claim 1 ¶ 2', paragraphs: at('021'), issues: [found('valve body'), found('flow path')] },
  { ref: 'Claim 1 ¶ 3', paragraphs: at('023'), issues: [found('poppet')] },
  { ref: 'Claim 1 ¶ 4', paragraphs: at('031', '032'), issues: [found('electrical contact'), found('wear indicator', false)] },
  { ref: 'Claim 10 ¶ 1', paragraphs: at('032'), issues: [found('conductive ring')] },
  { ref: 'Claim 11 ¶ 1', paragraphs: at('032'), issues: [found('covered by a seal', false)] },
];

export class SampleSupport implements ClaimSupport {
  @tracked isRunning = true;
  readonly hasFailed = false;
  readonly groups = support;
  loadClaimSupportValidationManager = async () => {
    this.isRunning = true;
    await new Promise((next) => setTimeout(next, 400));
    this.isRunning = false;
  };
}
