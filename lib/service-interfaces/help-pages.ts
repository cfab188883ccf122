/** Articles on the organisation's server about the numbers of parts. */
export const helpPages = {
  autonumbering: '/help/autonumbering-parts/',
  numberingModes: '/help/part-numbering-modes/',
  duplicateParts: '/help/duplicate-parts/',
  mergingParts: '/help/merging-parts/',
} as const;
