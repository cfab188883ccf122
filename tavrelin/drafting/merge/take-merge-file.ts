/** A file dropped on the claims is merged, wherever between or in them it falls. Pictures go to the text. */
import { modifier } from 'ember-modifier';
import { validateMergeFile } from './file-merge.ts';

export const takeMergeFile = modifier(
  (element: HTMLElement, [isClaims, onFile]: [isClaims: (target: Element) => boolean, onFile: (file: File) => unknown]) => {
    const isOver = ({ target, dataTransfer }: DragEvent) => !!dataTransfer?.types.includes('Files') && isClaims(target as Element);
    const onDragover = (event: DragEvent) => {
      if (isOver(event)) event.preventDefault();
    };
    const onDrop = (event: DragEvent) => {
      const file = event.dataTransfer?.files[0];
      if (!file || !isOver(event) || !validateMergeFile(file)) return;
      event.preventDefault();
      event.stopPropagation();
      onFile(file);
    };
    // before the editor, which would put the file into the text
    element.addEventListener('dragover', onDragover, true);
    element.addEventListener('drop', onDrop, true);
    return () => {
      element.removeEventListener('dragover', onDragover, true);
      element.removeEventListener('drop', onDrop, true);
    };
  },
);
