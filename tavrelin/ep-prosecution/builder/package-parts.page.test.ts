import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { showImportedClaimNumbers } from '../../document-services/prosecution/claim-groups.ts';
import { epIssueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { makePackage, p, r } from '../../docx-library/testing/make-docx.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { letterToHtml } from '../register/letter-html.ts';
import { addEpResponseSections } from '../writer/response-sections.ts';
import { CitedArtManager } from './cited-art-manager.ts';
import { importClaimsFromHtmlForEPAmending, loadClaimsFromDocx, syncClaimsTrackChanges } from './claims-import.ts';
import { EPSteps } from './ep-steps.ts';

setupPage();

test('claims of a Word file become text with numbers; a file without claims takes nothing away', async () => {
  const { services } = await openDocument();
  const { owner } = getContext() as unknown as { readonly owner: Owner };
  const messages = owner.lookup('service:system-message') as SystemMessageService;
  const load = async (...paragraphs: string[]) => {
    const file = await makePackage(paragraphs.map((text) => p(r(text))).join(''));
    await loadClaimsFromDocx(owner, new File([file], 'claims.docx'), services);
    const { type, body: message } = messages.activeMessage ?? {};
    return type && `${type}: ${String(message)}`;
  };
  expect(await load('Claims', '1. A valve (10).', '', '2. The valve of claim 1, wherein it is round.')).toBeUndefined();
  const { claimsHtml } = services.epProsecution;
  expect(new DOMParser().parseFromString(claimsHtml!, 'text/html').body.textContent).toBe(
    '1. A valve (10).2. The valve of claim 1, wherein it is round.',
  );
  expect(await load('A letter.')).toMatch(/^error: We were unable to extract claims/);
  expect(services.epProsecution.claimsHtml).toBe(claimsHtml);
  vi.spyOn(console, 'error').mockReturnValue();
  await loadClaimsFromDocx(owner, new File(['no zip'], 'b.docx'), services);
  expect(messages.activeMessage).toMatchObject({ type: 'error', body: 'Sorry, we could not parse b.docx. Please contact Kelvo support.' });
});

test('claims that the register does not give are told of, and what is written meanwhile stays', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { services } = await openDocument();
  const { owner } = getContext() as unknown as { readonly owner: Owner };
  const messages = owner.lookup('service:system-message') as SystemMessageService;
  const steps = new EPSteps(owner, { services } as never, { applicationNumber: 'EP24999101', date: '2025-10-14' });
  const load = async () => {
    await steps.registerClaimsTask.perform();
    return messages.activeMessage?.body;
  };
  const findEvent = vi.spyOn(steps.fetcher, 'getProsecutionEvent').mockResolvedValueOnce({} as never);
  expect(await load()).toMatch(/^The register has no claims/);
  findEvent.mockRejectedValueOnce(new Error('down'));
  expect(await load()).toMatch(/^The register did not give out/);
  findEvent.mockResolvedValue({ mostRecentClaims: {} } as never);
  vi.spyOn(steps.fetcher.epRegisterManager, 'getClaimsHtml').mockImplementation(async () => {
    steps.claims.claimsHtml = '<p>1. A pump.</p>';
    return '<p>1. A valve.</p>';
  });
  await load();
  expect(steps.claims.claimsHtml).toBe('<p>1. A pump.</p>');
});

test('changes of imported claims are tracked, whatever their number, and new claims are not', async () => {
  const { services } = await openDocument();
  const { claims, epProsecution } = services;
  await importClaimsFromHtmlForEPAmending('<p>1. A valve.</p><p>2. The valve of claim 1.</p><p>3-4. (canceled)</p>', services);
  expect(epProsecution.importedClaimList!.map(({ html }) => html)).toEqual(claims.claims.map(({ html }) => html));
  await claims.addClaim({ html: '<p>A pump.</p>', index: 0 });
  syncClaimsTrackChanges(services);
  const editors = await Promise.all(claims.claims.slice(0, 3).map(({ body }) => body.wake()));
  expect(editors.map(({ commands }) => commands.get('trackChanges')!.value)).toEqual([false, true, true]);
});

