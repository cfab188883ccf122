/** How examiners point to a passage of a cited document: by paragraph, or by column and line. */

/** In this order; what one has taken is not offered to the next. */
export const paragraphCites: readonly RegExp[] = [
  /\[\s{0,2}\d{4}\s{0,2}\]?\s{0,2}(?:[-–]|to|through)\s{0,2}\[?\s{0,2}\d{4}\s{0,2}\]/g, // "[0023]-[0025]", "[0023-0025]"
  /¶{1,2}\s{0,2}\[?\d{1,4}(?!\d)(?:(?:[-–,&\s]|and\b){1,8}\d{1,4}(?!\d))*\]?/g, // "¶ 34, 46, and 64-65"
  /(?<![\w.,/–-])0\d{3}(?!\d)(?:[-–,&\s[\]]{1,8}\d{1,4}(?!\d))*/g, // "[0026]", "0021-0025"
  /\bpar(?:a(?:graph)?)?\.?(?:s|\(s\))?\W{1,4}\d{1,4}(?!\.?\d)(?:\s{0,2}(?:[-–]|to\b|through\b)\s{0,2}\d{1,4}(?!\d))?(?:,?\s{0,2}(?:and\s{1,2})?\d{1,4}(?!\d)(?:\s{0,2}(?:[-–]|to\b|through\b)\s{0,2}\d{1,4}(?!\d))?)*/gi,
];

/** Scans read "ll." as "II." */
const LINES = String.raw`(?:lines?|lns?\.?|[lI]{1,2}\.?)\s{0,2}`;
const COLUMN = String.raw`\bcol(?:umn)?s?\.?\s{0,2}`;
const DASH = String.raw`\s{0,2}(?:-|–|—|to|through)\s{0,2}`;

/**
 * Start column, start line, end column, end line; the last two are empty for "col. 3, line 5", the third for "col. 3, lines 5-9".
 * Also "3:5-9" (but no ratio or time), "col. 3, line 60 - col. 4, line 5" and "column 2 line 3 to column 3 line 8".
 */
export const columnAndLines = new RegExp(
  [
    String.raw`(?:${COLUMN}(\d{1,3})(?!\d)\s{0,2}[,:;]?\s{0,2}(?:${LINES})?|(?<![\d:]|\bratio.{0,20})(\d{1,3}):(?=\d{1,2}\s?[-–]))(\d{1,2})(?!\d)`,
    String.raw`(?:${DASH}(?:(?:${COLUMN})?(\d{1,3})(?!\d)(?:\s{0,2}(?::|(?<=${COLUMN}\d{1,3}\s{0,2}),)\s{0,2}(?:${LINES})?|\s{1,2}${LINES}))?(?:${LINES})?(\d{1,2})(?![\d:]))?`,
    // the first range of a list is left to the next pattern
    String.raw`(?!\s{0,2}[-–—]\s{0,2}\d)(?!\s{0,2}(?:,|,?\s{0,2}and\b)\s{0,2}\d{1,2}(?![\d:/]))`,
  ].join(''),
  'gi',
);
/** Column and its list of line ranges: "col. 10, lines 1-35, 38-67", "10:1-35, 38-67". */
export const columnWithLineList = new RegExp(
  [
    String.raw`(?:${COLUMN}|(?<![\d:]|\bratio.{0,20})(?=\d{1,3}:\d{1,2}\s?[-–]))(\d{1,3})(?!\d)(?:\s{0,2}[,:;]?\s{0,2}${LINES}|:)`,
    String.raw`((?:\d{1,2}(?:\s{0,2}[-–—]\s{0,2}\d{1,2})?(?!\d)\s{0,2}(?:,\s{0,2}(?:and\s{1,2})?|\s{1,2}and\s{1,2})){1,12}\d{1,2}(?:\s{0,2}[-–—]\s{0,2}\d{1,2})?(?!\d))`,
  ].join(''),
  'gi',
);
/** US patents have 67 lines to a column. */
export const LAST_LINE_OF_COLUMN = 67;
/** "paragraphs 1-200" cites the whole document and is not marked. */
export const MOST_PARAGRAPHS_OF_A_CITE = 50;
