/**
 * Sequence listings by WIPO Standard ST.25: items with three digits, one after the other.
 *
 *     <210>  1
 *     <212>  PRT
 *     <400>  1
 *     Met Ala Gly
 */

/** Its data may have several lines. */
interface ST25Item {
  readonly id: number;
  readonly data: string;
}

export interface ST25Feature {
  readonly key?: string;
  readonly location?: string;
  readonly otherInfo?: string;
}

/** The items 301 to 313 that it has. */
export type ST25Publication = ReadonlyMap<number, string>;

export interface ST25Sequence {
  /** As stated in the listing. */
  readonly number: string;
  /** "PRT", "DNA" or "RNA"; empty when the listing does not say. */
  readonly type: string;
  readonly organism: string;
  readonly features: readonly ST25Feature[];
  readonly publications: readonly ST25Publication[];
  /** Codes of three letters for amino acids, single letters for nucleotides. */
  readonly sequenceParts: readonly string[];
}

const TITLE = 120;
const SEQUENCE_COUNT = 160;
/** Applicant, title, file reference, current and prior application, number of sequences, software. */
const headerGroups = [[110], [TITLE], [130], [140, 141], [150, 151], [SEQUENCE_COUNT], [170]] as const;
const headerDefaults = [
  [110, '<applicant>'],
  [TITLE, '<title>'],
  [130, '<file reference>'],
  [170, 'PatentIn version 3.5'],
] as const;

export class SequenceListingST25 {
  /** The items 100 to 199. */
  readonly header = new Map<number, string>();
  sequences: readonly ST25Sequence[] = [];

  /** Fails on an item that cannot be read; those with an unknown number are skipped. */
  static fromString(text: string): SequenceListingST25 {
    const listing = new SequenceListingST25();
    const items = readItems(text).reverse(); // the next one is the last
    const sequences: ST25Sequence[] = [];
    while (items.length) {
      if (items.at(-1)!.id === 210) sequences.push(takeSequence(items));
      else {
        const { id, data } = items.pop()!;
        if (id < 200) listing.header.set(id, data);
      }
    }
    listing.sequences = sequences;
    return listing;
  }

  get title(): string | undefined {
    return this.header.get(TITLE);
  }
  set title(title: string | undefined) {
    if (title) this.header.set(TITLE, title);
    else this.header.delete(TITLE);
  }

  toString(): string {
    const header = new Map([...headerDefaults, ...this.header, [SEQUENCE_COUNT, `${this.sequences.length}   `]]);
    const groups = headerGroups.map((ids) => itemLines(header, ids)).filter((lines) => lines.length);
    const heading = `${' '.repeat(25)}SEQUENCE LISTING`;
    const lines = [heading, ...groups.flatMap((group) => ['', ...group]), '', ...this.sequences.flatMap(sequenceLines), ''];
    return lines.join('\n').replaceAll('\n', '\r\n');
  }
}

function readItems(text: string): ST25Item[] {
  const pieces = text.replaceAll('\r\n', '\n').split(/^(?=<\d+>)/m);
  if (!/^<\d+>/.test(pieces[0]!)) pieces.shift(); // the heading
  return pieces.map((piece) => {
    const [, id, data] = /^<(\d{3})>(.*)$/s.exec(piece) ?? [];
    if (!id) throw new Error(`Not a sequence listing item: ${piece}`);
    const lines = data!.split('\n').filter((line) => line.trim());
    return { id: Number(id), data: lines.join('\n').trim() };
  });
}

function takeSequence(items: ST25Item[]): ST25Sequence {
  const own = new Map([[210, items.pop()!.data]]);
  const features: ST25Feature[] = [];
  const publications: ST25Publication[] = [];
  for (let next = items.at(-1); next; next = items.at(-1)) {
    if (next.id === 220) {
      const feature = takeGroup(items, 223);
      features.push({ key: feature.get(221), location: feature.get(222), otherInfo: feature.get(223) });
    } else if (next.id === 300) publications.push(takeGroup(items, 313));
    else if ([211, 212, 213, 400].includes(next.id)) own.set(next.id, items.pop()!.data);
    else break;
  }
  const [number = '', type = '', organism = '', residues = ''] = [210, 212, 213, 400].map((id) => own.get(id));
  return { number, type, organism, features, publications, sequenceParts: readResidues(residues, type) };
}

