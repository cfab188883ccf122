/** The families of checks. The values are compared as they stand. */
export const validatorKeys = {
  inconsistentPartName: 'inconsistent-part-name',
  antecedentBasis: 'antecedent-basis',
  claimFormat: 'claim-format',
  relevantParagraphs: 'relevant-paragraphs',
  unsupportedConcept: 'unsupported-concept',
  irrelevantConcept: 'irrelevant-concept',
  circularity: 'claim circularity',
  orphan: 'invalid ancestor',
  unexpectedNumbers: 'unexpected claim number',
  profanity: 'profanity',
  claimStatus: 'claim status',
  acronym: 'acronym',
} as const;

export type ValidatorKey = (typeof validatorKeys)[keyof typeof validatorKeys];
