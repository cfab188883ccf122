/*
 * Checks that ST.25 listings survive writing and reading, that residues are told apart from the
 * positions and translations around them, and that the code tables treat letter case as expected.
 * The first test builds a listing in memory, compares chosen rows of its text, then parses that
 * text and writes it again. The others feed hand-written text or single codes to the functions.
 */
import { expect, test } from 'vitest';
import { isNucleotideCode, toOneLetterAminoAcid, toThreeLetterAminoAcid } from './residue-codes.ts';
import { qualifierValueOptions } from './sequence-features.ts';
import { SequenceListingST25, type ST25Sequence } from './st25-listing.ts';

const sequence = (fields: Partial<ST25Sequence>): ST25Sequence => ({
  number: '1',
  type: 'PRT',
  organism: '',
  features: [],
  publications: [],
  sequenceParts: [],
  ...fields,
});

test('a listing has its residues in rows, and reads as it was written', () => {
  const listing = new SequenceListingST25();
  listing.title = 'Two lines\n      of title';
  const features = [{ key: 'CDS', location: '(1)..(9)' }, { otherInfo: 'x' }];
  const publications = [new Map([[301, 'Smith'], [313, '(1)..(2)']])]; // prettier-ignore
  listing.sequences = [
    sequence({
      organism: 'Homo sapiens',
      features,
      publications,
      sequenceParts: [...'MAGMAGMAGMAGMAGMAGMA'].map((code) => toThreeLetterAminoAcid(code)!),
    }),
    sequence({ number: '2', type: 'DNA', sequenceParts: [...'acgta'.repeat(26)] }),
  ];
  // A code and its space take 4 characters, so 16 codes fill 64 of the 65 allowed and the 17th
  // opens a new row. Of the 20 residues, 4 are left for the second row, with position 20 below the
  // last.
  const text = listing.toString();
  const lines = text.split('\r\n');
  const at = lines.indexOf('<400>  1');
  expect(lines.slice(at + 1, at + 8)).toEqual([
    '',
    'Met Ala Gly Met Ala Gly Met Ala Gly Met Ala Gly Met Ala Gly Met ',
    '1               5                   10                  15      ',
    '',
    '',
    'Ala Gly Met Ala ',
    '            20  ',
  ]);
  // 26 times 5 nucleotides make 130, so the rows end at 60, 120 and 130.
  expect(lines.slice(-8)).toEqual([
    'acgtaacgta acgtaacgta acgtaacgta acgtaacgta acgtaacgta acgtaacgta       60',
    '',
    'acgtaacgta acgtaacgta acgtaacgta acgtaacgta acgtaacgta acgtaacgta      120',
    '',
    'acgtaacgta                                                             130',
    '',
    '',
    '',
  ]);

  const read = SequenceListingST25.fromString(text);
  expect(read.title).toBe('Two lines\n      of title');
  // An empty organism is written as "Artificial Sequence" and reads back as that. toEqual ignores
  // the undefined key and location of the second feature.
  expect(read.sequences).toEqual([listing.sequences[0], { ...listing.sequences[1], organism: 'Artificial Sequence' }]);
  expect(SequenceListingST25.fromString(text.replaceAll('\r', '')).toString()).toBe(text);
});

test('amino acids below a coding sequence are no part of it', () => {
  // Sequence 3 has no item 400 and so no residues; the unknown item 999 ends it and is skipped. In
  // sequence 4 the rows "Met Glu" and "Gly" are dropped as amino acids.
  const text = `<210>  3\n<212>  DNA\n<999>  ?\n<210>4\n<212>  DNA \n<400>  4\nctcc atg gag      7\n     Met Glu\n     1\n\ngGG      10\n     Gly`;
  const { sequences } = SequenceListingST25.fromString(text);
  expect(sequences.map(({ number, sequenceParts }) => `${number} ${sequenceParts.join('')}`)).toEqual(['3 ', '4 ctccatggaggGG']);
  // An item number needs exactly three digits.
  expect(() => SequenceListingST25.fromString('<210>  1\n<21>  5')).toThrow('Not a sequence listing item: <21>  5');
});

test('codes are known in any case, but nucleotides are small letters', () => {
  expect(['w', 'W', 'trp', '?'].map(toThreeLetterAminoAcid)).toEqual(['Trp', 'Trp', 'trp', null]);
  expect(['Trp', 'w', 'Wrp'].map(toOneLetterAminoAcid)).toEqual(['W', 'w', null]);
  expect(['a', 'A', 'u', ''].map(isNucleotideCode)).toEqual([true, false, false, false]);
  // "constructor" makes sure that a name inherited from Object.prototype is not taken for a
  // qualifier.
  expect(['direction', 'Direction', 'note', 'constructor'].map(qualifierValueOptions)).toEqual([['left', 'right', 'both'], [], [], []]);
});
