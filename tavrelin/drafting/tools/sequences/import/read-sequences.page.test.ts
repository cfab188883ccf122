import { expect, test } from 'vitest';
import { ZipArchive } from '../../../../../lib/zip-archive/zip-archive.ts';
import { writeST26SequenceListing } from '../../../../document-services/references/st26-listing.ts';
import { openDocument } from '../../../../document-services/session/testing/open-document.ts';
import { importSequences } from '../sequence-changes.ts';
import { newSequenceOf, type SequenceImportRow } from './imported-sequence.ts';
import { readFasta, readFastq } from './read-fasta.ts';
import { readListing } from './read-listing.ts';
import { readSequenceWorkbook } from './read-sequence-workbook.ts';

const brief = ({ nickname, moleculeType, listing }: SequenceImportRow) => `${nickname}: ${moleculeType} ${listing}`;

const workbook = async (rows: string, rest = '') => {
  const archive = new ZipArchive();
  archive.file('xl/workbook.xml', '<workbook xmlns:r="r"><sheets><sheet r:id="a"/></sheets></workbook>');
  archive.file('xl/_rels/workbook.xml.rels', '<x><Relationship Id="a" Target="sheet.xml"/></x>');
  archive.file('xl/sheet.xml', `<worksheet>${rows}</worksheet>${rest}`);
  return archive.generateAsync();
};
const cell = (place: string, text: string) => `<c r="${place}" t="str"><v>${text}</v></c>`;

test.each([
  ['>a <b>x</b>\r\nMKV\r\nLA\r\n\r\n;note\r\n>b\r\nGG', '.faa', ['a <b>x</b>: PRT MKVLA', 'b: PRT GG']],
  ['>a\nACGU\nacgt', '.frn', ['a: RNA acgtacgt']],
  ['>a\nACGT\nAC-GT\n>b\nMKV', '.fasta', ['a: DNA acgtac-gt', 'b: DNA mkv']],
  ['>a\nMKVL*', '.fa', ['a: PRT MKVL*']],
])('the lines of a FASTA sequence are joined, and its type comes from the file or the first sequence: %j', (text, extension, rows) => {
  expect(readFasta(text, extension).map(brief)).toEqual(rows);
});

test('a quality line may look like the start of a sequence', () => {
  const rows = readFastq('@read1 length=8\nACGT\nACGT\n+\n@III\nIII+\n@read2\nMKVL\n+read2\n@@@@\n');
  expect(rows.map(brief)).toEqual(['read1: DNA acgtacgt', '@read2: PRT MKVL']);
});

test('a workbook gives types by their names, and leaves out the positions of residues', async () => {
  const rows = [
    `<row r="1">${cell('A1', 'IL2')}${cell('B1', 'Ala Gly 3 Ser')}${cell('C1', 'protein')}${cell('D1', 'Homo sapiens')}</row>`,
    `<row r="4">${cell('B4', 'acgt acgt 10')}</row><row r="5">${cell('D5', 'alone')}</row>`,
    `<row r="6">${cell('A6', 'x')}${cell('B6', 'ACG &lt;i&gt;')}${cell('C6', 'viral cRNA')}</row>`,
  ];
  const [first, second, third, ...others] = await readSequenceWorkbook(await workbook(rows.join('')));
  expect(first).toMatchObject({
    listing: 'Ala Gly 3 Ser',
    noNumbersListing: 'Ala Gly Ser',
    formattedListing: 'Ala Gly <s>3</s> Ser',
    organism: 'Homo sapiens',
  });
  expect(second).toMatchObject({ moleculeType: 'DNA', qualifierMoleculeType: 'genomicDNA', noNumbersListing: 'acgtacgt' });
  expect(third).toMatchObject({ qualifierMoleculeType: 'viralRNA', formattedListing: 'ACG &#60;i&#62;' });
  expect(others).toEqual([]);
});

const st26 = (inside: string, type = '') => `<?xml version="1.0"?>\n${type}<ST26SequenceListing>\n${inside}</ST26SequenceListing>`;

test.each([
  ['Line 3 names a sequence, but none follows.', () => readFasta('>a\nMKV\n>b\n', '.fa')],
  ['The sequence in line 5 is cut off', () => readFastq('@a\nAC\n+\nII\n@b\nAC')],
  ['The quality of the sequence in line 1 is not as long', () => readFastq('@a\nAC\n+\nIII')],
  ['Line 2 is no item of a sequence listing: <21>  1', () => readListing('<210>  1\n<21>  1')],
  ['Sequence 7 has the unknown type "XNA"', () => readListing('<210>  7\n<212>  XNA\n<400>  7\nacgt')],
  ['Line 3: Unexpected closing tag', () => readListing(st26('<SequenceData><INSDSeq></SequenceData>'))],
  ['Line 2: the listing defines entities', () => readListing(st26('&e;', '<!DOCTYPE x [<!ENTITY e SYSTEM "file:///etc/passwd">]>'))],
  ['Cell B2 has the error #REF!', async () => readSequenceWorkbook(await workbook('<row r="2"><c r="B2" t="e"><v>#REF!</v></c></row>'))],
  ['xl/sheet.xml is damaged. Line 1', async () => readSequenceWorkbook(await workbook(`<row r="1">${cell('B1', 'MKV')}</row>`, '<'))],
])('a faulty file gives nothing, and tells where the fault is: %s', async (message, read) => {
  await expect((async () => read())()).rejects.toThrow(message);
});

test('sequences taken from a listing give the same listing again', async () => {
  const people = '<ApplicantName languageCode="ja">出願</ApplicantName><InventorName languageCode="en"/>';
  const sequence = (type: string, molType: string, residues: string, features = '') =>
    `<SequenceData><INSDSeq><INSDSeq_moltype>${type}</INSDSeq_moltype><INSDSeq_feature-table><INSDFeature><INSDFeature_key>source</INSDFeature_key>` +
    `<INSDFeature_quals><INSDQualifier><INSDQualifier_name>mol_type</INSDQualifier_name><INSDQualifier_value>${molType}</INSDQualifier_value></INSDQualifier></INSDFeature_quals>` +
    `</INSDFeature>${features}</INSDSeq_feature-table><INSDSeq_sequence>${residues}</INSDSeq_sequence></INSDSeq></SequenceData>`;
  const bare = '<INSDFeature><INSDFeature_key>DISULFID</INSDFeature_key><INSDFeature_location>1..3</INSDFeature_location></INSDFeature>';
  const many = Array.from({ length: 400 }, () => sequence('RNA', 'mRNA', 'acgt'.repeat(200))).join('');
  const take = async (text: string) => {
    const { services } = await openDocument();
    services.sequences.inventor = { guid: '', name: 'Kim', languageCode: 'en', nameLatin: '' };
    const { rows, inventor, applicant } = await readListing(text);
    await importSequences(
      services.sequences,
      rows.map((row) => newSequenceOf(row, true)),
      inventor,
      applicant,
    );
    return { services, text: writeST26SequenceListing(services) };
  };
  const first = await take(st26(people + sequence('AA', 'protein', 'MKVL', bare) + many));
  expect(first.services.sequences.sequences).toHaveLength(401);
  expect([first.services.sequences.inventor?.name, first.services.sequences.applicant?.name]).toEqual(['Kim', '出願']);
  expect(first.text).toContain('<INSDFeature_location>1..3</INSDFeature_location></INSDFeature>'); // an empty list of qualifiers is invalid
  expect((await take(first.text)).text).toBe(first.text);
});
