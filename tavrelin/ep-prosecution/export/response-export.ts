/** The European response as files: letter, claims with and without marked amendments. */
import type Owner from '@ember/owner';
import { trackedObject } from '@ember/reactive/collections';
import type { ChemistryKitEditor } from '../../../lib/chemdraw/chemistry-kit.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { captureException } from '../../common/report.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { replaceUnsafeFileNameCharacters } from '../../common/files/file-name.ts';
import type { EPProsecutionService, EPStoredEvent } from '../../document-services/prosecution/ep-prosecution-service.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { isClaimsSection } from '../../document-services/spec/claims-section.ts';
import type { SpecSection } from '../../document-services/spec/spec-section.ts';
import { serializeDocx, type ExportedClaim } from '../../export/serialize-docx.ts';
import { serializePdf } from '../../export/serialize-pdf.ts';
import type FileService from '../../services/file.ts';
import type SystemMessageService from '../../services/system-message.ts';
import type { EpPackageFile } from '../ep-package.ts';

/** At least one is on for a document that is exported. */
export interface FileFormats {
  pdf: boolean;
  docx: boolean;
}

const firstFormats = (): FileFormats => trackedObject({ pdf: true, docx: false });

/** New each time the dialog opens. */
export class EPResponseExportOptions {
  readonly letter = firstFormats();
  readonly claimsWithAnnotations = firstFormats();
  readonly claimsWithoutAnnotations = firstFormats();

  get canExport(): boolean {
    return [this.letter, this.claimsWithAnnotations, this.claimsWithoutAnnotations].some(({ pdf, docx }) => pdf || docx);
  }
}

/** A format follows, except for the zips. */
export const epExportSuffixes = {
  letter: 'OA response',
  claimsWithAnnotations: 'OA claims with annotations',
  claimsWithoutAnnotations: 'OA claims without annotations',
  responseZip: 'OA response documents.zip',
  packageZip: 'OA package.zip',
} as const;

/** "EP18123456 2024-01-05 OA response.pdf". Without a readable date, today's. */
export function epExportFileName({ applicationNumber, date }: EPStoredEvent, suffix: string): string {
  const time = Date.parse(date);
  const day = new Date(Number.isNaN(time) ? Date.now() : time).toISOString().slice(0, 10);
  return replaceUnsafeFileNameCharacters(`${applicationNumber} ${day} ${suffix}`);
}

/** Claims added since the import are underlined. */
export const getRunStyleForEPClaim = (
  { id }: Pick<ExportedClaim, 'id'>,
  { importedClaimList = [] }: Pick<EPProsecutionService, 'importedClaimList'>,
): 'underline' | undefined => (importedClaimList.some((claim) => claim.id === id) ? undefined : 'underline');

/** The claims, and the letter before them. */
const partsOf = ({ spec }: Pick<ServicesManager, 'spec'>): [claims: SpecSection[], letter: SpecSection[]] =>
  partition(spec.dynamicSections, (section, index, list) => isClaimsSection(section, list[index + 1]));

/** What nobody has filled in yet: "[Organization Name]", but not "[0021]". */
export function findPrompts(services: Pick<ServicesManager, 'spec'>): string[] {
  const [, letter] = partsOf(services);
  const text = letter.flatMap(({ fields }) => fields.map(({ domContainer }) => htmlToPlainText(domContainer.html))).join('\n');
  return [...new Set(text.match(/\[(?=[^\]\d]*\p{L})[^[\]\n]{2,100}\]/gu))];
}

/** Shows its own messages, but fails when there is nothing to export. */
export async function exportResponse(
  owner: Owner,
  services: ServicesManager,
  options: EPResponseExportOptions,
  getChemDrawEditor?: () => Promise<ChemistryKitEditor>,
): Promise<void> {
  const { epProsecution } = services;
  const { prosecutionEvent: event } = epProsecution;
  if (!options.canExport) throw new Error('Must select at least one export option');
  if (!event) throw new Error('Cannot export response without prosecution event');
  await showLoading(owner, 'Could not export response', async () => {
    const [claims, letter] = partsOf(services);
    const marked = { getRunStyleForClaim: (claim: ExportedClaim) => getRunStyleForEPClaim(claim, epProsecution) };
    const documents: readonly (readonly [type: keyof EPResponseExportOptions & keyof typeof epExportSuffixes, SpecSection[], boolean])[] = [
      ['letter', letter, false],
      ['claimsWithAnnotations', claims, true],
      ['claimsWithoutAnnotations', claims, false],
    ];
    const files: (readonly [name: string, content: Blob])[] = [];
    const warnings = new Set<string>();
    for (const [type, sectionsToSerialize, isMarked] of documents) {
      if (!options[type].pdf) continue;
      const pdf = await serializePdf(services, { sectionsToSerialize, ...(isMarked && { ...marked, includeMarkup: true }) });
      if (pdf.warning) warnings.add(pdf.warning);
      files.push([epExportFileName(event, `${epExportSuffixes[type]}.pdf`), pdf.blob]);
    }
    for (const [type, sectionsToSerialize, isMarked] of documents) {
      if (!options[type].docx) continue;
      const { blob, warning } = await serializeDocx(services, {
        sectionsToSerialize,
        customHeaderFooters: true,
        ...(getChemDrawEditor && { getChemDrawEditor }),
        ...(isMarked && { ...marked, annotationOptions: { suggestionsMode: 'markup' } }),
      });
      if (warning) warnings.add(warning);
      files.push([epExportFileName(event, `${epExportSuffixes[type]}.docx`), blob]);
    }
    const [name, content] = files[0]!;
    const path =
      files.length === 1
        ? await saveFile(owner, content, name)
        : await saveFile(owner, await makeZip(files), epExportFileName(event, epExportSuffixes.responseZip));
    if (path && warnings.size) messagesOf(owner).warning([...warnings].join(' '));
  });
}

/** Files that could not be made are left out. */
export async function exportPackage(owner: Owner, event: EPStoredEvent, files: readonly EpPackageFile[]): Promise<void> {
  await showLoading(owner, 'Could not export package', async () => {
    const contents = files.flatMap(({ path, contents }) => (contents ? [[path, contents] as const] : []));
    return saveFile(owner, await makeZip(contents), epExportFileName(event, epExportSuffixes.packageZip));
  });
}

async function showLoading(owner: Owner, failure: string, run: () => Promise<unknown>): Promise<void> {
  const messages = messagesOf(owner);
  const loading = messages.loading();
  try {
    await run();
  } catch (error) {
    captureException(error);
    messages.error(failure);
  }
  loading.dismiss();
}

const messagesOf = (owner: Owner) => owner.lookup('service:system-message') as SystemMessageService;

const saveFile = (owner: Owner, content: Blob | Uint8Array, name: string): Promise<string | null> =>
  (owner.lookup('service:file') as FileService).exportFileAs.perform(content, name);

async function makeZip(files: readonly (readonly [path: string, content: Blob])[]): Promise<Uint8Array> {
  const zip = new ZipArchive();
  for (const [path, content] of files) zip.file(path, new Uint8Array(await content.arrayBuffer()));
  return zip.generateAsync();
}

function partition<Item>(
  items: readonly Item[],
  isFirst: (item: Item, index: number, items: readonly Item[]) => boolean,
): [Item[], Item[]] {
  const chosen = new Set(items.filter(isFirst));
  return [[...chosen], items.filter((item) => !chosen.has(item))];
}
