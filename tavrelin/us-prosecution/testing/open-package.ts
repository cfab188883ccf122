/** A response package over a real document: one of the office actions of `office-action/fixtures`, and claims. */
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import { issueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { ResponseTemplateFile } from '../../document-services/prosecution/prosecution-package-service.ts';
import { decorateOfficeActionHtml } from '../../prosecution/office-action/decorate-office-action.ts';
import type { Package } from '../package/package.ts';

const letters = import.meta.glob<string>('../../prosecution/office-action/fixtures/*.html', { query: '?raw', import: 'default' });
const templates = import.meta.glob<string>('../../../bundle-assets/word-templates/*.docx', { query: '?url', import: 'default' });

export type OpenPackage = Pick<Package, 'services' | 'issues' | 'templateFile' | 'isClaimsOnly'>;

export const loadTemplate = async (name: string): Promise<Uint8Array<ArrayBuffer>> => {
  const url = await templates[`../../../bundle-assets/word-templates/${name}.docx`]!();
  return new Uint8Array(await (await fetch(url)).arrayBuffer());
};

/** What the patent office says of one application. */
export function applySampleOfficeActionData({ caseData, officeAction }: Pick<Package, 'caseData' | 'officeAction'>): void {
  caseData.title = '<p>Fluid coupling with wear indicator</p>';
  caseData.docketNumber = 'MO-1042-US';
  Object.assign(officeAction, {
    artUnit: '3753',
    classification: '137',
    confirmationNum: '4417',
    customerNum: '99001',
    examiner: 'TELLER, JORDAN A',
    filingDate: '08/27/2021',
    firstApplicant: 'Norvale Instruments, Inc.',
    firstInventor: 'Lena Hartwell',
    numApplicants: 1,
    numInventors: 2,
    pubNum: 'US20230068104A1',
  });
}

/** `letter` is the beginning of the fixture's name. */
export async function openPackage(
  letter: string,
  texts: readonly string[],
  template: Uint8Array,
  { isClaimsOnly = false }: { readonly isClaimsOnly?: boolean } = {},
): Promise<OpenPackage> {
  const { services } = await openClaims(texts, 'original');
  const html = await letters[Object.keys(letters).find((path) => path.includes(`/${letter}`))!]!();
  const { prosecutionPackage, officeAction, caseData } = services;
  prosecutionPackage.officeActionHtml = issueStatementsToMarkers((await decorateOfficeActionHtml(html)).elementAt()!);
  prosecutionPackage.attorneyData = [{ name: 'Ada N. Marsh', regNum: '98,417', phone: '(555) 010-0100', email: 'ada@demo.example' }];
  prosecutionPackage.templateFile = new ResponseTemplateFile('template.docx', template);
  applySampleOfficeActionData({ caseData, officeAction });
  Object.assign(officeAction, { applicationNumber: '17/412,386', notificationDate: '03/14/2024', finality: 'non-final', sspMonths: 3 });
  return { services, issues: prosecutionPackage.issues, templateFile: prosecutionPackage.templateFile, isClaimsOnly };
}
