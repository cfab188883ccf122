import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { findFaults } from '../../docx-library/testing/check-docx.ts';
import { openDocx } from '../../docx-library/testing/make-docx.ts';
import { loadTemplate, openPackage } from '../testing/open-package.ts';
import { collatePkgTemplateData } from './collate-template-data.ts';
import { describeClaims } from './describe-claims.ts';
import { fillTemplateForShell } from './response-shell.ts';
import type { TemplateClaim } from './template-data.ts';

setupPage();

const claims = [
  'A coupling, comprising:|a body; and|a poppet of steel.',
  'The coupling of {1}, wherein the poppet is hollow.',
  'Old.',
  'Older.',
];

async function fill(template: string, letter: string) {
  const responsePackage = await openPackage(letter, claims, await loadTemplate(template));
  const { services, templateFile } = responsePackage;
  for (const claim of services.claims.claims.slice(2)) claim.amendingState.cancel();
  const archive = await fillTemplateForShell(
    await ZipArchive.open(templateFile!.arrayBuffer),
    await collatePkgTemplateData(responsePackage),
  );
  const bytes = await archive.generateAsync();
  expect(await findFaults(bytes)).toEqual([]);
  const { docx } = await openDocx(bytes);
  return {
    docx,
    lines: docx
      .getVisibleParagraphs()
      .map((paragraph) => docx.text(paragraph).trim())
      .filter(Boolean),
    header: docx.wDefaultHeader.textContent,
  };
}

test('the shell has the case, the claims by status, and an answer to each issue', async () => {
  const { docx, lines, header } = await fill('template-1', '01');
  const breaks = docx.wDocument.querySelectorAll('*|br[*|type="page"]');
  expect(breaks).toHaveLength(3); // before claims, drawings and remarks
  const from = (start: string, count: number) =>
    lines.slice(
      lines.findIndex((line) => line.startsWith(start)),
      lines.findIndex((line) => line.startsWith(start)) + count,
    );
  expect(header).toBe('Application No.: 17/412,386Docket No.: MO-1042-US');
  expect(from('In re', 4)).toEqual([
    'In re Application of: Lena Hartwell et al.',
    'Application No.: 17/412,386',
    'Confirmation No.: 4417',
    'Filed: August 27, 2021',
  ]);
  expect(from('1. (', 5)).toEqual([
    '1. (Original) A coupling, comprising:',
    'a body; and',
    'a poppet of steel.',
    '2. (Original) The coupling of claim 1, wherein the poppet is hollow.',
    '3-4. (Canceled)',
  ]);
  expect(lines.filter((line) => /^(?:Rejection|Objection|Claims$|Allowable|AMENDMENTS)/.test(line))).toEqual([
    'AMENDMENTS TO THE CLAIMS',
    'AMENDMENTS TO THE DRAWINGS',
    'Objection to the Drawings',
    'Claims',
    'Rejection under 35 U.S.C. § 102',
    'Rejection under 35 U.S.C. § 103',
    'Allowable Subject Matter',
  ]);
  expect(from('Rejection under 35 U.S.C. § 103', 2)[1]).toContain(
    'Claims 4–6 and 8 were rejected under 35 U.S.C. § 103 as allegedly unpatentable over Alder et al. (US 2019/0123456 A1) in view of Birch',
  );
});

test('lists and tables of a claim come line by line', async () => {
  const { services } = await openPackage('01', ['Old.'], new Uint8Array());
  services.claims.claims[0]!.html =
    '<p>A drink of:</p><ol><li>water;<ol><li>cold;</li></ol></li></ol><p>with</p><ol start="2"><li>salt:</li></ol>' +
    '<figure class="table"><table><tbody><tr><td>Salt</td><td>1%</td></tr></tbody></table></figure>';
  const [{ paragraphs }] = (await describeClaims(services)).claims as [TemplateClaim];
  expect(paragraphs.map(({ html, listLevel }) => `${listLevel} ${html}`)).toEqual([
    '-1 A drink of:',
    '0 (a) water;',
    '1 (i) cold;',
    '0 with',
    '0 (b) salt:',
    '0 Salt\t1%',
  ]);
});

test.each([
  ['template-2', '11'],
  ['template-3', '04'],
  ['rr-template-1', '05'],
  ['rr-template-2', '06'],
  ['client-letter', '02'],
])('%s can be filled for the office action %s', async (template, letter) => {
  const { lines } = await fill(template, letter);
  expect(lines.join('\n')).not.toMatch(/[«»]|________|undefined|null/);
});
