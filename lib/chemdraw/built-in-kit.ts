/** The built-in chemistry kit over Indigo, a program of 12 MB that is fetched at the first conversion. */
import createIndigo from 'indigo-ketcher/binaryWasm';
import wasmUrl from '../../node_modules/indigo-ketcher/indigo-ketcher-1.46.0.wasm?url';
import { assertDrawable, type ChemistryKitEditor } from './chemistry-kit.ts';

type Indigo = Awaited<ReturnType<typeof createIndigo>>;
type Settings = Readonly<Record<string, string>>;

/** Points, when a drawing names none. */
const BOND_LENGTH = '30';

let indigo: Promise<Indigo> | undefined;

export async function createBuiltInEditor(): Promise<ChemistryKitEditor> {
  indigo ??= createIndigo({ locateFile: () => wasmUrl }).catch((error) => {
    indigo = undefined;
    throw error;
  });
  return new BuiltInEditor(await indigo);
}

class BuiltInEditor implements ChemistryKitEditor {
  private readonly indigo: Indigo;
  private cdxml = '';

  constructor(indigo: Indigo) {
    this.indigo = indigo;
  }

  setCDXML(cdxml: string): void {
    assertDrawable(cdxml);
    this.convert(readable(cdxml), 'cdxml'); // fails when it cannot be read
    this.cdxml = cdxml;
  }
  setBase64CDX(cdx: string): void {
    try {
      this.cdxml = this.convert(cdx, 'cdxml');
    } catch {
      this.cdxml = this.convert(withoutOrders(cdx), 'cdxml');
    }
  }
  /** A formula in text has no places for its atoms, and rings without single and double bonds. */
  setSMILES(smiles: string): void {
    // one that was cut off within a branch would be read as another compound
    if (smiles.split('(').length !== smiles.split(')').length) throw new Error('The formula ends within a branch');
    const placed = this.run(({ layout }, settings) => layout(smiles, 'molfile', settings));
    this.cdxml = this.run(({ dearomatize }, settings) => dearomatize(placed, 'cdxml', settings));
  }
  isEmpty(): boolean {
    return !/<n\s/.test(this.cdxml);
  }
  getCDXML(): string {
    return this.cdxml;
  }
  getBase64CDX(): string {
    return this.convert(readable(this.cdxml), 'cdx');
  }
  getSVG(): string {
    const length = /<CDXML[^>]*\sBondLength="([\d.]+)"/.exec(this.cdxml)?.[1] ?? BOND_LENGTH;
    const options = { 'render-output-format': 'svg', 'render-bond-length': length, 'render-margins': '2, 2' };
    const picture = this.run(({ render }, settings) => render(readable(this.cdxml), settings), options);
    return new TextDecoder().decode(Uint8Array.from(atob(picture), (letter) => letter.charCodeAt(0)));
  }

  private convert(structure: string, format: string): string {
    return this.run(({ convert }, settings) => convert(structure, format, settings));
  }

  /** The kit throws texts, and keeps its settings until they are deleted. */
  private run(action: (indigo: Indigo, settings: unknown) => string, options: Settings = {}): string {
    const settings = new this.indigo.MapStringString();
    try {
      for (const [name, value] of Object.entries(options)) settings.set(name, value);
      return action(this.indigo, settings);
    } catch (error) {
      throw error instanceof Error ? error : new Error(String(error));
    } finally {
      settings.delete();
    }
  }
}

/**
 * Two lists tell in which order bonds hang on an abbreviation. Indigo refuses files in which they differ in length, as they do in
 * many patents; without them it reads all the rest.
 */
const readable = (cdxml: string): string => cdxml.replace(/ (?:BondOrdering|ConnectionOrder)="[^"]*"/g, '');

const CDX_HEADER = 22;
const CDX_OBJECT = 0x8000;
const CDX_ORDERS = [0x0431, 0x0505];

/** Each piece begins with its kind: an object, which has an id, its end, or a property, which has a length. */
function withoutOrders(cdx: string): string {
  const bytes = atob(cdx);
  const numberAt = (at: number) => bytes.charCodeAt(at) + 0x100 * bytes.charCodeAt(at + 1);
  let kept = bytes.slice(0, CDX_HEADER);
  for (let start = CDX_HEADER, end = 0; start + 1 < bytes.length; start = end) {
    const kind = numberAt(start);
    const length = numberAt(start + 2);
    if (!kind) end = start + 2;
    else if (kind >= CDX_OBJECT) end = start + 6;
    else end = length < 0xffff ? start + 4 + length : start + 8 + numberAt(start + 4) + 0x10000 * numberAt(start + 6);
    if (!CDX_ORDERS.includes(kind)) kept += bytes.slice(start, end);
  }
  return btoa(kept);
}
