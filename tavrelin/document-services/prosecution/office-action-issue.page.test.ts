import { expect, test } from 'vitest';
import { issueCategoryLabel } from './issue-category.ts';
import { epIssueStatementsToMarkers, issueMarkersToStatements, issueStatementsToMarkers } from './issue-markers.ts';
import { EPIssue, USIssue } from './office-action-issue.ts';

const issue = (name: string, html: string) =>
  `<p><issue-start name="${name}"></issue-start>${html}<issue-end name="${name}"></issue-end></p>`;
const art = (name: string) => `<span class="js-cited-art"><b class="js-cited-art-short">${name},</b> US 1</span>`;

test('an issue tells its category, claims and cited documents', () => {
  const html =
    issue('001', `Claims 1-3 are rejected under 35 USC 103 over ${art('Smith')} in view of ${art('Jones')} and ${art('Lee')}.`) +
    issue('002:102', 'Claim 4 is rejected under 35 U.S.C. 112(b).') +
    issue('003:poem', 'Claim 5 is rejected under 35 U.S.C. 112.') +
    '<issue-start name="004"></issue-start>x';
  const [first, second, third, ...others] = USIssue.getIssuesFromHtml(html);
  expect(others).toEqual([]);
  expect([first!.category, first!.isArtRejection, first!.claimsAttr, first!.formatClaims('is', 'are')]).toEqual([
    '103',
    true,
    '1-3',
    'claims 1–3 are',
  ]);
  expect(first!.formatShortCitations()).toBe('Smith in view of Jones and Lee');
  expect(first!.formatCitations()).toBe('Smith, US 1 in view of Jones, US 1 and Lee, US 1');
  expect([second!.category, second!.formatClaims('is', 'are')]).toEqual(['102', 'claim 4 is']);
  expect([third!.category, third!.displayCategory, issueCategoryLabel('lack-of-clarity')]).toEqual(['112', '§112', 'Lack of Clarity']);
});

test('an issue has the claims that only the sentence beside it names', () => {
  const marked = (name: string, text: string) => `<issue-start name="${name}"></issue-start>${text}<issue-end name="${name}"></issue-end>`;
  const html =
    `<p>Claim 9 is new. Claims 1-3 stand together. ${marked('1', 'They are rejected under 35 U.S.C. 101.')} Claim 7 is allowed.</p>` +
    `<p>${marked('2', 'The rejection under 35 U.S.C. 103 follows.')} It concerns claims 4 and 5.</p><p>${marked('3', 'All are rejected.')}</p>`;
  const found = USIssue.getIssuesFromHtml(html).map(({ claims, category }) => `${category}: ${claims}`);
  expect(found).toEqual(['101: 1–3', '103: 4–5', 'unknown: ']);
});

test('statements of a US office action become markers, and markers statements', () => {
  const text = 'Claims 1, 2 and 5 are rejected under 35 U.S.C. 101.';
  const statement =
    '<p><span class="js-issue-statement-start" data-issue-id="7" data-issue-type="rejection" data-claims="1-2, 5" data-authority="35 U.S.C. § 101" data-subject="claims"></span>' +
    `${text}<span class="js-issue-statement-end" data-issue-id="7"></span></p>`;
  const markers = issueStatementsToMarkers(statement);
  expect(markers).toBe(issue('7', text));
  expect(issueMarkersToStatements(markers, USIssue.getIssueDataFromHtml(markers))).toBe(statement);
  expect(issueMarkersToStatements(markers, {})).toContain('<issue-start name="7">');
});

test('issues of a European office action keep what their spans say', () => {
  const attributes =
    'data-authority-type="Article" data-authority-number="54(5)" data-claims="1–3" data-subject="claims" data-issue-class="medical-use-format-error"';
  const statement = `<p><span class="js-issue-statement-start" data-issue-id="2" ${attributes}></span>Claims 1-3 lack form.<span class="js-issue-statement-end" data-issue-id="2"></span></p>`;
  const markers = epIssueStatementsToMarkers(statement);
  const [found] = EPIssue.getIssuesFromHtml(markers);
  expect([found!.category, found!.claimsArray, found!.metadata.authority]).toEqual([
    'medical-use-format-error',
    [1, 2, 3],
    'Article-54(5)',
  ]);
  const back = issueMarkersToStatements(markers, { 2: found! });
  for (const attribute of attributes.split(' ')) expect(back).toContain(attribute);
  expect(EPIssue.getIssuesFromHtml(epIssueStatementsToMarkers(statement.replace('"Article"', '"Song"')))).toEqual([]);
});
