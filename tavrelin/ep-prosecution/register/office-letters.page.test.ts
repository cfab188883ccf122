import { expect, test, vi } from 'vitest';
import { formatList } from '../../claim-language/format-list.ts';
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { classifyEpIssueStatement } from '../../document-services/prosecution/ep-statement.ts';
import { epIssueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { EPIssue } from '../../document-services/prosecution/office-action-issue.ts';
import statements from '../fixtures/statements.tsv?raw';
import { fakeRegister, letterPdf, letters } from '../testing/fake-register.ts';
import { citationsOf, issuesOf, type LayoutOptions } from '../testing/office-letter.ts';
import { letterToHtml } from './letter-html.ts';
import { registerDocumentTypes } from './register-documents.ts';
import { EPRegisterManager } from './register-manager.ts';

const lettersAndDigits = (text: string) => text.replace(/[^\p{L}\p{N}]+/gu, '');

/** What the service makes of the numbers of sections differs from letter to letter. */
const layouts: readonly LayoutOptions[] = [{}, { numbers: 'word', annexTitle: false }, { numbers: 'paragraph' }];

test.each([...letters])('letter %s is read with its objections and cited documents, without its form', async (id, letter) => {
  vi.spyOn(console, 'debug').mockReturnValue();
  const docType = letter.number.startsWith('PCT') ? registerDocumentTypes.pctReport : registerDocumentTypes.unknown;
  for (const options of layouts) {
    const manager = new EPRegisterManager(fakeRegister(options));
    const pdfBuffer = letterPdf(id, options);
    const document = await manager.insertDoc({
      pdfBuffer,
      docType,
      applicationNumber: letter.number,
      date: id,
      procedure: '',
      pageCount: 1,
    });
    const { body } = new DOMParser().parseFromString(await manager.getOaHtml(document), 'text/html');

    const text = lettersAndDigits(body.textContent);
    for (const paragraph of letter.text.replace(/[{}]|^=\w+ ?/gm, '').split(/\n{2,}/)) expect(text).toContain(lettersAndDigits(paragraph));
    expect(body.textContent).not.toMatch(/Datum|Blatt|Feuille|EPO Form/);
    const cited = Array.from(body.querySelectorAll('[data-art-id]'), (mark) => mark.getAttribute('data-art-id'));
    expect([...new Set(cited)]).toEqual(citationsOf(letter).map(({ shortReference }) => shortReference));

    const issues = EPIssue.getIssuesFromHtml<EPIssue>(epIssueStatementsToMarkers(body));
    expect(issues.map((issue) => [issue.category, issue.claims, lettersAndDigits(issue.text)])).toEqual(
      issuesOf(letter).map(({ sentence }, index) => {
        const { category, claims } = letter.issues[index]!;
        return [category ?? 'unknown', formatList(expandNumberRanges(claims)), lettersAndDigits(sentence)];
      }),
    );
  }
});

test('objections get the category that an attorney would give them', () => {
  for (const row of statements.trimEnd().split('\n').slice(1)) {
    const [category, statement] = row.split('\t') as [string, string];
    expect([statement, classifyEpIssueStatement(statement.replace('\\n', '\n'))?.classification ?? '']).toEqual([statement, category]);
  }
});

test('text of a letter never becomes markup, and no objection is lost', () => {
  const raise = (issueStatementSentence: string) => ({ issueStatementSentence, detailedDiscussion: '' });
  const html = letterToHtml(
    '2.1\nClaim 1 is <img src=x onerror=alert(1)> a<b and c>d in D1, not D10.\n\n2.\n* Claim 2 is not\nclear. Claim 2 is not clear.\n\n3 mm\n\nOver a',
    {
      priorArtCitations: ['D1', 'D1', '', 'D+('].map((shortReference) => ({ shortReference, fullReference: '' })),
      issuesRaised: ['Claim 2 is not clear.', 'Claim 2 is not clear.', 'Claim 1 is', '', 'Not in the text', 'mm Over'].map(raise),
    },
    [],
  );
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  expect(body.querySelectorAll('img, b')).toHaveLength(0);
  expect(Array.from(body.children, (paragraph) => paragraph.textContent)).toEqual([
    '2.1 Claim 1 is <img src=x onerror=alert(1)> a<b and c>d in D1, not D10.',
    '2.\n* Claim 2 is not\nclear. Claim 2 is not clear.',
    '3 mm',
    'Over a',
  ]);
  expect(Array.from(body.querySelectorAll('.js-cited-art'), (mark) => mark.textContent)).toEqual(['D1']);
  const issues = EPIssue.getIssuesFromHtml<EPIssue>(epIssueStatementsToMarkers(body));
  expect(issues.map(({ id, text }) => [id, text])).toEqual([
    ['003', 'Claim 1 is'],
    ['001', 'Claim 2 is not\nclear.'],
    ['002', 'Claim 2 is not clear.'],
    ['006', 'mmOver'],
  ]);
});
