/** The office actions of an application, as the dossier service and the patent office's open data portal list them. */
import dayjs from 'dayjs';
import type { DossierRecord, DownloadOption, PortalDocument } from '../../../lib/service-interfaces/office-actions.ts';
import { ANSWER_MS } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import { readUsDate } from '../../prosecution/office-action/response-dates.ts';
import type { OutsideServices } from './outside-services.ts';

/** Newest first. */
export type FoundOfficeAction =
  | (DossierRecord & { readonly docSource: 'globaldossier'; readonly officeActionDate: Date })
  | {
      readonly docSource: 'odp';
      readonly officeActionDate: Date;
      readonly qvClaimsDocUrl: string;
      readonly documentItem: PortalDocument;
    };

/** The last one must be answered within two months, like the others. */
const officeActionCodes: readonly string[] = ['CTFR', 'CTNF', 'CTRS', 'CTEQ'];

/** The download of a document in that content type. */
export function downloadOf({ kelvoDownloadOptions: options }: PortalDocument, kind: 'docx' | 'pdf'): DownloadOption | undefined {
  const type = { docx: 'wordprocessingml.document', pdf: 'pdf' }[kind];
  return options?.find((option) => option['content-type'].toLowerCase().includes(type));
}

/** Where the documents of a listed office action lie, Word files before PDFs. */
export function addressesOf(
  found: FoundOfficeAction,
  dossier = '',
): { readonly docx?: string | undefined; readonly pdf?: string | undefined } {
  if (found.docSource === 'odp') {
    const { documentItem } = found;
    return { docx: downloadOf(documentItem, 'docx')?.downloadUrl, pdf: downloadOf(documentItem, 'pdf')?.downloadUrl };
  }
  const { qvDownloads = {}, qvDocUrl } = found;
  return {
    docx: qvDownloads.docx && dossier + qvDownloads.docx,
    pdf: qvDocUrl || (qvDownloads.pdf && dossier + qvDownloads.pdf),
  };
}

export interface OfficeActionList {
  /** Those of the newest day; the portal's come first. */
  readonly newest: readonly FoundOfficeAction[];
  /** How many the source of the first one lists. */
  readonly count: number;
  /** For the usage event. */
  readonly dossierCount: number | undefined;
}

export async function listOfficeActions(services: OutsideServices, flatNumber: string): Promise<OfficeActionList> {
  const { dossierService = '', openDataPortalService: portalService } = services.urls;
  const [dossier, portal] = await Promise.all([
    dossierService ? readList<DossierRecord>(services, `${dossierService}/doclist/US/${flatNumber}/rejections`) : undefined,
    portalService ? readList<PortalDocument>(services, `${portalService}/${flatNumber}/documents`) : undefined,
  ]);
  const all = [...ofDossier(dossier ?? [], dossierService), ...ofPortal(portal ?? [])];
  all.sort((one, other) => other.officeActionDate.getTime() - one.officeActionDate.getTime());
  const newest = all.filter(({ officeActionDate }) => officeActionDate.getTime() === all[0]!.officeActionDate.getTime());
  newest.sort((one, other) => other.docSource.localeCompare(one.docSource)); // "odp" before "globaldossier"
  const count = all.filter(({ docSource }) => docSource === newest[0]?.docSource).length;
  return { newest, count, dossierCount: dossier?.length };
}

/** Nothing when the service gives no list. */
async function readList<Item>({ fetch }: OutsideServices, address: string): Promise<readonly Item[] | undefined> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(ANSWER_MS) }).catch(() => null);
  if (!answer?.ok) return undefined;
  try {
    const list: unknown = await answer.json();
    return Array.isArray(list) ? (list as Item[]) : undefined;
  } catch (error) {
    captureException(error, { address });
    return undefined;
  }
}

function ofDossier(records: readonly DossierRecord[], service: string): FoundOfficeAction[] {
  const sorted = records.toSorted((one, other) => Number(other.legalDate) - Number(one.legalDate));
  return sorted.flatMap((record) => {
    const officeActionDate = readUsDate(record.legalDateStr)?.toDate();
    const absolute = (path: string | undefined) => path && service + path;
    const addresses = { qvDocUrl: absolute(record.qvDocUrl) ?? '', qvClaimsDocUrl: absolute(record.qvClaimsDocUrl) ?? '' };
    return officeActionDate ? [{ ...record, ...addresses, docSource: 'globaldossier' as const, officeActionDate }] : [];
  });
}

/** The list is newest first: behind an office action stand the claims that it was about. */
function ofPortal(documents: readonly PortalDocument[]): FoundOfficeAction[] {
  let qvClaimsDocUrl = '';
  const found = documents.toReversed().flatMap((documentItem): readonly FoundOfficeAction[] => {
    const { documentCode, officialDate } = documentItem;
    if (documentCode === 'CLM')
      qvClaimsDocUrl = (downloadOf(documentItem, 'docx') ?? downloadOf(documentItem, 'pdf'))?.downloadUrl ?? qvClaimsDocUrl;
    const officeActionDate = dayjs(officialDate || null); // papers without a date must not cost the others
    if (!officeActionCodes.includes(documentCode) || !officeActionDate.isValid()) return [];
    return [{ docSource: 'odp', officeActionDate: officeActionDate.toDate(), qvClaimsDocUrl, documentItem }];
  });
  return found.reverse();
}
