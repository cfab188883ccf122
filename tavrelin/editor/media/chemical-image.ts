/** Draws pictures of chemical structures from their data, where a program for it is at hand. */
import type { ModelElement } from 'ckeditor5';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { bytesToBase64 } from '../../common/files/base64.ts';
import { sanitizeSvg } from '../../common/text/sanitize-html.ts';
import type { ChemicalDataImportConfig } from '../editor-config.ts';
import { mediaUrl } from '../media-url.ts';
import type { PasteHandlerConfig, StructureUploadResult } from '../paste-handler.ts';

/** Undefined when nothing here can draw it. Fails on data that cannot be read. */
export async function getChemicalImage(
  { isChemDrawJsEnabled, trackEvent, convertWithBiovia }: ChemicalDataImportConfig,
  kind: StructureUploadResult['type'],
  data: Uint8Array,
): Promise<File | undefined> {
  if (kind === 'biovia') {
    const converted = await convertWithBiovia?.(sketchOf(data), 'skc');
    return converted ? new File([converted.img as BlobPart], 'chem.png', { type: 'image/png' }) : undefined;
  }
  if (!isChemDrawJsEnabled) return undefined;
  const editor = new HiddenChemdrawEditor(trackEvent && (({ event }) => trackEvent(event)));
  try {
    const chemdraw = await editor.load();
    await chemdraw.setBase64CDX(bytesToBase64(data));
    return svgFile(await chemdraw.getSVG());
  } finally {
    editor.destroy();
  }
}

/** Cleaned, and as well-formed XML, which a picture in a file of its own must be. */
export function svgFile(markup: string, name = 'chem.svg'): File {
  const svg = sanitizeSvg(markup);
  if (!svg) throw new Error('The picture of a structure is no SVG');
  return new File([new XMLSerializer().serializeToString(svg)], name, { type: 'image/svg+xml' });
}

/** In the object of an Office document, a sketch stands behind a zero and its length; a picture of it follows. */
export function sketchOf(content: Uint8Array): Uint8Array {
  const view = new DataView(content.buffer, content.byteOffset, content.byteLength);
  const length = content.length > 8 && view.getUint32(0, true) === 0 ? view.getUint32(4, true) : 0;
  return length && length <= content.length - 8 ? content.subarray(8, 8 + length) : content;
}

/** Puts a picture drawn from the structure in the place of the one that came along with it. */
export async function onChemicalDataUploadComplete(
  { imageElement, data }: { readonly imageElement: ModelElement; readonly data: StructureUploadResult },
  { editor, createMediaFile }: PasteHandlerConfig,
): Promise<void> {
  const picture = await getChemicalImage(editor.config.get('chemicalDataImport') ?? {}, data.type, data.chemicalData);
  if (!picture) return;
  const src = mediaUrl(await createMediaFile(picture));
  // the user may have closed the text or deleted the picture meanwhile
  if (editor.state === 'destroyed' || !imageElement.isAttached() || imageElement.root.rootName === '$graveyard') return;
  editor.model.enqueueChange({ isUndoable: false }, (writer) => writer.setAttribute('src', src, imageElement));
}
