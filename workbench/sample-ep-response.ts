/** A European office action and the response to it, in memory. Names and numbers are invented. */
import { claimMarkupSetting } from '../tavrelin/common/author.ts';
import { tagClaimReferences } from '../tavrelin/document-services/claims/tag-claim-references.ts';
import type { EPCitation } from '../tavrelin/document-services/prosecution/citation-record.ts';
import { initializeServicesManager, type ServicesManager } from '../tavrelin/document-services/session/services-manager.ts';
import type { EpIssueClass } from '../tavrelin/editor/ep-issue-data.ts';
import { encodeEpIssueData } from '../tavrelin/editor/marker-names.ts';
import { amended } from './sample-response.ts';

export const prosecutionEvent = { applicationNumber: '21 999 102.3', date: '2025-10-14' };

const art = (id: string, text = id): string => `<span class="citation-short-ref" data-art-id="${id}">${text}</span>`;

function objection(issueId: string, issueClass: EpIssueClass, authorityNumber: string, claims: string, text: string): string {
  const name = encodeEpIssueData(issueId, issueClass, {
    issueId,
    issueClass,
    authorityType: 'Article',
    authorityNumber,
    claims,
    subject: 'claims',
  });
  return `<issue-start name="${name}"></issue-start>${text}<issue-end name="${name}"></issue-end>`;
}

const objections = {
  excluded:
    'Claim 15 is directed to a computer program as such and is therefore excluded from patentability under Article 52(2)(c) and (3) EPC.',
  obvious:
    'The present application does not meet the requirements of Article 52(1) EPC, because the subject-matter of claims 1 and 8 does not involve an inventive step within the meaning of Article 56 EPC.',
  unclear:
    'Claim 4 does not meet the requirements of Article 84 EPC, since it is not clear with respect to what the distance is “optimal”.',
};

export const officeActionHtml = [
  '<p>The examination is being carried out on the following application documents: claims 1-15, received on 03.02.2023.</p>',
  '<p>1 The following documents are referred to in this communication:</p>',
  `<p>${art('D1')} US 2017/990456 A1 (PENNYWEIGHT SYSTEMS INC [US]) 13 July 2017</p>`,
  `<p>${art('D2')} WO 2018/999456 A1 (CORNICE DATA LTD [GB]) 1 November 2018</p>`,
  `<p>2 ${objection('a1', 'excluded-subject-matter', '52', '15', objections.excluded)} The claim does not define that the program, when it is run on a computer, produces a further technical effect.</p>`,
  `<p>3 ${objection('a2', 'lack-of-inventive-step', '56', '1, 8', objections.obvious)}</p>`,
  `<p>3.1 ${art('D1')} is regarded as being the prior art closest to the subject-matter of claim 1. It discloses a server which receives orders from client devices over a network, stores them in a database and sends a confirmation to each client device (paragraphs [0034]-[0041] and [0056]; figure 2).</p>`,
  `<p>3.2 The subject-matter of claim 1 differs from ${art('D1')} in that orders of neighbouring customers are grouped and a discount is calculated for each group.</p>`,
  '<p>3.3 These features relate to a business scheme. They do not contribute to the technical character of the invention and cannot support the presence of an inventive step.</p>',
  `<p>3.4 The objective technical problem is therefore how to implement this scheme on the server of ${art('D1')}. Storing a group identifier with each order is a straightforward solution; see also ${art('D2')}, page 12, lines 4-19.</p>`,
  '<p>3.5 The same reasoning applies, mutatis mutandis, to the corresponding method of claim 8.</p>',
  `<p>4 ${objection('a3', 'lack-of-clarity', '84', '4', objections.unclear)}</p>`,
  '<p>5 At present it is not apparent which part of the application could serve as a basis for a new, allowable claim.</p>',
].join('');

export const citedArt: readonly EPCitation[] = [
  {
    id: 'D1',
    fullReference: 'US 2017/990456 A1',
    docNumber: 'US20170990456A1',
    formattedDocNumber: 'US 2017/0990456 A1',
    pdfLink: 'https://patents.example/pdf/US20170990456A1.pdf',
    firstInventor: 'Pennyweight',
  },
  {
    id: 'D2',
    fullReference: 'WO 2018/999456 A1',
    docNumber: 'WO2018999456A1',
    formattedDocNumber: 'WO 2018/999456 A1',
    pdfLink: '',
    firstInventor: 'Cornice',
  },
];

const importedClaims = [
  'A server (10) comprising a database (12) and a network interface (14), the server being configured to receive orders from client devices and to assign a group identifier to each order.',
  'The server according to claim 1, wherein the group identifier depends on the addresses of the client devices.',
  'The server according to claim 1, further comprising a cache (16).',
  'The server according to claim 2, wherein the addresses have an optimal distance of at most 500 m.',
].map((text, index) => ({ id: `imported-${index + 1}`, html: `<p>${text}</p>` }));
export const claimsHtml = importedClaims.map(({ html }, index) => html.replace('<p>', `<p>${index + 1}. `)).join('');

