import { expect, test } from 'vitest';
import { applications, letters, officeActionOf, paragraphsOf } from '../../demo-server/applications.ts';
import { scannedOfficeAction } from '../../demo-server/office-action.ts';
import type { AnnotationRequest } from '../../lib/service-interfaces/citations.ts';
import { expandNumberRanges } from '../../tavrelin/claim-language/number-ranges.ts';
import { usIssueCategories } from '../../tavrelin/editor/issue-categories.ts';
import expected from '../../tavrelin/prosecution/office-action/fixtures/expected.json' with { type: 'json' };
import { startProgram } from './program.ts';
import { goToClaims, pressNext } from './response-steps.ts';

/** When the answers are due, by the numbers of the letters. The scan has the cover of another one. */
const dueDates: Readonly<Record<string, string>> = {
  ...{ '01': 'Jun 14, 2024', '02': 'Jan 2, 2025', '03': 'Aug 31, 2023', '04': 'Mar 22, 2024', '07': 'Oct 3, 2025', 11: 'Feb 27, 2025' },
  ...{ 12: 'Jul 22, 2010', 13: 'Oct 5, 2022', 14: 'Jun 14, 2024', 15: 'Dec 17, 2024', 16: 'Apr 13, 2026', 17: 'Aug 26, 2024' },
  ...{ 18: 'May 9, 2024', 19: 'Jun 30, 2025', 20: 'Jan 16, 2024' },
};
const labelOf = (found: string) => usIssueCategories.find(({ category }) => category === found)?.label ?? '§112';
const numbersIn = (text = '') => expandNumberRanges(text.replaceAll('–', '-')).join(' ');
/** "us20190123456", for the number of a publication and for the id of a cited document. */
const bare = (number: string) => number.toLowerCase().replace(/-.*|(?<=\d)[a-z]\d?$/, '');

interface PinCite {
  readonly citation: string;
  readonly paragraphs?: string;
  readonly lines?: string;
}

test('office actions of every kind are read, checked and answered in the window', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  for (const [name, { issues, pinCites }] of Object.entries(expected)) {
    const isScan = name === '14-scanned';
    const { application, code, date } = letters[name]!;
    const listed = { documentCode: code, documentCodeDescriptionText: '', officialDate: date.replace(/^(.+)\/(.+)\/(.+)$/, '$3-$1-$2') };
    program.server.answer('GET /patent-office/applications/:number/documents', [listed]);
    program.server.answer('GET /recognition/office-action/result', scannedOfficeAction(paragraphsOf(name)));
    await landing.getByRole('button', { name: 'US office action' }).click();
    const page = await program.page('/application/prosecution');
    await page.locator('input[type=file]').setInputFiles({
      name: isScan ? 'scan.pdf' : 'letter.docx',
      mimeType: isScan ? 'application/pdf' : 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
      buffer: Buffer.from(isScan ? '%PDF' : officeActionOf(name)),
    });
    await goToClaims(page);
    await page.getByRole('heading', { name: 'Claims', exact: true }).waitFor();
    await pressNext(page);

    await page.getByRole('textbox', { name: 'Office action' }).waitFor();
    const rows = await page.getByRole('navigation', { name: 'Office action' }).getByRole('button').allInnerTexts();
    const shown = rows.slice(2).map((row) => /^(.*?)\s*(?:Claims\s*)?(\d[\d–, and]*)?$/s.exec(row)!);
    expect([name, ...shown.map(([, category, claims]) => `${category}: ${numbersIn(claims)}`)]).toEqual([
      name,
      ...issues.map((issue) => `${labelOf(issue.category)}: ${numbersIn('claims' in issue ? issue.claims : '')}`),
    ]);
    const dueDate = dueDates[name.slice(0, 2)];
    if (dueDate) await page.getByText(`Due ${dueDate}`).waitFor();

    program.server.requests.length = 0;
    await pressNext(page, 'Generate Response');
    await page.getByText('Preview: Response Shell').waitFor();
    const isKnown = applications.some(({ number }) => number === application.replace(/\D/g, ''));
    const missing = isKnown ? [] : ['No filed specification found for the office action.'];
    expect([name, ...(await page.locator('nav li.is-fault').allInnerTexts())]).toEqual([name, ...missing]);
    const marked = program.server.requests
      .filter(({ route }) => route.endsWith('/annotate'))
      .map(({ body }) => JSON.parse(new TextDecoder().decode(body)) as AnnotationRequest);
    const cites = (pinCites as readonly PinCite[]).filter(({ citation }) => /\d{6}/.test(citation));
    const documents = new Set(marked.map(({ publicationNumber }) => bare(publicationNumber)));
    expect([name, cites.filter(({ citation }) => !documents.has(bare(citation)))]).toEqual([name, []]);
    for (const { publicationNumber, paragraphAnnotations, lineAnnotations } of marked) {
      const own = cites.filter(({ citation }) => bare(citation) === bare(publicationNumber));
      const paragraphs = expandNumberRanges(own.flatMap(({ paragraphs: numbers = [] }) => numbers).join('; '));
      expect([name, publicationNumber, ...paragraphAnnotations.map(({ pin }) => pin)]).toEqual([name, publicationNumber, ...paragraphs]);
      expect([name, publicationNumber, lineAnnotations.length > 0]).toEqual([name, publicationNumber, own.some(({ lines }) => lines)]);
    }
    await program.menu(page, 'File', 'Close');
    await program.answer('Discard Changes');
  }
}, 600_000);
