import { expect, test } from 'vitest';
import { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { issueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { claimsAttribute, getIssueMetadata, getIssueType } from '../../document-services/prosecution/issue-statement.ts';
import { makeDocx, p, r } from '../../docx-library/testing/make-docx.ts';
import { decorateOfficeActionHtml } from './decorate-office-action.ts';
import expected from './fixtures/expected.json';
import { collectCitedArt } from './mark-cited-art.ts';
import { collectPinCites, decoratePinCites } from './mark-passages.ts';
import { readIssueStartData } from './read-marks.ts';
import { repairOcrText } from './repair-ocr-text.ts';
import { OfficeActionTemplateContext } from './template-context.ts';
import { docxToHtml } from './word-office-action.ts';

const letters = import.meta.glob<string>('./fixtures/*.html', { query: '?raw', import: 'default', eager: true });

const issue = (id: string, text: string) =>
  `<p><span class="js-issue-statement-start" data-issue-id="${id}" data-issue-type="${getIssueType(text)}" data-claims="${claimsAttribute(getIssueMetadata(text).claims!)}"></span>${text}<span class="js-issue-statement-end" data-issue-id="${id}"></span></p>`;

/** What the marks of the HTML say. */
async function read(html: string) {
  const root = (await decorateOfficeActionHtml(html)).elementAt()!;
  const paragraphs = [...root.querySelectorAll('p')];
  const issues = USIssue.getIssuesFromHtml(issueStatementsToMarkers(root.innerHTML));
  const attributesOf = (element: Element, ...names: string[]) =>
    Object.fromEntries(
      names.flatMap((name) => (element.hasAttribute(`data-${name}`) ? [[name, element.getAttribute(`data-${name}`)]] : [])),
    );
  return {
    issues: Array.from(root.querySelectorAll('.js-issue-statement-start'), (start, index) => {
      const issue = issues[index]!;
      const documents = issue.citationsArray.map((citation) => citation.getAttribute('data-art-id'));
      return { ...readIssueStartData(start), category: issue.category, text: issue.text, ...(documents.length && { documents }) };
    }),
    citedArt: collectCitedArt(root).citedArtArray.map((entry) => ({
      ...entry,
      mentions: root.querySelectorAll(
        `.citation-short-ref[data-art-id="${entry.id}"], [data-art-id="${entry.id}"] .citation-short-ref:not([data-art-id])`,
      ).length,
    })),
    pinCites: Array.from(root.querySelectorAll('.js-pin-cite'), (cite) => ({
      paragraph: paragraphs.indexOf(cite.closest('p')!) + 1,
      ...attributesOf(cite, 'citation', 'paragraphs', 'lines', 'claims'),
    })),
  };
}

const load = (name: string): string => letters[`./fixtures/${name}.html`]!;

test.each(Object.entries(expected))('%s', async (name, { issues, citedArt, pinCites }) => {
  const html = name === '14-scanned' ? load(name).replace(/(?<=>)[^<]+/g, repairOcrText) : load(name);
  expect(await read(html)).toEqual({ issues, citedArt, pinCites });
});

test('an office action that is read again gets the same marks', async () => {
  const root = (await decorateOfficeActionHtml(load('01-non-final-mechanical'))).elementAt()!;
  const html = root.innerHTML;
  expect((await decorateOfficeActionHtml(root)).html()).toBe(html);
  expect(decoratePinCites(root, collectCitedArt(root).citedArtArray).html()).toBe(html);
});

test('documents that are known are found by their numbers, and keep their ids', async () => {
  const hint = { id: 'known', docId: 'US10234567B2', firstInventor: 'Birch', prettyDocId: 'US 10,234,567 B2' };
  const statement = '<p>Claim 1 is rejected under 35 U.S.C. 103 over Alder (US 2019/0123456 A1) in view of Brich (US 10 234 567 B2).</p>';
  const { citedArtArray } = collectCitedArt(await decorateOfficeActionHtml(statement, { citationHints: [hint] }), [hint]);
  expect(citedArtArray.map(({ id, longRef }) => `${id}: ${longRef}`)).toEqual([
    'us20190123456-alder: Alder (US 20190123456 A1)',
    'known: Birch (US 10,234,567 B2)',
  ]);
});

test('passages lead into the right one of two documents of one inventor', async () => {
  const html =
    '<p>Claim 1 is rejected under 35 U.S.C. 103 over Kim (US 2018/0001113 A1) in view of Kim (US 2019/0002224 A1).</p>' +
    "<p>Kim '113 teaches a pump (¶ 6). Kim’224 teaches a seal (¶ 7).</p>";
  const found = collectPinCites(await decorateOfficeActionHtml(html));
  expect(Object.entries(found).map(([id, { paragraph }]) => `${id}: ${paragraph!.map(({ pin }) => pin)}`)).toEqual([
    'us20180001113-kim: 6',
    'us20190002224-kim: 7',
  ]);
});

test('passages are collected line by line, over the ends of columns', async () => {
  const html =
    '<p>Claims 1 and 2 are rejected under 35 U.S.C. 102 over Alder (US 7,654,321 B2). See col. 3, line 66 - col. 4, line 2 and col. 4, line 2.</p>';
  const { line } = Object.values(collectPinCites(await decorateOfficeActionHtml(html)))[0]!;
  expect(line!.map(({ pin, claims }) => `${pin}: ${claims}`)).toEqual(['3.66: 1,2', '3.67: 1,2', '4.01: 1,2', '4.02: 1,2']);
});

test('what the office adds to every action is no issue of its own', async () => {
  const html =
    '<p>This application includes claim limitations that do not use the word "means," but are being interpreted under 35 U.S.C. 112(f). ' +
    'Because this/these claim limitation(s) is/are being interpreted under 35 U.S.C. 112(f), they cover the structure described.</p>' +
    '<p>The presumption that the claim limitation is interpreted under 35 U.S.C. 112(f) is rebutted when it recites structure.</p>' +
    '<p>The abstract is objected to because it is too long. Correction is required. See MPEP § 608.01(b).</p>';
  const statements = (await decorateOfficeActionHtml(html, { issueSpans: true })).find('.js-issue-statement').toElements();
  expect(statements.map(({ textContent }) => textContent.slice(0, 16))).toEqual(['This application', 'The abstract is ']);
});

test.each([
  ['with the rejection itself', '<p>Claims 1-5 are rejected under 35 U.S.C. 103 over Alder (US 7,654,321).</p>', ['002']],
  ['with one of another kind', '<p>Claims 1-5 are rejected under 35 U.S.C. 101.</p>', ['001', '002']],
])('a rejection that is said to be maintained, %s', async (_name, rejection, ids) => {
  const html = `<p>Therefore, the rejection of claims 1-3 under 35 U.S.C. 103 is maintained.</p>${rejection}`;
  const starts = (await decorateOfficeActionHtml(html)).find('.js-issue-statement-start').toElements();
  expect(starts.map((start) => start.getAttribute('data-issue-id'))).toEqual(ids);
});

test('what an office action tells of its claims', () => {
  const context = new OfficeActionTemplateContext(issue('1', 'Claims 1-3 and 5 are rejected.') + issue('2', 'Claim 7 is allowed.'));
  const { rejectedClaims, numRejectedClaims, allowedClaims, numObjectedClaims } = context.claimProperties;
  expect([rejectedClaims, numRejectedClaims, allowedClaims, numObjectedClaims]).toEqual(['1–3 and 5', 4, '7', 0]);
});

const bomb = '<img src="x" onerror="window.hacked = true"><svg onload="window.hacked = true"></svg>';

test.each([
  ['handlers', `<p onclick="window.hacked = true">Claim 1 is rejected.${bomb}</p>`, '<p>…Claim 1 is rejected.…</p>'],
  ['unbalanced tags', '</div><p>Claim 1 <b>is rejected.</p></b><p', '<p>…Claim 1 <b>is rejected.</b>…<b></b></p>'],
  ['a start without its end', '<p><span class="js-issue-statement-start" data-issue-id="1"></span>Text</p>', '<p>Text</p>'],
])('an office action with %s', async (_name, html, expected) => {
  const text = (await decorateOfficeActionHtml(html))
    .html()
    .replace(/<span class="js-issue[^>]*><\/span>/g, '…')
    .replace(/<(?:img|svg).*?>(?:<\/svg>)?/g, '');
  collectCitedArt(html + bomb);
  await new Promise((done) => setTimeout(done, 50));
  expect([text, 'hacked' in window]).toEqual([expected, false]);
});

test('a Word office action keeps headings, indents and small print', async () => {
  const styles = '<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="24"/></w:rPr></w:rPrDefault></w:docDefaults>';
  const body =
    p('DETAILED ACTION', '<w:jc w:val="center"/>') +
    p(r('Claim 1 is ') + '<w:r><w:br/></w:r>' + r('rejected.'), '<w:ind w:left="720"/>') +
    p(r('Small', '<w:sz w:val="16"/>'), '<w:ind w:firstLine="720"/>') +
    p('');
  const html = await docxToHtml(makeDocx(body, { styles }));
  expect(html.replace(/<span[^>]*><\/span>/g, '')).toBe(
    '<h1>DETAILED ACTION</h1><p class="ui-left-indent">Claim 1 is rejected.</p><p class="ui-first-line-indent" style="font-size: 67%;">Small</p>',
  );
});
