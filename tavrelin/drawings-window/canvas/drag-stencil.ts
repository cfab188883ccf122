/** Begins the drag of a stencil: the stencil itself follows the pointer, not a picture of the button. */
import type { SheetPaper } from '../../drawings/canvas/sheet-paper.ts';
import type { StickySettings } from '../../drawings/figures/sticky-settings.ts';
import { canvasDropTypes } from '../drag-data.ts';
import { StencilDragImage } from './stencil-drag-image.ts';

export function dragStencil(paper: SheetPaper, stickySettings: StickySettings, name: string, event: DragEvent): void {
  event.dataTransfer!.setData(canvasDropTypes.stencil, name);
  event.dataTransfer!.setDragImage(document.createElement('div'), 0, 0);
  const preview = new StencilDragImage(name, paper, stickySettings, false);
  const follow = ({ clientX, clientY }: DragEvent) => preview.positionDragImage(clientX, clientY);
  document.addEventListener('dragover', follow);
  const end = () => {
    document.removeEventListener('dragover', follow);
    preview.destroy();
  };
  event.target!.addEventListener('dragend', end, { once: true });
}
