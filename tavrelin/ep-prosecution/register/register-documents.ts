/** Documents of the European register: their kinds, and the names under which we keep them. */
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';

/** In the register's words. */
export const registerDocumentTypes = {
  searchOpinion: 'European search opinion',
  annex: 'Annex to the communication',
  pctReport: 'Copy of the international preliminary report on patentability',
  examiningDivision: 'Communication from the Examining Division',
  searchReportTransmittal: 'Communication regarding the transmission of the European search report',
  claims: 'Claims',
  amendedClaims: 'Amended claims filed after receipt of (European) search report',
  publishedApplication: 'Published international application - A1',
  description: 'Description',
  /** An upload before it was read. */
  unknown: 'unknown',
} as const;

export const officeActionDocumentTypes: readonly string[] = [
  registerDocumentTypes.searchOpinion,
  registerDocumentTypes.annex,
  registerDocumentTypes.pctReport,
];

export const isOfType = (document: Pick<EPRegisterDocument, 'docType'>, ...types: string[]): boolean => types.includes(document.docType);

export const isClaimsDocument = (document: Pick<EPRegisterDocument, 'docType'>): boolean =>
  isOfType(document, registerDocumentTypes.claims, registerDocumentTypes.amendedClaims, registerDocumentTypes.publishedApplication);

/** As given: a PCT number has slashes. */
export function applicationNumberOf({ pdfUrl, docType }: Pick<EPRegisterDocument, 'pdfUrl' | 'docType'>): string {
  const number = URL.parse(pdfUrl)?.searchParams.get('appnumber');
  if (!number) throw new Error(`No application number found in URL for "${pdfUrl}" for ${docType}`);
  return number;
}

/** For messages: the query of an address may hold a key. */
export const withoutQuery = (address: string): string => address.split('?', 1)[0]!;

/** "2023-05-17-Amended-claims-filed-after-receipt-of-European-search-report" */
export const documentStem = ({ date, docType }: Pick<EPRegisterDocument, 'date' | 'docType'>): string =>
  [date, ...docType.split(/\W+/)].join('-');

export function documentPath(
  document: EPRegisterDocument,
  { subDir, suffix = '' }: { readonly subDir?: string; readonly suffix?: string } = {},
): string {
  const number = applicationNumberOf(document);
  const stem = documentStem(document) + new URL(document.pdfUrl).hash.replace('#', '-');
  return [number, subDir, stem].filter(Boolean).join('/') + suffix;
}

/** Documents of one day and type would share their files: the second one's address ends with "#2", which servers never see. */
export function numberTwins(documents: readonly EPRegisterDocument[]): EPRegisterDocument[] {
  const places = placesAmongEqual(documents.map(documentStem));
  return documents.map((document, index) =>
    places[index] === 1 ? document : { ...document, pdfUrl: `${document.pdfUrl}#${places[index]}` },
  );
}

/** "a", "b", "a" are 1, 1, 2. */
export function placesAmongEqual(names: readonly string[]): number[] {
  const counts = new Map<string, number>();
  return names.map((name) => {
    const place = (counts.get(name) ?? 0) + 1;
    counts.set(name, place);
    return place;
  });
}

/** Address of an uploaded document; nothing can be fetched from it. */
export function createCachePdfUrl(document: Pick<EPRegisterDocument, 'date' | 'docType'> & { readonly applicationNumber: string }): string {
  const [date, docType, number] = [document.date, document.docType, document.applicationNumber.trim()].map(encodeURIComponent);
  return `cache://ep-register/${date}/${docType}.pdf?appnumber=${number}`;
}
