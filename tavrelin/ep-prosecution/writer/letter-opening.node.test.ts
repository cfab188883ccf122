import { expect, test } from 'vitest';
import { letters } from '../testing/fake-register.ts';
import { letterOpening } from './letter-opening.ts';

/** What follows address and application number. */
const preambles: Readonly<Record<string, RegExp>> = {
  '01': /^In response to the European search opinion, and pursuant to Rule 70a/,
  '02': /^In response to the communication pursuant to Article 94\(3\) EPC dated 14\.10\.2025,/,
  '03': /^In response to the communication dated 31\.10\.2025,/,
  '04': /^In response to the European search opinion/,
  '05': /^In response to the international preliminary report/,
  '07': /^In response to the communication pursuant to Rules 161\(1\) and 162 EPC dated 28\.08\.2025,/,
  '08': /^In response to the communication under Rule 71\(3\) EPC dated 22\.09\.2026, the applicant \[/,
  '09': /^In view of the oral proceedings fixed for \[date\]/,
};

test.each(Object.entries(preambles))('a response names the letter that it answers: %s', (id, preamble) => {
  const { applicant: firstApplicant, docType, number, date, ref: reference, text } = letters.get(id)!;
  const lines = letterOpening({ applicationNumber: number, firstApplicant, docType, date, reference, text });
  expect(lines.at(-1)).toMatch(preamble);
});

test('a response begins with its address and its application, without what is unknown', () => {
  const unknown = { date: '', docType: 'unknown', text: '', firstApplicant: '', reference: '' };
  expect(letterOpening({ ...unknown, applicationNumber: 'EP24999101', firstApplicant: 'Harrow Ltd' })).toEqual([
    ...['European Patent Office', '80298 Munich', 'Germany', ''],
    ...['European patent application No. 24 999 101.9', 'Applicant: Harrow Ltd', ''],
    'In response to the communication dated [date], the applicant files amended claims and the following observations.',
  ]);
  const printed = (applicationNumber: string) => letterOpening({ ...unknown, applicationNumber })[4];
  expect(['24 999 101.8 - 1012', 'PCT/EP2023/999105'].map(printed)).toEqual([
    'European patent application No. 24 999 101.8',
    'International application No. PCT/EP2023/999105',
  ]);
});
