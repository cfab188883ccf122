/** The files in which chemical structures are stored, by content type. */
export const chemicalDataExtensions: Readonly<Record<string, string>> = {
  'chemical/cdx': 'cdx',
  'chemical/x-mdl-isis': 'skc',
  'application/xml': 'cdxml',
};
