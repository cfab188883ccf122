/** Drawing elements on the system clipboard, in a format of our own. */
import { captureException } from '../../common/report.ts';
import { fileOfDataUrl } from '../../editor/media/chemistry-upload-adapter.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import { copyElementsToJson, type ClipboardImage, type DrawingClipboard } from './drawing-clipboard.ts';
import { trackPasteCellsOperation } from './paste-cells.ts';
import type { UndoStack } from './undo-stack.ts';

export const CLIPBOARD_CONTENT_TYPE = 'application/x-qv-drawing-elements';
/** As the page's clipboard names a format of a program's own. */
export const CLIPBOARD_FORMAT = `web ${CLIPBOARD_CONTENT_TYPE}`;

/** Never rejects. False when nothing was written: then Cut must not delete. */
export async function copyDrawingElementsToClipboard(
  elements: readonly ElementCell[],
  { media }: Pick<DrawingDocument, 'media'>,
  figure: Figure,
): Promise<boolean> {
  try {
    const hashes = new Set(elements.flatMap(({ imageData, originalImageData }) => [imageData?.hash, originalImageData?.hash]));
    const images = [...hashes].flatMap((hash) => {
      const file = hash && media.getMediaFile(hash);
      return file ? { url: file.dataUrl as ClipboardImage['url'], name: file.filename } : [];
    });
    const record: DrawingClipboard = { ...copyElementsToJson(figure, elements), images };
    const blob = new Blob([JSON.stringify(record)], { type: CLIPBOARD_CONTENT_TYPE });
    await navigator.clipboard.write([new ClipboardItem({ [CLIPBOARD_FORMAT]: blob })]);
    return true;
  } catch (error) {
    captureException(error);
    return false;
  }
}

/** One undo step. False when the clipboard holds something else. */
export async function pasteDrawingElements(
  services: DrawingDocument,
  figure: Figure,
  undoStack: UndoStack,
  linkCellsToSource: boolean,
): Promise<boolean> {
  const item = (await navigator.clipboard.read()).find(({ types }) => types.includes(CLIPBOARD_FORMAT));
  if (!item) return false;
  const record = JSON.parse(await (await item.getType(CLIPBOARD_FORMAT)).text()) as DrawingClipboard;
  for (const image of record.images ?? []) await restoreImage(image, services);
  undoStack.add(trackPasteCellsOperation(figure, record, { services, linkCellsToSource }));
  return true;
}

/** Any other address could read the user's files, or tell somebody of the document. */
async function restoreImage({ url, name }: ClipboardImage, { media }: DrawingDocument): Promise<void> {
  try {
    if (!/^data:image\//i.test(url)) throw new Error('Not a picture');
    await media.createMediaFile(await fileOfDataUrl(url, () => name));
  } catch (error) {
    captureException('Failed to restore drawing image on paste', { error });
  }
}
