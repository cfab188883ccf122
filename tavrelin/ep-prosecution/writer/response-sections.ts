/** The sections of a new European response. One section per objection stands between those before and those after. */
import { htmlToPlainText, textParagraph } from '../../common/text/html-text.ts';
import type { EPProsecutionService } from '../../document-services/prosecution/ep-prosecution-service.ts';
import { EPIssue } from '../../document-services/prosecution/office-action-issue.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { NewSection } from '../../document-services/spec/spec-service.ts';
import { newStaticPages } from '../../document-services/spec/static-sections.ts';
import { entryPaths } from '../../document-services/storage/entry-paths.ts';
import { ymdDateToDmyDate } from '../register/register-dates.ts';
import { letterOpening, type AnsweredLetter } from './letter-opening.ts';

type EpSection = NewSection & { readonly content: string };

const section = (
  title: string,
  content: string,
  { featureConfigName = 'unnumbered', options = {} }: Partial<Pick<EpSection, 'featureConfigName' | 'options'>> = {},
): EpSection => ({ title, content, featureConfigName, options });

/** Where the attorney writes. */
const EMPTY = '<p>&nbsp;</p>';

const sectionsBeforeIssues = (letter: AnsweredLetter): readonly EpSection[] => [
  section(
    'Preamble',
    letterOpening(letter)
      .map((line) => (line ? textParagraph(line) : EMPTY))
      .join(''),
  ),
  section('Summary of Amendments', `<h2>Amendments</h2>${EMPTY}`),
];

/** The signature gets its field when it is added; the claims themselves follow behind. */
const sectionsAfterIssues: readonly EpSection[] = [
  section('Final Remarks', `<h2>Final Remarks</h2>${EMPTY}`),
  section('Attorney Signature', '<p></p>', { featureConfigName: 'signature' }),
  section('Claims', '<h2>Claims</h2>', { options: { pageBreakBefore: true } }),
];

/** "Article 56 EPC - Lack of Inventive Step"; `authority` has a hyphen for the blank. */
export const issueSectionTitle = ({
  authority,
  displayCategory,
}: {
  readonly authority: string;
  readonly displayCategory: string;
}): string => (authority ? `${authority.replaceAll('-', ' ')} EPC - ${displayCategory}` : 'Other');

/** Lines of the office action end where its pages do. */
const inOneLine = (text: string): string => text.replace(/(?<=\p{L}-)\s*\n\s*(?=\p{L})/gu, '').replace(/\s*\n\s*/g, ' ');

/** As a quotation under its heading: alone it would read as what the applicant says. */
const issueContent = (issue: EPIssue): string =>
  (issue.authority ? `<h3>${issueSectionTitle(issue)}</h3>` : '') + textParagraph(`“${inOneLine(issue.text.trim())}”`) + EMPTY;

function answeredLetter({
  bibliographicData,
  epRegisterDocuments,
  officeActionHtml,
  prosecutionEvent,
}: EPProsecutionService): AnsweredLetter {
  return {
    applicationNumber: prosecutionEvent?.applicationNumber ?? '',
    date: ymdDateToDmyDate(prosecutionEvent?.date ?? ''),
    docType: epRegisterDocuments?.officeAction.docType ?? '',
    text: htmlToPlainText(officeActionHtml ?? ''),
    firstApplicant: bibliographicData?.firstApplicant ?? '',
    reference: bibliographicData?.docketNumber ?? '',
  };
}

const HEADER_WITH_REFERENCE = newStaticPages[entryPaths.spec.header]!;
const EMPTY_HEADER = '<p class="header-paragraph">&nbsp;</p>';

/** Without a reference, "Docket No." would stand bare on every page. A header that somebody wrote stays. */
function setHeader({ caseData, spec: { headerSection } }: Pick<ServicesManager, 'caseData' | 'spec'>, reference: string): void {
  const docketNumber = reference || caseData.docketNumber;
  if ([HEADER_WITH_REFERENCE, EMPTY_HEADER].includes(headerSection.html))
    headerSection.html = docketNumber ? HEADER_WITH_REFERENCE : EMPTY_HEADER;
  caseData.docketNumber = docketNumber; // last: it fills the field of the header
}

/** In place of all sections. */
export async function addEpResponseSections(services: Pick<ServicesManager, 'caseData' | 'spec' | 'epProsecution'>): Promise<void> {
  const { spec, epProsecution } = services;
  const letter = answeredLetter(epProsecution);
  setHeader(services, letter.reference);
  for (const section of [...spec.dynamicSections]) spec.deleteSection(section);
  const issues = EPIssue.getIssuesFromHtml<EPIssue>(epProsecution.officeActionHtml ?? '').map((issue) =>
    section(issueSectionTitle(issue), issueContent(issue)),
  );
  for (const template of [...sectionsBeforeIssues(letter), ...issues, ...sectionsAfterIssues]) {
    const added = await spec.addSectionFromTemplate(template);
    if (template.featureConfigName !== 'signature') continue;
    const { editor, modelRoot } = added.fields[0]!.domContainer;
    const start = editor.model.createPositionAt(modelRoot.getChild(0)!, 0);
    editor.execute('insertDocInfo', 'attorney-signature', { range: editor.model.createRange(start) });
  }
  await spec.addSectionFromTemplate({ proxyType: 'claims', title: 'Claims', options: {} });
}
