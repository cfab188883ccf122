/**
 * Structures copied in Word. The HTML has a picture, the object behind it by an id, and names the file in which all copied objects lie:
 * `<img src="file:///…"> … <o:OLEObject ProgID="ChemDraw.Document" ObjectID="_1"></o:OLEObject>`.
 */
import type { ModelElement, ViewElement } from 'ckeditor5';
import { readClipboardFile, readClipboardPicture } from '../../common/files/clipboard-file.ts';
import { readOleStream } from '../../common/files/ole-file.ts';
import { captureException } from '../../common/report.ts';
import { mediaUrl } from '../media-url.ts';
import type { PasteHandler, PasteHandlerConfig, StructureUploadResult } from '../paste-handler.ts';
import { getChemicalImage, sketchOf, svgFile } from './chemical-image.ts';
import { fileOfDataUrl } from './chemistry-upload-adapter.ts';

const OLE_OBJECT_TYPE = 'application/x-qv-ole-object';

type Kind = StructureUploadResult['type'];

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

const kindOf = (object: string): Kind | undefined =>
  object.includes('ChemDraw') ? 'chemdraw' : object.includes('MDLDrawOLE') ? 'biovia' : undefined;

export class ChemicalOleUploadAdapter implements PasteHandler<StructureUploadResult> {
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

  /** With Word's own picture, which another one may follow. What pages cannot show is drawn at once. */
  async upload(file: File, { editor, createMediaFile }: PasteHandlerConfig): Promise<StructureUploadResult> {
    const { type, objectId, objectsPath, imagePath, width } = JSON.parse(await file.text()) as PastedObject;
    const chemicalData = (await readStructure(objectsPath, objectId)) ?? new Uint8Array();
    const settings = editor.config.get('chemicalDataImport') ?? {};
    const draw = () => getChemicalImage(settings, type, chemicalData).catch((error: unknown) => void captureException(error));
    const picture = (await readPicture(imagePath)) ?? (chemicalData.length ? await draw() : undefined);
    if (!picture) captureException('Unable to retrieve image data for ole object.', { imagePath, type });
    const store = async (stored: File | undefined) => (stored ? mediaUrl(await createMediaFile(stored)) : '');
    const src = await store(picture);
    const chemicalDataHash = picture && chemicalData.length ? await store(nativeFile(type, chemicalData)) : '';
    return { default: src, chemicalDataHash, chemicalData, type, ...(width && { width }) };
  }

  onUploadComplete(
    upload: { readonly data: StructureUploadResult; readonly imageElement: ModelElement },
    config: PasteHandlerConfig,
  ): boolean {
    const { data, imageElement } = upload;
    const { editor } = config;
    if (!data.chemicalDataHash || !data.default) return false;
    const { default: src, chemicalDataHash: chemdrawSrc, width } = data;
    editor.model.change((writer) => writer.setAttributes({ src, chemdrawSrc, ...(width && { resizedWidth: `${width}px` }) }, imageElement));
    editor.config.get('chemicalDataImport')?.onChemicalImageUploadComplete?.(upload, config);
    return true;
  }
}

/** Behind four bytes, each object is packed. */
async function readStructure(url: string, objectId: string): Promise<Uint8Array | undefined> {
  const all = await readClipboardFile(url);
  const packed = all && readOleStream(all.bytes, objectId);
  if (!packed || packed.length <= 4) return undefined;
  const unpacked = new Blob([packed.slice(4) as BlobPart]).stream().pipeThrough(new DecompressionStream('deflate'));
  return readOleStream(new Uint8Array(await new Response(unpacked).arrayBuffer()), 'contents');
}

async function readPicture(path: string): Promise<File | undefined> {
  const nameOf = (type: string) => `chem.${type.replace('image/', '')}`;
  if (/^data:image\//i.test(path)) {
    const file = await fileOfDataUrl(path, nameOf);
    return file.type === 'image/svg+xml' ? svgFile(await file.text()) : file;
  }
  const picture = await readClipboardPicture(path);
  return picture && new File([picture.bytes as BlobPart], nameOf(picture.type), { type: picture.type });
}

function nativeFile(type: Kind, content: Uint8Array): File {
  if (type === 'chemdraw') return new File([content as BlobPart], 'chemdraw.cdx', { type: 'chemical/cdx' });
  return new File([sketchOf(content) as BlobPart], 'bioviadraw.skc', { type: 'chemical/x-mdl-isis' });
}
