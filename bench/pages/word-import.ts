/** The import's part of `word-import.ts`, which runs in a page. */
import './bridge.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { docxImport, type DocxImportResult } from '../../tavrelin/docx-import/docx-import.ts';

const { docxZipFromZip, qvZipFromDocxZip } = docxImport;

async function read(bytes: Uint8Array<ArrayBuffer>): Promise<DocxImportResult> {
  return qvZipFromDocxZip(await docxZipFromZip(await ZipArchive.open(bytes)), { deferLoadingChemObjects: true });
}

export async function importFile(bytes: Uint8Array<ArrayBuffer>): Promise<unknown> {
  return (await read(bytes)).qvZip.toBuffer();
}

/** Into the document that was made of the file; the changes count as new ones. */
export async function mergeFile(bytes: Uint8Array<ArrayBuffer>): Promise<unknown> {
  const [{ qvZip: target }, { qvZip: reviewed, annotations }] = [await read(bytes), await read(bytes)];
  const later = annotations.map((annotation) => ({ ...annotation, timestamp: '2027-01-01T00:00:00Z' }));
  const merged = await target.mergeRevisions(reviewed, later);
  if (merged.annotations.length < annotations.length) throw new Error('Some changes found no place');
  await target.updateZipObj();
  return target.toBuffer();
}