/** The next item opens the group and has no data of its own. */
function takeGroup(items: ST25Item[], last: number): Map<number, string> {
  const group = new Map<number, string>();
  const first = items.pop()!.id;
  for (let next = items.at(-1); next && next.id > first && next.id <= last; next = items.at(-1)) group.set(next.id, items.pop()!.data);
  return group;
}

/** The first line is the number of the sequence. Between and behind the residues stand their positions. */
function readResidues(data: string, type: string): string[] {
  const lines = data.split('\n').slice(1);
  if (type === 'PRT') return lines.filter((line) => /[a-z]/i.test(line)).flatMap((line) => line.trim().split(/\s+/));
  if (type !== 'DNA' && type !== 'RNA') return [];
  const rows = lines.map((line) => line.replace(/\s*\d+\s*$/, ''));
  // coding sequences have the amino acids below, as "Met Ala"
  return rows.filter((row) => /^(?!\s*[A-Z][a-z]{2}(\s|$))[A-Za-z\s]+$/.test(row)).flatMap((row) => [...row.replace(/\s+/g, '')]);
}

const itemLines = (items: ReadonlyMap<number, string>, ids: Iterable<number>): string[] =>
  Array.from(ids).flatMap((id) => (items.has(id) ? `<${id}>  ${items.get(id)}` : []));

function sequenceLines({ number, type, organism, features, publications, sequenceParts }: ST25Sequence): string[] {
  const { length } = sequenceParts;
  const kind = type || 'PRT';
  return [
    `<210>  ${number}`,
    `<211>  ${length}`,
    `<212>  ${kind}`,
    `<213>  ${organism || 'Artificial Sequence'}`,
    ...features.flatMap((feature, index) => [...gap(index), '<220>', ...featureLines(feature)]),
    ...publications.flatMap((publication, index) => [...gap(index), '<300>', ...itemLines(publication, publication.keys())]),
    '',
    `<400>  ${number}`,
    ...(kind === 'PRT' ? aminoAcidLines(sequenceParts) : nucleotideLines(sequenceParts)),
  ];
}

/** The second entry of a list stands further away. */
const gap = (index: number): string[] => (index === 1 ? ['', ''] : ['']);

function featureLines({ key, location, otherInfo }: ST25Feature): string[] {
  const items = [[221, key], [222, location], [223, otherInfo]] as const; // prettier-ignore
  return items.flatMap(([id, data]) => (data ? `<${id}>  ${data}` : []));
}

const ROW_WIDTH = 65;

/** Below the first residue and every fifth stands its position. */
function aminoAcidLines(codes: readonly string[]): string[] {
  const rows: { residues: string; positions: string }[] = [];
  codes.forEach((code, index) => {
    let row = rows.at(-1);
    if (!row || row.residues.length + code.length + 1 > ROW_WIDTH) rows.push((row = { residues: '', positions: '' }));
    const position = index + 1;
    if (position === 1 || position % 5 === 0) row.positions = row.positions.padEnd(row.residues.length) + position;
    row.residues += `${code} `;
  });
  return ['', ...rows.flatMap(({ residues, positions }) => [residues, positions.padEnd(residues.length), '', ''])];
}

/** Six groups of ten, and how many there are up to the end of the row. */
function nucleotideLines(codes: readonly string[]): string[] {
  const lines: string[] = [];
  for (let at = 0; at < codes.length; at += 60) {
    const row = codes.slice(at, at + 60);
    const groups = row
      .join('')
      .match(/.{1,10}/g)!
      .join(' ');
    lines.push(groups + `${at + row.length}`.padStart(74 - groups.length), '');
  }
  return [...lines, ''];
}
