/** Labels of parsed texts: those of constituency parses, in lower case, and a few for the language of claims. */
export const sentenceLabels: ReadonlySet<string> = new Set(['s', 'root']);
export const clauseLabels: ReadonlySet<string> = new Set(['sbar', 'SBAR']);
export const phraseLabels: ReadonlySet<string> = new Set(['np', 'pp', 'vp', 'qp', 'advp', 'adjp', 'prn']);
export const wordTags: ReadonlySet<string> = new Set(
  ['nn', 'nns', 'jj', 'jjo', 'vb', 'vbt', 'rb', 'dt', 'in', 'cc', 'cd', 'md', 'prp', 'pos', 'fw', 'ref'], // "pos" is the end of "lever's"
);

/** "First". */
export const ORDINAL = 'jjo';
/** "Comprising", which ends the preamble. */
export const TRANSITIONAL_VERB = 'vbt';
export const REFERENCE_SIGN = 'ref';

export const isNounTag = (tag: string): boolean => tag.startsWith('nn');
export const isVerbTag = (tag: string): boolean => tag.startsWith('vb');
export const labelOf = (element: Element): string => element.getAttribute('pos') ?? '';
