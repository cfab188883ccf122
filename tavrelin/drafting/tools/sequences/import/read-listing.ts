/** Sequences from the listings that patent offices take: ST.25, a text, and ST.26, its successor in XML. */
import { isMoleculeType } from '../../../../document-services/references/sequence.ts';
import { SequenceListingST25, type ST25Sequence } from '../../../../document-services/references/st25-listing.ts';
import { readST26InSteps } from '../../../../document-services/references/st26-listing.ts';
import { importRow, ImportFault, type ReadSequences, type SequenceImportRow } from './imported-sequence.ts';

export const readListing = async (text: string): Promise<ReadSequences> =>
  text.includes('ST26SequenceListing') ? readST26(text) : { rows: readST25(text) };

export function readST25(text: string): SequenceImportRow[] {
  const lines = text.split(/\r?\n/);
  const fault = lines.findIndex((line) => /^<\d+>/.test(line) && !/^<\d{3}>/.test(line));
  if (fault >= 0) throw new ImportFault(`Line ${fault + 1} is no item of a sequence listing: ${lines[fault]!.slice(0, 40)}`);
  return SequenceListingST25.fromString(text).sequences.map(readSequence);
}

/** Without a type and residues, a sequence only keeps its number. */
function readSequence({ number, type, organism, sequenceParts }: ST25Sequence): SequenceImportRow {
  if (type && !isMoleculeType(type))
    throw new ImportFault(`Sequence ${number} has the unknown type "${type}". ST.25 knows PRT, DNA and RNA.`);
  const moleculeType = type && isMoleculeType(type) ? type : 'PRT';
  const listing = sequenceParts.join(moleculeType === 'PRT' ? ' ' : '');
  return importRow({ listing, moleculeType, organism, isSkipped: !type && !listing });
}

export async function readST26(text: string): Promise<ReadSequences> {
  const { inventor, applicant, listings, fault } = await readST26InSteps(text);
  if (fault) throw new ImportFault(`That sequence listing cannot be read. ${fault}`);
  const rows = listings.map(({ moleculeType, qualifierMoleculeType, ...sequence }) =>
    importRow({ ...sequence, moleculeType: moleculeType ?? 'PRT', ...(qualifierMoleculeType && { qualifierMoleculeType }) }),
  );
  return { rows, inventor, applicant };
}
