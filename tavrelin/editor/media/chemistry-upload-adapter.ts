/** Stores pasted pictures, with the structure that may come along with one. */
import type { ViewElement } from 'ckeditor5';
import { CHEMICAL_DATA_HASH_ATTRIBUTE, mediaUrl } from '../media-url.ts';
import type { ImageUploadResult, PasteHandler, PasteHandlerConfig } from '../paste-handler.ts';

/** Both are data URLs. It carries the picture from the moment of pasting to the upload. */
interface PastedImage {
  readonly imageSrc: string;
  readonly chemSrc?: string;
}

const NOTE_TYPE = 'application/json';

export class ChemistryUploadAdapter implements PasteHandler<ImageUploadResult> {
  /** Other addresses than data URLs are never loaded: they could name the user's files. */
  onPastedImage(image: ViewElement): File | undefined {
    const imageSrc = image.getAttribute('src');
    if (!imageSrc?.startsWith('data:')) return undefined;
    const chemSrc = [image.parent, image]
      .map((item) => (item?.is('element') ? item.getAttribute(CHEMICAL_DATA_HASH_ATTRIBUTE) : undefined))
      .find((source) => source?.startsWith('data:'));
    const note: PastedImage = { imageSrc, ...(chemSrc && { chemSrc }) };
    return new File([JSON.stringify(note)], 'image-data.json', { type: NOTE_TYPE });
  }

  canUpload(): boolean {
    return true;
  }

  async upload(file: File, { createMediaFile }: PasteHandlerConfig): Promise<ImageUploadResult> {
    const note = file.type === NOTE_TYPE ? (JSON.parse(await file.text()) as PastedImage) : undefined;
    const picture = note ? await fileOfDataUrl(note.imageSrc, (type) => `image.${type.replace('image/', '')}`) : file;
    const result = { default: mediaUrl(await createMediaFile(await withSvgWidth(picture))) };
    if (!note?.chemSrc) return result;
    const structure = await fileOfDataUrl(note.chemSrc, (type) => `chem-data.${structureExtensions[type] ?? 'skc'}`);
    return { ...result, chemUrl: mediaUrl(await createMediaFile(structure)) };
  }

  onUploadComplete(
    { imageElement, data }: Parameters<NonNullable<PasteHandler<ImageUploadResult>['onUploadComplete']>>[0],
    { editor }: PasteHandlerConfig,
  ): boolean {
    editor.model.change((writer) => {
      writer.setAttributes({ src: data.default, ...(data.chemUrl && { chemdrawSrc: data.chemUrl }) }, imageElement);
    });
    return true;
  }
}

const structureExtensions: Readonly<Record<string, string>> = { 'application/xml': 'cdxml', 'chemical/cdx': 'cdx' };

export async function fileOfDataUrl(url: string, nameOf: (type: string) => string): Promise<File> {
  const content = await (await fetch(url)).blob();
  return new File([content], nameOf(content.type), { type: content.type });
}

async function withSvgWidth(file: File): Promise<File> {
  if (file.type !== 'image/svg+xml') return file;
  return new File([fixSvgWidth(new Uint8Array(await file.arrayBuffer())) as BlobPart], file.name, { type: file.type });
}

/** Browsers draw a picture without a width as wide as the page. */
export function fixSvgWidth(bytes: Uint8Array): Uint8Array {
  const page = new DOMParser().parseFromString(new TextDecoder().decode(bytes), 'text/html');
  const svg = page.querySelector('svg');
  if (!svg || svg.hasAttribute('width')) return bytes;
  const width = Number(
    svg
      .getAttribute('viewBox')
      ?.trim()
      .split(/[\s,]+/)[2],
  );
  svg.setAttribute('width', String(width || 100));
  return new TextEncoder().encode(new XMLSerializer().serializeToString(svg));
}
