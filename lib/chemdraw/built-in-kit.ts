/** The built-in chemistry kit over Indigo, a program of 12 MB that is fetched at the first conversion. */
import createIndigo from 'indigo-ketcher/binaryWasm';
import wasmUrl from '../../node_modules/indigo-ketcher/indigo-ketcher-1.46.0.wasm?url';
import type { ChemistryKitEditor } from './chemistry-kit.ts';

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
    this.convert(cdxml, 'cdxml'); // fails when it cannot be read
    this.cdxml = cdxml;
  }
  setBase64CDX(cdx: string): void {
    this.cdxml = this.convert(cdx, 'cdxml');
  }
  /** A formula in text has no places for its atoms, and rings without single and double bonds. */
  setSMILES(smiles: string): void {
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
    return this.convert(this.cdxml, 'cdx');
  }
  getSVG(): string {
    const length = /<CDXML[^>]*\sBondLength="([\d.]+)"/.exec(this.cdxml)?.[1] ?? BOND_LENGTH;
    const options = { 'render-output-format': 'svg', 'render-bond-length': length, 'render-margins': '2, 2' };
    const picture = this.run(({ render }, settings) => render(this.cdxml, settings), options);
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