test('in amended claims a reference with another number is a change, whether the claim was clicked or not', async () => {
  const { services } = await openDocument({}, { editorConfig: { claimAmending: { markup: true, numberMarkup: true } } });
  const { claims, epProsecution } = services;
  await importClaimsFromHtmlForEPAmending('<p>1. A valve.</p><p>2. The valve of claim 1.</p><p>3. The valve of claim 1.</p>', services);
  syncClaimsTrackChanges(services);
  await claims.claims[1]!.body.wake();
  const showNumbers = () => showImportedClaimNumbers(claims.claims, epProsecution);
  for (let round = 0; round < 2; round++) {
    const pump = await claims.addClaim({ html: '<p>A pump.</p>', index: 0 });
    showNumbers();
    if (!round) claims.deleteClaims([pump]);
    showNumbers();
  }
  const changes = () => claims.claims.map(({ html }) => html.match(/<suggestion-start/g)?.length ?? 0);
  await expect.poll(changes).toEqual([0, 0, 2, 2]);
});

test('the response has a section for each objection, in one line, and is made anew each time', async () => {
  const { services } = await openDocument();
  const sentences = ['The subject-\nmatter of claim 1 is not\nnew (Article 54 EPC).', 'The drawing is odd.'];
  const issuesRaised = sentences.map((issueStatementSentence) => ({ issueStatementSentence, detailedDiscussion: '' }));
  const letter = letterToHtml(sentences.join('\n\n'), { priorArtCitations: [], issuesRaised }, []);
  services.epProsecution.prosecutionEvent = { applicationNumber: 'EP24999101', date: '2025-10-14' };
  services.epProsecution.officeActionHtml = epIssueStatementsToMarkers(new DOMParser().parseFromString(letter, 'text/html').body);
  for (let round = 0; round < 2; round++) await addEpResponseSections(services);
  const texts = services.spec.dynamicSections.map((section) => [
    section.title,
    section.proxyType ? '' : htmlToPlainText(section.html).trim(),
  ]);
  expect(texts).toEqual([
    [
      'Preamble',
      expect.stringMatching(/^European Patent Office.*No\. 24 999 101\.9\sIn response to the communication dated 14\.10\.2025,/),
    ],
    ['Summary of Amendments', 'Amendments'],
    ['Article 54 EPC - Lack of Novelty', 'Article 54 EPC - Lack of Novelty“The subject-matter of claim 1 is not new (Article 54 EPC).”'],
    ['Other', '“The drawing is odd.”'],
    ['Final Remarks', 'Final Remarks'],
    ['Attorney Signature', expect.stringContaining('Attorney Signature')],
    ['Claims', 'Claims'],
    ['Claims', ''],
  ]);
  const header = () => htmlToPlainText(services.spec.headerSection.html).trim();
  expect(header()).toBe('');
  services.epProsecution.initBibliographicData({ docketNumber: 'MO-7-EP' });
  await addEpResponseSections(services);
  await expect.poll(header).toBe('Docket No.\u00a0MO-7-EP');
});

test('cited documents keep their numbers, and gaps are shown but not stored', () => {
  const open = (...ids: string[]) => {
    const epProsecution = { citedArt: ids.map((id, index) => ({ id, fullReference: `${index}` })) };
    return { epProsecution, manager: new CitedArtManager({ epProsecution }) };
  };
  const show = ({ citations }: CitedArtManager) =>
    citations.map((citation) => citation.id + ('fullReference' in citation ? `=${citation.fullReference}` : '')).join(' ');
  const cases = [
    [['D3', 'D1'], 'D1=1 D2 D3=0'],
    [['D1', 'D1', 'x', 'D4'], 'D1=0 D2=1 D3=2 D4=3'],
    [['D99999999999'], 'D1=0'],
    [[], ''],
  ] as const;
  for (const [ids, shown] of cases) expect(show(open(...ids).manager)).toBe(shown);

  const { epProsecution, manager } = open('D3', 'D1');
  manager.replaceCitation(1, { fullReference: 'new' });
  manager.replaceCitation(9, { fullReference: 'lost' });
  manager.removeLastCitation();
  manager.addCitation({ fullReference: 'last' });
  expect(epProsecution.citedArt.map(({ id, fullReference }) => `${id}=${fullReference}`)).toEqual(['D1=1', 'D2=new', 'D3=last']);
});
