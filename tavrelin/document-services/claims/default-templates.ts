/** The wordings of generated claims, and of summaries made from claims, until the user changes them. */
import type { ClaimPhrase, ClaimToSummaryTemplate, TransformationTemplate } from './claim-templates.ts';

// A template counts as the user's own when its JSON text differs, so the order of the keys counts too

const MEDIUM = 'non-transitory computer-readable storage medium';
const MEDIUM_START = `A ${MEDIUM} storing instructions that, when executed by a computer, cause the computer to`;
const APPARATUS_START = 'a memory storing instructions that, when executed by the processor, cause the computing apparatus to';

export const defaultCrmTemplate: TransformationTemplate<'crm-short'> = {
  preamble: { independent: `${MEDIUM_START}:`, dependent: `The ${MEDIUM} of [claim #]` },
  presentParticiplePreamble: {
    independent: `${MEDIUM_START} perform operations comprising:`,
    dependent: `The ${MEDIUM} of [claim #]`,
  },
  verbTense: 'infinitive',
  elementPreface: '',
  furtherComprising: 'wherein the instructions further cause the computer to',
  'crm-short': { preamble: `${MEDIUM_START} perform the method of [claim #].` },
};

export const defaultApparatusTemplate: TransformationTemplate<'apparatus-short'> = {
  preamble: {
    independent: `A computing apparatus comprising:\na processor; and\n${APPARATUS_START}:`,
    dependent: 'The computing apparatus of [claim #]',
  },
  presentParticiplePreamble: {
    independent: `A computing apparatus comprising:\na processor; and\n${APPARATUS_START} perform operations comprising:`,
    dependent: 'The computing apparatus of [claim #]',
  },
  verbTense: 'infinitive',
  elementPreface: '',
  furtherComprising: 'wherein the instructions further cause the computing apparatus to',
  'apparatus-short': {
    preamble: `A computing apparatus comprising a processor and ${APPARATUS_START} perform the method of [claim #].`,
  },
};

export const defaultClaimPhrases: readonly ClaimPhrase[] = [
  { claimPhrase: 'comprising', replacement: 'includes' },
  { claimPhrase: 'characterised in that', replacement: 'in which' },
  { claimPhrase: 'characterized in that', replacement: 'in which' },
  { claimPhrase: 'wherein', replacement: 'in which' },
  { claimPhrase: 'said', replacement: 'the' },
];

export const defaultClaimToSummaryTemplate: ClaimToSummaryTemplate = {
  preface: '',
  independentRephrasing: '[independent_claim]',
  independentConnector: 'In another aspect,',
  dependentRephrasing: 'Implementations may include one or more of the following features. [dependent_claims]',
  dependentConnector: '',
};
