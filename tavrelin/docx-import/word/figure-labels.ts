/** Reads how a text names figures: "2A", "2A-2C", "2(a)". */

export interface FigureLabel {
  readonly num: number;
  /** Capital letters; may be empty. */
  readonly ltr: string;
  /** "2A". */
  readonly key: string;
}

const single = String.raw`\d{1,3}(?:[A-Za-z](?![A-Za-z])|\([A-Za-z]\))?`;
/** One item in a list of figures, ranges included. A lone letter ends a range at once: "2A-C", but not "2 - a view". */
export const figureLabelItem = new RegExp(
  String.raw`(?<![\d.])${single}(?:\s*(?:[-–—]|\b(?:to|through|thru)\b)\s*${single}|[-–—][A-Za-z]\b)?(?![\d.]*\d)`,
);

const LABEL = /^(\d+)\W*([a-z][a-z\d]*?)??\W*(?:(?:[-–—]|to|through|thru)\W*(\d*)\W*([a-z]*)\W*)?$/i;

/** One label, or the two ends of a range: "2A-C" ends with 2C. None for what is no label. */
export function parseFigureLabel(text: string): readonly FigureLabel[] {
  const [match, num, ltr = '', endNum, endLtr] = LABEL.exec(text.replace(/\s/g, '')) ?? [];
  if (match === undefined) return [];
  const first = makeFigureLabel(Number(num), ltr);
  return endNum || endLtr ? [first, makeFigureLabel(Number(endNum || num), endLtr ?? '')] : [first];
}

export const makeFigureLabel = (num: number, ltr: string): FigureLabel => ({
  num,
  ltr: ltr.toUpperCase(),
  key: `${num}${ltr.toUpperCase()}`,
});

/** 1, 2, 2A, 2B, 2AA, 10. */
export const compareFigureLabels = (a: FigureLabel, b: FigureLabel): number =>
  a.num - b.num || a.ltr.length - b.ltr.length || a.ltr.localeCompare(b.ltr);
