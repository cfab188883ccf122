/** Work over whole documents, for `long-work.ts`: it runs in a page that has to answer meanwhile. */
import './bridge.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { initializeServicesManager, type ServicesManager } from '../../tavrelin/document-services/session/services-manager.ts';
import { ZipFilesystem } from '../../tavrelin/document-services/storage/zip-filesystem.ts';
import { Docx } from '../../tavrelin/docx-library/docx.ts';
import { serializeDocx } from '../../tavrelin/export/serialize-docx.ts';
import { serializePdf } from '../../tavrelin/export/serialize-pdf.ts';
import { docxToHtml } from '../../tavrelin/prosecution/office-action/word-office-action.ts';
import { ValidationManager } from '../../tavrelin/review/validation-manager.ts';

/**
 * Set by `open`, which has to finish before `writeWord`, `writePdf` or `check` is called. Opening
 * another file replaces it for all three.
 */
let services: ServicesManager;

export async function open(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  services = await initializeServicesManager();
  await services.load(new ZipFilesystem(await ZipArchive.open(bytes)));
}

/**
 * Hands the result over as plain bytes, the form in which `open` takes a file too.
 */
const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer());

export async function writeWord(): Promise<Uint8Array> {
  const annotationOptions = { includeHighlights: true, includeComments: true, suggestionsMode: 'suggestions' } as const;
  return bytesOf((await serializeDocx(services, { annotationOptions })).blob);
}

export async function writePdf(): Promise<Uint8Array> {
  return bytesOf((await serializePdf(services)).blob);
}

export async function check(): Promise<void> {
  const manager = new ValidationManager(services, { fetch });
  // `as const` keeps the names as literal types, so that `manager[name]` below is known to be a
  // switch that takes `true`.
  const checks = ['doAntecedents', 'doClaimSupport', 'doAcronyms', 'doFormalities', 'doPartNameConsistency'] as const;
  for (const name of checks) manager[name] = true;
  // Setup is awaited before the validation starts, so its time counts as part of the checks.
  await manager.setupTask.perform();
  await manager.startReviewValidationTask.perform(1);
  // A run that finds nothing would look fast without having done the work, so it fails instead of
  // giving a figure.
  if (!manager.problems.length) throw new Error('The checks found nothing');
}

export async function readOfficeAction(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  const html = await docxToHtml(await Docx.fromZipBuffer(bytes));
  // Office actions cite the statute in this form, so its absence means that the text did not come
  // through and the timing would be worthless.
  if (!html.includes('35 U.S.C.')) throw new Error('The office action was not read');
}
