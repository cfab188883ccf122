/** Compounds from a table of Excel, pasted or in a file: internal reference, structure (a picture, a SMILES text or both), weight, name. */
import { HiddenChemdrawEditor } from '../../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { readClipboardPicture } from '../../../common/files/clipboard-file.ts';
import { captureException } from '../../../common/report.ts';
import shellBridge from '../../../common/shell-bridge.ts';
import { XlsxWorkbook, type CellImage } from '../../../common/files/xlsx-workbook.ts';
import { svgFile } from '../../../editor/media/chemical-image.ts';

export interface ImportedCompound {
  readonly internalReference: string;
  readonly weight: string;
  readonly name: string;
  readonly imageFile?: File | undefined;
  /** Pixels. */
  readonly imageWidth?: string | undefined;
  readonly cdxmlFile?: File | undefined;
  /** There was a picture, but a damaged one or of no kind that can be shown. */
  readonly unsupportedStructureImage: boolean;
  /** "cell B5". */
  readonly structurePlace: string;
}

/** A row before its structure is drawn. */
interface TableRow {
  readonly structurePlace: string;
  readonly texts: readonly [internalReference: string, smiles: string, weight: string, name: string];
  readonly getImage: () => Promise<{
    readonly file?: File | undefined;
    readonly width?: string | undefined;
    readonly isUnsupported?: boolean;
  }>;
}

type Progress = (current: number, total: number) => Promise<unknown>;

export function readPastedTable(html: string): readonly TableRow[] {
  const table = new DOMParser().parseFromString(html, 'text/html').querySelector('tbody');
  if (!table) throw new Error('No table found in pasted data');
  return Array.from(table.children, ({ children }, index) => ({
    structurePlace: `row ${index + 1}`,
    texts: [0, 1, 2, 3].map((index) => children[index]?.textContent.trim() ?? '') as unknown as TableRow['texts'],
    async getImage() {
      const image = children[1]?.querySelector('img');
      const picture = await readClipboardPicture(image?.getAttribute('src') ?? '');
      const file = picture && new File([picture.bytes as BlobPart], 'img.png', { type: picture.type });
      return { file, width: image?.getAttribute('width') ?? undefined };
    },
  }));
}

export async function readTableFile(file: Blob): Promise<readonly TableRow[]> {
  const workbook = await XlsxWorkbook.fromFile(file);
  return workbook.rows.flatMap(({ number, cells }) => {
    const texts = ['A', 'B', 'C', 'D'].map((column) => cells.get(column)?.text.trim() ?? '') as unknown as TableRow['texts'];
    if (!texts[0]) return [];
    const getImage = async () => {
      const image = await workbook.getImageForCell('B', number);
      const picture = image && (await showable(image));
      return { file: picture, isUnsupported: !!image && !picture };
    };
    return [{ structurePlace: `cell B${number}`, texts, getImage }];
  });
}

/** Metafiles are converted where the system can. */
async function showable({ data, ext, type }: CellImage): Promise<File | undefined> {
  if (type) return new File([data as BlobPart], `img${ext}`, { type });
  if (!['.emf', '.wmf', '.tmp'].includes(ext)) return undefined;
  const png = await shellBridge.invokeIpcCommand('convertEmfToPng', data, ext === '.tmp' ? '.emf' : ext);
  return png ? new File([png as BlobPart], 'img.png', { type: 'image/png' }) : undefined;
}

/** One row after the other, so that the user sees how far it is. A picture that fails costs only itself. */
export async function drawCompounds(
  rows: readonly TableRow[],
  onProgress: Progress,
  trackEvent: ConstructorParameters<typeof HiddenChemdrawEditor>[0],
): Promise<readonly ImportedCompound[]> {
  const editor = new HiddenChemdrawEditor(trackEvent);
  const compounds: ImportedCompound[] = [];
  try {
    for (const { texts, getImage, structurePlace } of rows) {
      const [internalReference, smiles, weight, name] = texts;
      const image = await getImage().catch((error: unknown) => {
        captureException(error);
        return {} as Awaited<ReturnType<TableRow['getImage']>>;
      });
      const picture = image.file && (await canBeShown(image.file)) ? image.file : undefined;
      const drawn = smiles ? await drawSmiles(editor, smiles, !picture) : {};
      const imageFile = picture ?? drawn.svg;
      const unsupportedStructureImage = !imageFile && (!!image.isUnsupported || !!image.file);
      compounds.push({
        internalReference,
        weight,
        name,
        imageFile,
        imageWidth: image.width,
        cdxmlFile: drawn.cdxml,
        unsupportedStructureImage,
        structurePlace,
      });
      await onProgress(compounds.length, rows.length);
    }
  } finally {
    editor.destroy();
  }
  return compounds;
}

async function canBeShown(file: File): Promise<boolean> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  const isSound = await image.decode().then(
    () => true,
    () => false,
  );
  URL.revokeObjectURL(image.src);
  return isSound;
}

async function drawSmiles(editor: HiddenChemdrawEditor, smiles: string, needsPicture: boolean): Promise<{ cdxml?: File; svg?: File }> {
  const drawing = editor.chemdraw ?? (await editor.load());
  try {
    await drawing.setSMILES(smiles);
  } catch {
    return {}; // any text may stand there
  }
  try {
    const cdxml = new File([await drawing.getCDXML()], 'chem.cdxml', { type: 'application/xml' });
    if (!needsPicture) return { cdxml };
    return { cdxml, svg: svgFile(await drawing.getSVG(), 'img.svg') };
  } catch (error) {
    captureException(error);
    return {};
  }
}
