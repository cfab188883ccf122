/**
 * The readers of all that a document stores, in one place for screens that look into documents without opening them.
 * They only read, bring older forms up to date and fill in what is missing.
 */
export { readCaseData } from '../base/stored-case-data.ts';
export { findMediaEntries } from '../base/stored-media.ts';
export { readClaims, readClaimsIndex, readClaimTagTemplates, readTransformationTemplates } from '../claims/read-claims.ts';
export { readCompounds, readRGroups, readSequences } from '../references/read-reference-texts.ts';
export { readTermFiles, readTerms } from '../references/read-terms.ts';
export { readSpecSectionEntries, readSpecSections } from '../spec/read-specification.ts';
export { readStaticSections } from '../spec/static-sections.ts';
export { readStyles } from '../spec/stored-styles.ts';
