import { expect, test } from 'vitest';
import { identifySectionHeadings } from './section-headings.ts';
import { SectionHeadingIdentifier } from './section-tag.ts';

test.each([
  ['title', ['TITLE OF THE INVENTION']],
  ['cross-reference', ['CROSS-REFERENCE TO RELATED APPLICATIONS', 'CLAIM OF PRIORITY', 'Priority Claim']],
  ['sequence-listing', ['SEQUENCE LISTING']],
  ['field', ['Technical Field', 'FIELD OF THE INVENTION:']],
  ['background', ['BACKGROUND OF THE INVENTION', 'I. Prior Art', 'TECHNICAL FIELD AND BACKGROUND']],
  ['brief-summary', ['SUMMARY', '- SUMMARY -', 'BRIEF SUMMARY OF THE INVENTION']],
  [
    'brief-description',
    ['BRIEF DESCRIPTION OF THE DRAWINGS (FIGS. 1-3)', 'Brief Summary of the Several Views of the Drawings', 'In the drawings:'],
  ],
  [
    'detailed-description',
    ['DETAILED DESCRIPTION', 'Description of the Preferred Embodiment(s)', 'BEST MODE FOR CARRYING OUT THE INVENTION'],
  ],
  [
    'claims',
    [
      ...['CLAIMS', 'Patent claims', 'What is claimed is:', 'What is claimed as new and desired is:'],
      ...['I claim:', 'We claim:', 'What we claim is:', 'Amendments to the Claims', 'Listing of Claims:'],
    ],
  ],
  ['abstract', ['ABSTRACT OF THE DISCLOSURE']],
  ['office-action', ['REMARKS', 'Remarks and Arguments', 'APPLICANTS REMARKS']],
  ['unknown', ['General Overview', 'BRIEF DESCRIPTION OF THE SEQUENCE LISTING', 'AMENDMENTS TO THE SPECIFICATION']],
  [
    undefined,
    [
      'general overview',
      'CLAIMS 1-10',
      'CLAIM 1',
      'BACKGROUND OF THE INVENTION.',
      "APPLICANT'S REMARKS",
      'N/A',
      'Wherein',
      'Art',
      `${'LONG '.repeat(28)}`,
    ],
  ],
])('the section %s is opened by %j', (tag, lines) => {
  const identifier = new SectionHeadingIdentifier();
  expect(lines.map((line) => identifier.identifyHeading(line))).toEqual(lines.map(() => tag));
  if (tag) expect(identifier.count(tag as 'title')).toBe(lines.length);
});

test('a removed section is no longer recognised', () => {
  const identifier = new SectionHeadingIdentifier().removeSection('title');
  expect(identifier.identifyHeading('TITLE OF THE INVENTION')).toBe('unknown');
  expect(identifier.getAllHeadingsPattern().exec('\nTitle\nBackground')?.[0]).toBe('Background');
});

const headings = (...lines: string[]): string[] => identifySectionHeadings(lines).map(({ index, sectionTag }) => `${index} ${sectionTag}`);

test('of repeated headings the one that fits the usual order counts', () => {
  expect(
    headings('BACKGROUND', 'text.', 'SUMMARY', 'text.', 'DETAILED DESCRIPTION', 'text.', 'SUMMARY', 'text.', 'CLAIMS', 'text.'),
  ).toEqual(['0 background', '2 brief-summary', '4 detailed-description', '6 unknown', '8 claims']);
  expect(headings('ABSTRACT', 'ABSTRACT', 'FIELD', 'CLAIMS', 'BACKGROUND', 'text.', 'FIELD', 'text.', 'CLAIMS', 'text.')).toEqual([
    '0 abstract',
    '2 field',
    '4 background',
    '6 unknown',
    '8 claims',
  ]);
});

test('a response to an office action has claims and remarks only', () => {
  expect(headings('SUMMARY', 'AMENDMENTS TO THE CLAIMS', 'Further Embodiments', 'ABSTRACT', 'REMARKS', 'BACKGROUND')).toEqual([
    '0 unknown',
    '1 claims',
    '4 office-action',
    '5 unknown',
  ]);
});
