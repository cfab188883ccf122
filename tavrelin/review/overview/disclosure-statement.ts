/** An information disclosure statement that cites the documents of a similarity search. */
import type { SimilarDocument } from '../../../lib/service-interfaces/examination-statistics.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { DocxZip } from '../../docx-library/package/docx-zip.ts';
import { populateIdsDocument, type IdsCitation } from '../../docx-library/package/ids-document.ts';

export async function writeDisclosureStatement(documents: readonly SimilarDocument[]): Promise<Uint8Array> {
  const folder = await shellBridge.invokeIpcCommand('getResourcesDir');
  const docxZip = await DocxZip.loadFromPath(shellBridge.system.path.join(folder, 'word-templates', 'default-ids-document.docx'));
  await populateIdsDocument(docxZip, documents.flatMap(cite));
  return docxZip.generateAsync();
}

/** Without a date of publication, a document cannot be cited. */
export const canBeCited = ({ publicationDate }: SimilarDocument): boolean => /^\d\d\/\d\d\/\d{4}$/.test(publicationDate);

function cite(document: SimilarDocument): IdsCitation | [] {
  if (!canBeCited(document)) return [];
  const { displayNumber, publicationDate, owner } = document;
  const [month, day, year] = publicationDate.split('/');
  return {
    countryCode: displayNumber.slice(0, 2),
    prettyDocId: displayNumber.replace(/^(\D\D)(\d+)(\D\d?)$/, '$1 $2 $3'),
    publicationDate: `${year}-${month}-${day}`,
    assignee: owner,
    cite: '',
  };
}
