/** Sequences from the first sheet of an Excel workbook, without a header row: nickname, residues, qualifier molecule type, organism. */
import { escapeMarkup } from '../../../../common/text/element-text.ts';
import { readFirstWorksheet, type SheetRow } from '../../../../common/files/worksheet.ts';
import {
  moleculeTypes,
  qualifierLabels,
  type MoleculeType,
  type QualifierMoleculeType,
} from '../../../../document-services/references/sequence.ts';
import { guessMoleculeType } from './guess-molecule-type.ts';
import { importRow, ImportFault, type SequenceImportRow } from './imported-sequence.ts';

export async function readSequenceWorkbook(bytes: Uint8Array): Promise<SequenceImportRow[]> {
  const rows = (await readFirstWorksheet(bytes)) ?? [];
  return rows.flatMap((row) => {
    const [nickname, data, qualifier, organism] = ['A', 'B', 'C', 'D'].map((column) => textIn(row, column)) as [
      string,
      string,
      string,
      string,
    ];
    return nickname || data ? readRow(nickname, data, qualifier, organism) : [];
  });
}

function textIn({ cells, number }: SheetRow, column: string): string {
  const { kind, text } = cells.get(column) ?? { kind: 'text', text: '' };
  if (kind === 'error') throw new ImportFault(`Cell ${column}${number} has the error ${text}. Please correct it and try again.`);
  return text.trim();
}

function readRow(nickname: string, data: string, qualifier: string, organism: string): SequenceImportRow {
  const words = data.replace(strandEnds, '').split(/\s+/);
  const residues = words.filter((word) => !startsWithDigit(word));
  const qualifierMoleculeType = readQualifier(qualifier);
  const moleculeType = qualifierMoleculeType ? typeOf(qualifierMoleculeType) : guessMoleculeType(residues.join(' '));
  const separator = moleculeType === 'PRT' ? ' ' : '';
  return importRow({
    nickname,
    listing: words.join(separator),
    noNumbersListing: residues.join(separator),
    formattedListing: words.map((word) => (startsWithDigit(word) ? `<s>${escapeMarkup(word)}</s>` : escapeMarkup(word))).join(' '),
    moleculeType,
    ...(qualifierMoleculeType && { qualifierMoleculeType }),
    organism,
  });
}

/** "5'-ATGC-3'" */
const strandEnds = /(?<!\S)[53]\s*['’′]\s*[-–]?\s*|\s*[-–]?\s*[53]\s*['’′](?!\S)/g;
const startsWithDigit = (word: string): boolean => /^\d/.test(word);

function readQualifier(text: string): QualifierMoleculeType | undefined {
  const known = (Object.keys(qualifierLabels) as QualifierMoleculeType[]).find((key) => qualifierLabels[key] === text);
  if (known) return known;
  return /dna/i.test(text) ? 'otherDNA' : /rna/i.test(text) ? 'otherRNA' : undefined;
}

const typeOf = (qualifier: QualifierMoleculeType): MoleculeType =>
  (Object.keys(moleculeTypes) as MoleculeType[]).find((type) => (moleculeTypes[type].qualifiers as readonly string[]).includes(qualifier))!;
