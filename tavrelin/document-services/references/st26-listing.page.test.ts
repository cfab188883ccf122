/*
 * Writes a listing of three sequences as ST.26 XML, compares its head and some elements, then
 * reads the same text back. The sequences cover an amino acid chain with a feature, a skipped one
 * and a combined DNA/RNA molecule. The text is then altered to stand for an older listing and for
 * a truncated one. DOM classes do the writing and parsing, so the test needs a page.
 */
import { expect, test } from 'vitest';
import { ST26SequenceListingReader, writeST26SequenceListing, type ListedSequence } from './st26-listing.ts';

const sequence = (fields: Partial<ListedSequence>): ListedSequence => ({
  number: 1,
  isSkipped: false,
  codes: [],
  moleculeType: 'PRT',
  qualifierMoleculeType: 'protein',
  organism: 'Homo sapiens',
  features: [],
  ...fields,
});

test('a sequence listing reads as it was written', () => {
  // The "<" in the value has to be escaped on writing and restored on reading.
  const features = [{ featureType: 'peptide', location: '1..2', qualifiers: [{ name: 'note', value: 'a < b' }] }];
  // ST.26 gets plain "DNA" for this type, so the reader recognises the combination by the
  // qualifier and organism given here.
  const combined = { moleculeType: 'DNA/RNA', qualifierMoleculeType: 'otherDNA', organism: 'synthetic construct' } as const;
  const applicant = { guid: '', name: '出願', languageCode: 'ja', nameLatin: 'Shutsugan' };
  // The docket number holds an ampersand to escape, and the title a control character that XML
  // forbids, which is dropped.
  const text = writeST26SequenceListing({
    caseData: { docketNumber: 'K&1', titleText: 'A gene\u0001' },
    sequences: {
      applicant,
      inventor: null,
      sequences: [
        sequence({ codes: ['Met', 'ala', 'G', '?'], features }),
        sequence({ number: 2, isSkipped: true, codes: ['a'] }),
        sequence({ number: 3, codes: [...'ACgt'], ...combined }),
      ],
    },
  });
  const qualifiers = (type: string, organism: string) =>
    `<INSDFeature_quals><INSDQualifier><INSDQualifier_name>mol_type</INSDQualifier_name><INSDQualifier_value>${type}</INSDQualifier_value></INSDQualifier>` +
    `<INSDQualifier><INSDQualifier_name>organism</INSDQualifier_name><INSDQualifier_value>${organism}</INSDQualifier_value></INSDQualifier></INSDFeature_quals>`;
  // A line break between adjacent tags lets the head be compared element by element. The missing
  // inventor still gets both elements, empty and with the default language.
  expect(text.replaceAll('><', '>\n<').split('\n').slice(0, 11)).toEqual([
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<!DOCTYPE ST26SequenceListing PUBLIC "-//WIPO//DTD Sequence Listing 1.3//EN" "ST26SequenceListing_V1_3.dtd">',
    '<ST26SequenceListing dtdVersion="V1_3" softwareName="Kelvo Variraz">',
    '<ApplicantFileReference>K&amp;1</ApplicantFileReference>',
    '<ApplicantName languageCode="ja">出願</ApplicantName>',
    '<ApplicantNameLatin>Shutsugan</ApplicantNameLatin>',
    '<InventorName languageCode="en"/>',
    '<InventorNameLatin/>',
    '<InventionTitle languageCode="en">A gene</InventionTitle>',
    '<SequenceTotalQuantity>3</SequenceTotalQuantity>',
    '<SequenceData sequenceIDNumber="1">',
  ]);
  // A skipped sequence keeps its number, but has "000" for residues, empty length, type and
  // division, and no feature table.
  expect(text).toContain(
    '<SequenceData sequenceIDNumber="2"><INSDSeq><INSDSeq_length/><INSDSeq_moltype/><INSDSeq_division/><INSDSeq_sequence>000</INSDSeq_sequence></INSDSeq></SequenceData>',
  );
  expect(text).toContain(
    '<INSDSeq><INSDSeq_length>4</INSDSeq_length><INSDSeq_moltype>DNA</INSDSeq_moltype><INSDSeq_division>PAT</INSDSeq_division><INSDSeq_feature-table>' +
      `<INSDFeature><INSDFeature_key>source</INSDFeature_key><INSDFeature_location>1..4</INSDFeature_location>${qualifiers('other DNA', 'synthetic construct')}</INSDFeature>` +
      '</INSDSeq_feature-table><INSDSeq_sequence>acgt</INSDSeq_sequence></INSDSeq>',
  );
  // The feature "peptide" goes by another name in the XML, and reads back below as "peptide".
  expect(text).toContain('<INSDFeature_key>propeptide</INSDFeature_key>');

  const { applicant: readApplicant, inventor, listings } = new ST26SequenceListingReader(text);
  // The guid is not part of the XML; reading makes a new one, so just its 36 characters are
  // checked.
  expect(readApplicant).toEqual({ ...applicant, guid: expect.stringMatching(/^.{36}$/) });
  expect(inventor).toMatchObject({ name: '', languageCode: 'en', nameLatin: '' });
  const read = { moleculeType: 'PRT', qualifierMoleculeType: 'protein', organism: 'Homo sapiens', isSkipped: false, features: [] };
  // "Met" and "ala" shrink to one capital letter each, "G" stays, and the unknown "?" is kept,
  // which gives "MAG?".
  expect(listings).toEqual([
    { ...read, listing: 'MAG?', features },
    { listing: '', moleculeType: null, qualifierMoleculeType: null, organism: '', isSkipped: true, features: [] },
    { ...read, listing: 'acgt', ...combined },
  ]);
  // Capital names for the source feature and its qualifiers must give the same result.
  const older = text.replaceAll('>source<', '>SOURCE<').replaceAll('>mol_type<', '>MOL_TYPE<').replaceAll('>organism<', '>ORGANISM<');
  expect(new ST26SequenceListingReader(older).listings).toEqual(listings);
  // The end tag has 22 characters, so the cut leaves "</" of it. Every sequence is still complete
  // in the text, yet none is returned.
  expect(new ST26SequenceListingReader(text.slice(0, -20)).listings).toEqual([]);
});
