/** Names of the files that a US response package generates. Paths are those inside the package and in exported zips. */
import { generatedFolders } from '../../document-services/storage/entry-paths.ts';

export const generatedFileKinds = {
  shell: { suffix: '_shell.docx', displayName: 'Response Shell' },
  clientLetter: { suffix: '_client-letter.docx', displayName: 'Client Letter' },
  ids: { suffix: '_ids.docx', displayName: 'IDS Template' },
  report: { suffix: '_report.pdf', displayName: 'Examiner Report', error: 'Error fetching report pdf.' },
  specification: {
    suffix: '_specification.pdf',
    displayName: 'Published Application',
    error: 'No published application found for the office action.',
  },
  filedSpecification: {
    suffix: '_filed_specification.pdf',
    displayName: 'Filed Specification',
    error: 'No filed specification found for the office action.',
  },
  rejectionNavigator: { suffix: '_rejection-navigator.html', displayName: 'Rejection Navigator' },
} as const;

export type GeneratedFileKind = keyof typeof generatedFileKinds;

export const generatedFileName = (prefix: string, kind: GeneratedFileKind): string => prefix + generatedFileKinds[kind].suffix;

export type CitationPdfKind = 'clean' | 'annotated' | 'other';

interface NamedCitation {
  readonly docId: string;
  readonly firstInventor?: string;
}

/** Both texts come from services: what would change the path, or keep Windows from unpacking it, is taken out. */
export function citationPdfPath({ docId, firstInventor }: NamedCitation, kind: CitationPdfKind): string {
  const name = [firstInventor, docId]
    .filter(Boolean)
    .join('_')
    .replace(/[\\/:*?"<>|]|^\.+/g, '-');
  if (kind === 'annotated') return `${generatedFolders.annotatedCitedArt}/${name}-annotated.pdf`;
  return `${kind === 'clean' ? generatedFolders.cleanCitedArt : generatedFolders.otherArt}/${name}.pdf`;
}

export const citationPdfName = ({ docId, firstInventor }: NamedCitation): string => [firstInventor, docId].filter(Boolean).join(' ');

/** Shown in place of a citation's PDF. */
export const citationPdfError = (path: string): string => `No pdf found for ${path.slice(path.lastIndexOf('/') + 1)}`;

/** "No pdf found for Alder_US1.pdf. The service did not answer." */
export const missingFile = (what: string, reason: string | undefined): string => (reason ? `${what.replace(/\.?$/, '.')} ${reason}` : what);
