import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { usCategoryFromText } from '../../document-services/prosecution/issue-category.ts';
import { claimsAttribute, getIssueMetadata, getIssueType } from '../../document-services/prosecution/issue-statement.ts';
import { normalizeClaimPhrases } from './claim-phrases.ts';
import { findPubNums } from './document-numbers.ts';
import { matchCitedArt } from './match-cited-art.ts';
import { PassageReader } from './read-passages.ts';
import { repairOcrText } from './repair-ocr-text.ts';
import { sentenceTokenizer } from './sentences.ts';

const read = (name: string): string[][] => {
  const lines = readFileSync(new URL(`./fixtures/${name}.tsv`, import.meta.url), 'utf8')
    .trimEnd()
    .split('\n')
    .slice(1);
  return lines.map((line) => line.split('\t'));
};

test.each(read('statements'))('%s', (statement, type, category, claims, authority, subject, documents) => {
  const text = repairOcrText(statement!); // changes nothing that was not scanned
  const issue = getIssueMetadata(text);
  const found = getIssueType(text) && [
    getIssueType(text),
    usCategoryFromText(text),
    claimsAttribute(issue.claims ?? []),
    issue.authority,
    issue.subject,
  ];
  const expected = !type ? null : [type, category, claims, authority || null, subject || null];
  expect(found).toEqual(expected);
  const art = matchCitedArt([text]).citedArtArray.map(
    ({ shortRef, uniqShortRef = shortRef, number }) => `${uniqShortRef} = ${number || 'none'}`,
  );
  expect(art.join('; ')).toBe(documents ?? '');
});

const over = (documents: string) => `Claim 1 is rejected under 35 U.S.C. 103 as being unpatentable over ${documents}.`;

test.each([
  ["Kim '789 in view of Birch", "Kim '789: Kim | Birch: Birch"],
  ['Öberg (US 2018/0123111 A1) and Elm (US 8,999,111 B2)', 'Öberg: Öberg (US 2018/0123111 A1) | Elm: Elm (US 8,999,111 B2)'],
  ['“Valves, Springs,” by Becker, Pump Journal, 2012', 'Becker: “Valves, Springs,” by Becker, Pump Journal, 2012'],
  ['US 2012/0123222 to Jones et al.', 'Jones: US 2012/0123222 to Jones et al'],
])('a later rejection over %s', (documents, expected) => {
  const texts = [over('Kim (US 10,111,456 B2) in view of Kim (US 2019/0123789 A1) and Birch (US 9,999,111 B2)'), over(documents)];
  const hint = { id: 'known', docId: 'US20180123111A1', firstInventor: 'Öberg', prettyDocId: 'US 2018/0123111 A1' };
  const { citedArtArray, issueMaps } = matchCitedArt(texts, [], [hint]);
  const found = issueMaps[1]!.map(({ id, start, end }) => {
    const { shortRef, uniqShortRef = shortRef } = citedArtArray.find((entry) => entry.id === id)!;
    return `${uniqShortRef}: ${texts[1]!.slice(start, end)}`;
  });
  expect(found.join(' | ')).toBe(expected);
});

test.each(read('numbers'))('document numbers: %s', (text, numbers = '') => expect(findPubNums(text!).join(', ')).toBe(numbers));

test.each(read('cites'))('cited passages: %s', (cite, marked = '') => {
  const { passages } = new PassageReader([{ id: 'a', shortRef: 'Alder' }]).read(`Regarding claim 1, Alder teaches a spring (${cite}).`);
  expect(passages.map(({ kind, place }) => (kind === 'lines' ? place : `¶ ${place}`)).join(' | ')).toBe(marked);
});

test.each([
  ['Alder teaches a pump (¶ 12). Birch teaches a seal (¶ 44).', 'Alder 12: 1 | Birch 44: 1'],
  ['It would be obvious to modify Alder with the seal of Birch (Birch, ¶ 46).', 'Birch 46: 1'],
  ['Here ¶ 19 of Alder describes a spring, and ¶ 20 of Birch a washer.', 'Alder 19: 1 | Birch 20: 1'],
  ['A tank is shown (Alder [0045], [0047]; Birch [0050]).', 'Alder 45: 1 | Alder 47: 1 | Birch 50: 1'],
  ['Claim 8 has the same limitations as claim 1, and Alder teaches a memory (¶ 15).', 'Alder 15: 8'],
])('whose passages, and for which claims: %s', (text, expected) => {
  const reader = new PassageReader(['Alder', 'Birch'].map((name) => ({ id: name, shortRef: name })));
  reader.read('Regarding claim 1, Alder teaches a device.', [1]);
  expect(
    reader
      .read(text)
      .passages.map(({ citation, place, claims }) => `${citation} ${place}: ${claims}`)
      .join(' | '),
  ).toBe(expected);
});

const rejection = (name: string, number: string) => `Claim 1 is rejected under 35 U.S.C. 102 over ${name} (US ${number} B2).`;

test.each([
  ['1. Claims 1 and 2 are rejected.', ['1.', 'Claims 1 and 2 are rejected.']],
  [
    'The abstract is too long. See MPEP 608.01(b). It must be shorter.',
    ['The abstract is too long. See MPEP 608.01(b).', 'It must be shorter.'],
  ],
  ['Smith (see Fig. 2. and 3) teaches a lid. Fine.', ['Smith (see Fig. 2. and 3) teaches a lid.', 'Fine.']],
  [`${rejection('Ash', '7,654,321')} ${rejection('Elm', '8,765,432')}`, [rejection('Ash', '7,654,321'), rejection('Elm', '8,765,432')]],
])('sentences: %s', (text, sentences) => expect(sentenceTokenizer(text)).toEqual(sentences));

test.each([
  ['Claim(s) 1, 2,\n5 & 7 is/are rejected', 'Claims 1-2,\n5, and 7 are rejected'],
  ['Claims 4 are objected to', 'Claims 4 is objected to'],
  ['The rejection of claims 1 and 2 is withdrawn', 'The rejection of claims 1-2 is withdrawn'],
  ['U.S. Patent Application\nPublication No. 2019/0123456', 'PGPub 2019/0123456\n'],
])('claims of a scan: %s', (text, expected) => expect(normalizeClaimPhrases(text)).toBe(expected));
