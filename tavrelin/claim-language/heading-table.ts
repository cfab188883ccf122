/** How the headings of each section read. The order decides which section a line opens when several fit. */
import type { HeadingEntry } from './section-tag.ts';

const background = /\b(?:BACKGROUND|PRIOR\s+ART|RELATED\s+ART|STATE\s+OF\s+THE\s+ART)\b/i;

export const headingTable: readonly HeadingEntry[] = [
  { tag: 'title', index: 0, pattern: /^TITLE\b/i },
  {
    tag: 'cross-reference',
    index: 10,
    pattern: /^CROSS.REFERENCE|\bRELATED\s+APPLICATIONS?$|^PRIORITY\s+CLAIM|^CLAIM.{4,10}PRIORITY/i,
  },
  { tag: 'sequence-listing', index: 12, pattern: /\bSEQUENCE\s+LIST(?:ING)?\b/i, antiTags: ['brief-description'] },
  { tag: 'field', index: 15, pattern: /\bFIELD\b/i, antiTags: ['background'] },
  { tag: 'background', index: 20, pattern: background },
  {
    tag: 'brief-summary',
    index: 30,
    pattern: /(?:^SUMMARY\b|\bBRIEF\s+(?:SUMMARY|DISCLOSURE)\b)(?!.*DRAWING)/i,
    antiTags: ['background'],
  },
  {
    tag: 'brief-description',
    index: 40,
    pattern:
      /^(?:BRIEF|SHORT)\s+DESCRIPTION|^(?:DESCRIPTION|BRIEF\s+SUMMARY)\s+OF\b.{0,50}\bDRAWINGS?\b|\bIn\s+the\s+(?:figure|drawing)s?:$/i,
    antiPattern: /\bSEQUENCE/i,
  },
  {
    tag: 'detailed-description',
    index: 50,
    pattern: /^DETAIL(?:ED|S)\b|\bMODES?\s+(?:FOR|OF)\s+CARRYING\s+OUT\b|DESCRIPTION|DISCUSSION|DISCLOSURE\b/i,
    antiPattern: /\b(?:BRIEF|SHORT|SUMMARY|PRIOR\s+DISCLOSURE)\b/i,
    antiTags: ['background', 'abstract'], // "ABSTRACT OF THE DISCLOSURE"
  },
  {
    tag: 'claims',
    index: 60,
    pattern:
      /^(?:PATENT\s+)?CLAIMS?\b(?!\s+\d)|\bclaimed(?:\s+is)?:$|^what\s+is\s+claimed\b|^(?:what\s+)?(?:I|we)\s+claim(?:\s+is)?:?$|^(?:amend|list|(?:in|we)\b).{1,15}claims?:?$/i,
    antiPattern: /\b(?:reject(?:ed|ions?)|object(?:ed|ions?))\b/i,
    antiTags: ['cross-reference'],
  },
  { tag: 'abstract', index: 70, pattern: /\bABSTRACT\b/i },
  {
    tag: 'office-action',
    index: 100,
    pattern: /^(?:APPLICANT\S*\s+)?(?:ARGUMENTS\b.*\bREMARKS|REMARKS\b.*\bARGUMENTS|REMARKS|ARGUMENTS)$/i,
  },
];