const [inserted, deleted] = [
  (id: string, text: string) => amended('insertion', id, text),
  (id: string, text: string) => amended('deletion', id, text),
];
/** By their ids. The third one is deleted. */
const amendments: Readonly<Record<string, string>> = {
  'imported-1': `<p>A server (10) comprising a database (12)${inserted('i1', ', a cache (16)')} and a network interface (14), the server being configured to receive orders from client devices${deleted('d1', ' and')}${inserted('i2', ',')} to assign a group identifier to each order${inserted('i3', ' and to store the group identifier in the cache')}.</p>`,
  'imported-4': `<p>The server according to claim 2, wherein the addresses have a${deleted('d2', 'n optimal')} distance of at most 500 m.</p>`,
};
const newClaim =
  '<p>The server according to any one of the preceding claims, wherein the cache is emptied when the network interface is idle.</p>';

const sections: readonly { readonly title: string; readonly content: string; readonly hasPageBreak?: true }[] = [
  {
    title: 'Preamble',
    content:
      '<p>In response to the communication pursuant to Article 94(3) EPC dated 14 October 2025, the applicant files amended claims and the following observations.</p>',
  },
  {
    title: 'Summary of Amendments',
    content:
      '<h2>Amendments</h2><p>Amended claims 1 to 4 replace the claims on file. They have the following basis in the application as originally filed (Rule 137(4) EPC): claim 1 in claim 3 and on page 9, lines 2-8; claim 3 in claim 4; claim 4 on page 11, lines 20-24.</p>',
  },
  {
    title: 'Article 52 EPC - Excluded Subject Matter',
    content: `<p>${objections.excluded}</p><p>Claim 15 has been deleted.</p>`,
  },
  {
    title: 'Article 56 EPC - Lack of Inventive Step',
    content: `<p>${objections.obvious}</p><p>Claim 1 differs from D1 in that the group identifier of each order is kept in a cache of the server. The server therefore reads the database once for each group and not once for each order (page 9, lines 6-8). The objective technical problem is how to reduce the number of database accesses.</p><p>D1 reads the database for each order (paragraph [0038]). D2 stores group identifiers, but in the database itself (page 12, lines 4-9). Neither document suggests a cache. The subject-matter of claim 1 therefore involves an inventive step.</p>`,
  },
  {
    title: 'Article 84 EPC - Lack of Clarity',
    content: `<p>${objections.unclear}</p><p>The word “optimal” has been deleted.</p>`,
  },
  {
    title: 'Final Remarks',
    content:
      '<h2>Final Remarks</h2><p>It is requested that a European patent be granted on the basis of the documents now on file. As a precaution, oral proceedings pursuant to Article 116 EPC are requested in case the examining division intends to refuse the application.</p>',
  },
  { title: 'Claims', content: '<h2>Claims</h2>', hasPageBreak: true },
];

export async function makeSampleEpResponse(): Promise<ServicesManager> {
  const services = await initializeServicesManager({
    currentUser: { uuid: claimMarkupSetting.uuid, fullName: claimMarkupSetting.name },
    editorConfig: { claimAmending: { markup: true, numberMarkup: true } },
  });
  const { claims: claimset, epProsecution, spec, suggestions, tagging } = services;
  Object.assign(epProsecution, { prosecutionEvent, officeActionHtml, citedArt, claimsHtml });
  epProsecution.initBibliographicData({
    title: 'Ordering system',
    filingDate: '06.05.2021',
    firstApplicant: 'Lantern Basket Inc.',
    docketNumber: 'LB-2207-EP',
  });
  await claimset.addClaims(importedClaims.map(({ id, html }) => ({ tagValue: id, html })));
  tagClaimReferences(claimset);
  epProsecution.importedClaimList = claimset.claims.map(({ id, html }) => ({ id, html }));
  claimset.deleteClaim(claimset.claims[2]!);
  for (const [id, html] of Object.entries(amendments)) {
    const claim = claimset.index.get(id)!;
    claim.html = html;
    for (const [, type, guid] of html.matchAll(/suggestion-start name="(\w+):(\w+)/g))
      suggestions.createSuggestion(guid!, { path: claim.contentFilePath }, type as 'insertion' | 'deletion', {
        author: claimMarkupSetting,
      });
  }
  await claimset.addClaim({ html: newClaim });
  tagClaimReferences(claimset);
  for (const { title, content, hasPageBreak } of sections)
    await spec.addSectionFromTemplate({
      title,
      content,
      featureConfigName: 'unnumbered',
      options: hasPageBreak ? { pageBreakBefore: true } : {},
    });
  await spec.addSectionFromTemplate({ proxyType: 'claims', title: 'Claims', options: {} });
  await tagging.tagThings({ tagRenderings: epProsecution.getTaggables().filter(({ name }) => name === 'default') });
  return services;
}
