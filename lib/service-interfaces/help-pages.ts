/** Articles on the organisation's server. */
export const helpPages = {
  autonumbering: '/help/autonumbering-parts/',
  numberingModes: '/help/part-numbering-modes/',
  duplicateParts: '/help/duplicate-parts/',
  mergingParts: '/help/merging-parts/',
  drawingFont: '/help/drawing-font/',
} as const;
