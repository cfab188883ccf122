/** What a patent office would refuse in the listing. The export goes on all the same. */
import { inSteps } from '../../../common/in-steps.ts';
import { isNucleotideCode, toNucleotideCodes } from '../../../document-services/references/residue-codes.ts';
import type { Sequence } from '../../../document-services/references/sequence.ts';
import type { SequencesService } from '../../../document-services/references/sequences-service.ts';
import { isInvalidSequenceFeature, isLocationWrong, missingQualifiers } from './features/feature-check.ts';
import { numbersOf } from './sequence-names.ts';

const isWrong: readonly (readonly [text: string, test: (sequence: Sequence) => boolean])[] = [
  ['Without an organism', ({ organism }) => !organism.trim()],
  ['Shorter than a listing may hold', ({ moleculeType, codes }) => codes.length < (moleculeType === 'PRT' ? 4 : 10)],
  [
    'With letters that stand for no nucleotide',
    ({ moleculeType, codes }) => moleculeType !== 'PRT' && !codes.every((code) => isNucleotideCode(toNucleotideCodes(code))),
  ],
  [
    'With features that are incomplete or do not fit',
    ({ features, codes }) =>
      features.some(
        (feature) =>
          isInvalidSequenceFeature(feature) || missingQualifiers(feature).length || isLocationWrong(feature.location, codes.length),
      ),
  ],
];

export async function findListingProblems({ sequences, applicant }: SequencesService, title: string): Promise<readonly string[]> {
  const found = isWrong.map(([text, test]) => ({ text, test, sequences: [] as Sequence[] }));
  await inSteps(sequences, (sequence) => {
    if (!sequence.isSkipped) for (const problem of found) if (problem.test(sequence)) problem.sequences.push(sequence);
  });
  const problems = found.flatMap(({ text, sequences: wrong }) => (wrong.length ? `${text}: SEQ ID NO: ${numbersOf(wrong)}` : []));
  return [
    ...(title.trim() ? [] : ['The listing has no title of the invention.']),
    ...(applicant?.name ? [] : ['The listing has no applicant name.']),
    ...problems,
  ];
}
