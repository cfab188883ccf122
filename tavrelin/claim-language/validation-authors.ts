/** Under whose names the findings of the checks become comments. Documents hold these ids, so they never change. */
import type { ValidatorKey } from './validator-keys.ts';
import type { Author } from '../common/author.ts';

const unsupportedConcept: Author = { uuid: '96af29a6-4d44-4d4a-9130-4452d704dcd3', name: 'Unsupported Concept' };

const authorsByKey: Readonly<Record<ValidatorKey | 'test', Author>> = {
  'antecedent-basis': { uuid: '7bcf4df2-508d-44dc-8eec-ef1b53d1217a', name: 'Antecedent Basis' },
  'claim-format': { uuid: '321789f0-bc21-40ea-84fe-6e13de62d09d', name: 'Claim Format' },
  'inconsistent-part-name': { uuid: '08eabd2c-dcc0-4327-8380-4feff9d83745', name: 'Inconsistent Part Name' },
  'relevant-paragraphs': { uuid: '2e5c3ae5-5594-41cb-9d06-26dce66d456a', name: 'Claim Support' },
  'unsupported-concept': unsupportedConcept,
  'irrelevant-concept': unsupportedConcept,
  'claim circularity': { uuid: 'e81fdec9-0830-40d5-a270-2da3a714bdea', name: 'Dependency Loop' },
  'invalid ancestor': { uuid: '58cdfe54-2cdc-4a8a-a390-8284813bb839', name: 'Orphan Claim' },
  'unexpected claim number': { uuid: '8c85a528-8ce0-45ca-919b-ab7ff347bb49', name: 'Unexpected Claim Number' },
  'claim status': { uuid: 'f0afa07d-5262-466a-bc63-3f058f4c7255', name: 'Unexpected Status' },
  profanity: { uuid: '658ab1de-f7a5-465b-8a60-648c55d96be6', name: 'Patent Profanity' },
  acronym: { uuid: '3c60cb85-425d-402f-bbfa-f01e8f9cec79', name: 'Indefinite Acronym' },
  test: { uuid: '58ae4e5a-0b47-4129-8c26-f5474f7bf26e', name: 'Who Dat' },
};

/** Each once. */
export const validationAuthors: readonly Author[] = Object.freeze([...new Set(Object.values(authorsByKey))]);

export function getValidationAuthor(key: string): Author | undefined {
  return Object.hasOwn(authorsByKey, key) ? authorsByKey[key as ValidatorKey] : undefined;
}
