/**
 * Structures copied in Word. The HTML has a picture, the object behind it by an id, and names the file in which all copied objects lie:
 * `<img src="file:///…"> … <o:OLEObject ProgID="ChemDraw.Document" ObjectID="_1"></o:OLEObject>`.
 */
import type { ModelElement, ViewElement } from 'ckeditor5';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { readClipboardFile, readClipboardPicture } from '../../common/clipboard-file.ts';
import { readOleStream } from '../../common/ole-file.ts';
import { captureException } from '../../common/report.ts';
import { mediaUrl } from '../media-url.ts';
import type { PasteHandler, PasteHandlerConfig, UploadResult } from '../paste-handler.ts';
import { convertOleObjectToChemistry, sketchOf } from './convert-ole-object.ts';
import { fileOfDataUrl } from './chemistry-upload-adapter.ts';

const OLE_OBJECT_TYPE = 'application/x-qv-ole-object';

type Kind = 'chemdraw' | 'biovia';

/** From the moment of pasting to the upload. */
interface PastedObject {
  readonly type: Kind;
  readonly objectId: string;
  /** Address of the file with the objects. */
  readonly objectsPath: string;
  readonly imagePath: string;
  /** Pixels. */
  readonly width?: number;
}

interface StructureUpload extends UploadResult {
  readonly chemicalDataHash: string;
  readonly width?: number;
}

const kindOf = (object: string): Kind | undefined =>
  object.includes('ChemDraw') ? 'chemdraw' : object.includes('MDLDrawOLE') ? 'biovia' : undefined;

export class ChemicalOleUploadAdapter implements PasteHandler<StructureUpload> {
  onPastedImage(image: ViewElement, html: string, { imageIdx }: { readonly imageIdx: number }): File | undefined {
    if (!kindOf(html)) return undefined;
    const images = [...html.matchAll(/<img\b[^>]*>/gi)].slice(imageIdx, imageIdx + 2);
    const object = images[0] && /<o:OLEObject\b[^]*?<\/o:OLEObject>/i.exec(html.slice(images[0].index, images[1]?.index))?.[0];
    const type = kindOf(object ?? '');
    const objectId = /\bObjectID="([^"]+)"/i.exec(object ?? '')?.[1];
    const link = new DOMParser().parseFromString(html, 'text/html').querySelector('[rel="OLE-Object-Data"]');
    const objectsPath = link?.getAttribute('href');
    const imagePath = image.getAttribute('src');
    if (!type || !objectId || !objectsPath || !imagePath) return undefined;
    const width = parseInt(image.getAttribute('width') ?? '', 10);
    const pasted: PastedObject = { type, objectId, objectsPath, imagePath, ...(width && { width }) };
    return new File([JSON.stringify(pasted)], 'ole-object.json', { type: OLE_OBJECT_TYPE });
  }

  canUpload(file: File): boolean {
    return file.type === OLE_OBJECT_TYPE;
  }

  /** The picture is drawn anew where a program for it is at hand; else Word's own stays. */
  async upload(file: File, { editor, createMediaFile }: PasteHandlerConfig): Promise<StructureUpload> {
    const { type, objectId, objectsPath, imagePath, width } = JSON.parse(await file.text()) as PastedObject;
    const object = await readObject(objectsPath, objectId);
    const { isChemDrawJsEnabled, convertWithBiovia } = editor.config.get('chemicalDataImport') ?? {};
    const kit = new HiddenChemdrawEditor();
    try {
      const archive = { file: () => ({ bytes: async () => object ?? new Uint8Array() }) };
      const getChemDrawEditor = isChemDrawJsEnabled ? () => kit.load() : undefined;
      const converted = object && (await convertOleObjectToChemistry(archive, objectId, { getChemDrawEditor, convertWithBiovia }));
      const picture = converted?.imgFile ?? (await readPicture(imagePath));
      const structure = converted?.chemFile ?? nativeFile(type, object && readOleStream(object, 'contents'));
      if (!picture) captureException('Unable to retrieve image data for ole object.', { imagePath, type });
      if (!picture || !structure) return { default: picture ? mediaUrl(await createMediaFile(picture)) : '', chemicalDataHash: '' };
      const [src, data] = [await createMediaFile(picture), await createMediaFile(structure)].map(mediaUrl) as [string, string];
      return { default: src, chemicalDataHash: data, ...(width && { width }) };
    } finally {
      kit.destroy();
    }
  }

  onUploadComplete(
    { data, imageElement }: { readonly data: StructureUpload; readonly imageElement: ModelElement },
    { editor }: PasteHandlerConfig,
  ): boolean {
    if (!data.chemicalDataHash || !data.default) return false;
    const { default: src, chemicalDataHash: chemdrawSrc, width } = data;
    editor.model.change((writer) => writer.setAttributes({ src, chemdrawSrc, ...(width && { resizedWidth: `${width}px` }) }, imageElement));
    return true;
  }
}

/** Behind four bytes, each object is packed. */
async function readObject(url: string, objectId: string): Promise<Uint8Array | undefined> {
  const all = await readClipboardFile(url);
  const packed = all && readOleStream(all.bytes, objectId);
  if (!packed || packed.length <= 4) return undefined;
  const unpacked = new Blob([packed.slice(4) as BlobPart]).stream().pipeThrough(new DecompressionStream('deflate'));
  return new Uint8Array(await new Response(unpacked).arrayBuffer());
}

async function readPicture(path: string): Promise<File | undefined> {
  const nameOf = (type: string) => `chem.${type.replace('image/', '')}`;
  if (/^data:image\//i.test(path)) return fileOfDataUrl(path, nameOf);
  const picture = await readClipboardPicture(path);
  return picture && new File([picture.bytes as BlobPart], nameOf(picture.type), { type: picture.type });
}

function nativeFile(type: Kind, content: Uint8Array | undefined): File | undefined {
  if (!content) return undefined;
  if (type === 'chemdraw') return new File([content as BlobPart], 'chemdraw.cdx', { type: 'chemical/cdx' });
  return new File([sketchOf(content) as BlobPart], 'bioviadraw.skc', { type: 'chemical/x-mdl-isis' });
}
