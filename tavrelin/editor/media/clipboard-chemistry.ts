/** Recognises chemical structures on the clipboard. */

/** What our chemistry editor puts on the clipboard. */
export const CHEMDRAW_JS_TYPE = 'application/x-kelvo-chemdraw-js-data';
/** Content type of the file that carries recognised chemistry from the paste to its upload. */
export const CHEMISTRY_FILE_TYPE = 'application/x-qv-chem';

/** JSON of that file. */
export type ChemistryRecord =
  | { readonly type: 'cdxml'; readonly data: string; readonly svg?: string; readonly importRGroups?: boolean }
  | { readonly type: 'mol'; readonly data: string }
  | { readonly type: 'skc'; readonly data: readonly number[] };

interface Transfer {
  readonly types: readonly string[];
  getData(type: string): string;
}

const MOL = /^\s+ACCLDraw\d+[^]*M\s+END\s*$/i;
const MOL_START = /^\s+ACCLDraw\d/i;
/** A BIOVIA sketch begins with the bytes 1, 3, 0, 4; Base64 does not show the end of the last one. */
const SKETCH_START = /^\s*AQMAB/;

export function readChemistry(transfer: Transfer): ChemistryRecord | undefined {
  if (transfer.types.includes(CHEMDRAW_JS_TYPE)) return readDrawing(transfer.getData(CHEMDRAW_JS_TYPE), false);
  if (!transfer.types.includes('text/plain')) return undefined;
  const text = transfer.getData('text/plain');
  // each test looks at the beginning first: most pasted texts are long and no chemistry
  return (/^\s*\{/.test(text) ? readDrawing(text) : undefined) ?? readCdxml(text) ?? readMol(text) ?? readSketch(text);
}

/** Other programs also copy JSON: only with a picture it is a drawing. */
function readDrawing(json: string, needsPicture = true): ChemistryRecord | undefined {
  try {
    const { CDXML: data, SVG: svg, importRGroups } = JSON.parse(json) as Record<string, unknown>;
    const hasPicture = typeof svg === 'string' && !!svg;
    if (typeof data !== 'string' || (needsPicture && !hasPicture)) return undefined;
    return {
      type: 'cdxml',
      data,
      ...(hasPicture && { svg }),
      ...(importRGroups !== undefined && { importRGroups: !!importRGroups }),
    };
  } catch {
    return undefined;
  }
}

function readCdxml(text: string): ChemistryRecord | undefined {
  if (!/^\s*</.test(text) || !text.includes('<CDXML')) return undefined;
  const page = new DOMParser().parseFromString(text, 'application/xml');
  const isDrawing = !page.querySelector('parsererror') && page.getElementsByTagName('CDXML').length;
  return isDrawing ? { type: 'cdxml', data: text } : undefined;
}

const readMol = (text: string): ChemistryRecord | undefined =>
  MOL_START.test(text) && MOL.test(text) ? { type: 'mol', data: text } : undefined;

function readSketch(text: string): ChemistryRecord | undefined {
  if (!SKETCH_START.test(text)) return undefined;
  try {
    const data = Array.from(atob(text), (letter) => letter.charCodeAt(0));
    return data.length > 4 && data[3] === 4 ? { type: 'skc', data } : undefined;
  } catch {
    return undefined;
  }
}
