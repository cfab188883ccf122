/** Examines a response template as its author would: what is misspelled or missing, and what the response will say. */
import { isKnownIssueCategory } from '../../document-services/prosecution/issue-category.ts';
import { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { Docx } from '../../docx-library/docx.ts';
import { findAllBookmarks } from '../../docx-library/templates/word-bookmarks.ts';
import { findAllFields } from '../../docx-library/templates/word-fields.ts';
import { usIssueCategories } from '../../editor/issue-categories.ts';
import { generateResponseSections } from '../response/response-sections.ts';
import { sortBookmarks } from '../response/template-bookmarks.ts';
import type { BasicFields } from '../response/template-data.ts';

export interface TemplateCheck {
  /** Each names the place and what is wrong there. */
  readonly faults: readonly string[];
  readonly basicFields: readonly { readonly instruction: string; readonly value: string }[];
  readonly bookmarks: readonly string[];
  readonly styles: readonly string[];
  readonly sections: readonly { readonly title: string; readonly html: string }[];
}

const DATE_FORMAT = 'MMMM D, YYYY';
const claimFields = ['claim.number', 'claim.status', 'claim.preamble', 'claim.indent1', 'claim.indent2'];
const neededStyles = ['Normal', 'Heading1', 'Heading2', 'Heading3', 'ClaimLvl0', 'ClaimLvl1', 'ClaimLvl2'].map((name) => `Kelvo${name}`);

/** What the fields say in the test. */
export const sampleFields: BasicFields = {
  ...{ appNum: '17/123,456', title: 'Sample Title', docketNum: 'SAMPLE-001', confirmationNum: '1234', customerNum: '12345' },
  ...{ firstApplicant: 'Sample Applicant, Inc.', firstInventor: 'Sam Sample', numInventors: 2, numApplicants: 1 },
  ...{ artUnit: '1234', examiner: 'SAMPLE, PAT', examinerLastName: 'SAMPLE', finality: 'non-final', sspMonths: 3 },
  ...{ filingDate: '01/02/2024', notificationDate: '02/03/2025', sspDate: '05/05/2025', dropDeadDate: '08/04/2025' },
  ...{
    statusSummary: 'Claims 1–20 are pending.',
    pendingClaims: '1–20',
    numPendingClaims: 20,
    rejectedClaims: '1–10',
    numRejectedClaims: 10,
  },
  ...{ attyName: 'Alex Attorney', attyRegNum: '12,345', attyPhone: '(555) 010-0100', attyEmail: 'alex@example.com' },
};

const sampleIssues = (): USIssue[] =>
  USIssue.getIssuesFromHtml(
    usIssueCategories
      .map(({ category, label }, index) => {
        const name = `${index}:${category}`;
        return `<p><issue-start name="${name}"></issue-start>This is a ${label} issue<issue-end name="${name}"></issue-end></p>`;
      })
      .join(''),
  );

/** Fails on what is no Word file. */
export async function checkTemplate(template: Uint8Array, values: BasicFields): Promise<TemplateCheck> {
  const docx = await Docx.fromZipBuffer(template);
  const part = docx.documents.document;
  const bookmarks = findAllBookmarks(part);
  const names = bookmarks.map((bookmark) => bookmark.getName());
  const { issueSections, issueTypes, unknown } = sortBookmarks(bookmarks);
  const faults: string[] = [];

  const basicFields: { instruction: string; value: string }[] = [];
  const claimFieldsThere = new Set<string>();
  for (const field of findAllFields(part, part)) {
    const instruction = field.getInstruction();
    const text = field.getInstructionText().trim();
    const date = 'format' in instruction ? instruction.format.date : undefined;
    if (date !== undefined && date !== DATE_FORMAT) faults.push(`Unusual date format: ${text}`);
    const name = instruction.type === 'variable' ? instruction.fieldName : '';
    if (name.startsWith('claim.')) claimFieldsThere.add(name);
    else if (text.includes('PAGEREF')) {
      const [, target] = /PAGEREF\s+"?([^\s"\\]+)/.exec(text) ?? [];
      if (!target) faults.push(`Page reference that cannot be read: ${text}`);
      else if (!names.includes(target)) faults.push(`Page reference to a bookmark that is not there: ${text}`);
    } else if (text && !name.startsWith('issue.')) basicFields.push({ instruction: text, value: instruction.evaluate(values) });
  }
  for (const name of claimFields) if (!claimFieldsThere.has(name)) faults.push(`Missing claim field: ${name}`);

  for (const { name, section, type } of issueTypes) {
    if (!issueSections.some((bookmark) => bookmark.section === section)) faults.push(`Issue bookmark without its section: ${name}`);
    else if (type !== 'unknown' && !isKnownIssueCategory(type)) faults.push(`Issue bookmark of an unknown kind: ${name}`);
  }
  for (const group of new Set(issueSections.map((bookmark) => bookmark.group)))
    if (!issueTypes.some((bookmark) => bookmark.group === group && bookmark.type === 'unknown'))
      faults.push(`No passage for other issues in the group: ${group}`);
  for (const bookmark of unknown) if (bookmark.getName() !== 'end') faults.push(`Unknown bookmark: ${bookmark.getName()}`);

  const styles = Array.from(docx.wStyles.querySelectorAll('*|style'), (style) => style.getAttribute('w:styleId') ?? '')
    .filter((id) => id.startsWith('Kelvo'))
    .sort();
  for (const id of neededStyles) if (!styles.includes(id)) faults.push(`Missing style: ${id}`);

  const sections = await generateResponseSections(template, values, sampleIssues()).catch((error: Error) => {
    faults.push(`The sections cannot be made: ${error.message}`);
    return [];
  });
  return {
    faults,
    basicFields: basicFields.toSorted((one, other) => (one.instruction < other.instruction ? 1 : -1)),
    bookmarks: names.filter((name) => name !== 'end'),
    styles,
    sections: sections.map((section) =>
      'proxyType' in section
        ? { title: section.title, html: `<p>(${section.proxyType})</p>` }
        : { title: section.title, html: section.html },
    ),
  };
}
