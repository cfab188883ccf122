/** Gives an element a part of its picture. The whole picture stays in the document, and every later crop begins with it. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { Size } from '../cells/cell-attributes.ts';
import type { Figure } from '../figures/figure.ts';
import { setWithUndo } from './property-host.ts';
import type { UndoStack } from './undo-stack.ts';

export interface CropHost {
  readonly services: Pick<DrawingDocument, 'media'>;
  readonly undoStack: UndoStack;
  readonly figure: Figure;
}

export async function cropElementImage({ services, undoStack, figure }: CropHost, element: ElementCell, cropped: HTMLCanvasElement) {
  const blob = await new Promise<Blob | null>((done) => cropped.toBlob(done, 'image/png'));
  if (!blob) throw new Error('The cropped picture could not be made');
  const hash = await services.media.createMediaFile(new File([blob], 'cropped.png', { type: blob.type }));
  const { width, height } = cropped;
  setWithUndo(undoStack, figure, [element], {
    originalImageData: element.originalImageData ?? element.imageData,
    imageData: { hash, width, height },
    size: fitInto(element.size, cropped),
  });
}

/** One side stays, the other follows the picture. */
function fitInto({ width, height }: Size, picture: Size): Size {
  const [w, h] = [(picture.width * height) / picture.height, (picture.height * width) / picture.width];
  return w < h ? { width: w, height } : { width, height: h };
}
