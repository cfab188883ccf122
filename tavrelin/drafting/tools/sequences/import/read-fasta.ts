/**
 * Reads FASTA and FASTQ, whose sequences may go over several lines:
 *
 *     >IL-2 human        @read1 length=8
 *     MYRMQLLSCI         acgtacgt
 *     ALSLALVTNS         +
 *                        @IIIIIII
 */
import type { MoleculeType } from '../../../../document-services/references/sequence.ts';
import { guessFromLetters } from './guess-molecule-type.ts';
import { importRow, ImportFault, type SequenceImportRow } from './imported-sequence.ts';

interface Line {
  readonly number: number;
  readonly text: string;
}

interface SequenceRecord {
  readonly header: Line;
  readonly residues: string;
}

/** By the extensions that say it. */
const fastaTypes: Readonly<Record<string, MoleculeType>> = { '.fna': 'DNA', '.ffn': 'DNA', '.faa': 'PRT', '.frn': 'RNA' };

/** In a file whose extension does not tell, the first sequence speaks for all. */
export function readFasta(text: string, extension: string): SequenceImportRow[] {
  const lines = linesOf(text).filter((line) => !line.text.startsWith(';'));
  const starts = lines.flatMap((line, index) => (line.text.startsWith('>') ? index : []));
  const records = starts.map((start, index) => {
    const residues = lines.slice(start + 1, starts[index + 1]);
    return checked({ header: lines[start]!, residues: joined(residues) });
  });
  const moleculeType = fastaTypes[extension] ?? guessFromLetters(records[0]?.residues ?? '');
  return records.map(({ header, residues }) => importRow({ nickname: header.text.slice(1).trim(), listing: residues, moleculeType }));
}

export function readFastq(text: string): SequenceImportRow[] {
  const lines = linesOf(text);
  const rows: SequenceImportRow[] = [];
  for (let at = lines.findIndex((line) => line.text.startsWith('@')); at >= 0 && at < lines.length;) {
    const header = lines[at]!;
    if (!header.text.startsWith('@')) throw new ImportFault(`Line ${header.number} should begin the next sequence with "@".`);
    const plus = lines.findIndex((line, index) => index > at && line.text.startsWith('+'));
    if (plus < 0) throw new ImportFault(`The sequence in line ${header.number} is cut off: it has no quality line.`);
    const { residues } = checked({ header, residues: joined(lines.slice(at + 1, plus)) });
    at = afterQuality(lines, plus, residues.length, header);
    const [, name = header.text] = /^@(\S+)\s/.exec(header.text) ?? [];
    rows.push(importRow({ nickname: name, listing: residues, moleculeType: guessFromLetters(residues) }));
  }
  return rows;
}

/** A quality line may begin with any sign, "@" too, so only its length tells where it ends. */
function afterQuality(lines: readonly Line[], plus: number, length: number, header: Line): number {
  let at = plus + 1;
  for (let signs = 0; signs < length; at++) {
    const line = lines[at];
    signs += line?.text.length ?? 0;
    if (!line || signs > length)
      throw new ImportFault(`The quality of the sequence in line ${header.number} is not as long as the sequence.`);
  }
  return at;
}

const linesOf = (text: string): Line[] =>
  text
    .split(/\r\n?|\n/)
    .map((line, index) => ({ number: index + 1, text: line.trim() }))
    .filter((line) => line.text);

const joined = (lines: readonly Line[]): string => lines.map((line) => line.text).join('');

function checked(record: SequenceRecord): SequenceRecord {
  if (!record.residues) throw new ImportFault(`Line ${record.header.number} names a sequence, but none follows.`);
  return record;
}
