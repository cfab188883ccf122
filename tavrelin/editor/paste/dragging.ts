/**
 * What the engine leaves open when text is dragged: dropped at its own edge it stays untouched, else a hand that shakes
 * would amend a claim; and words that are moved or cut take one of the blanks around them along.
 */
import {
  ClipboardPipeline,
  DragDrop,
  ModelLivePosition,
  Plugin,
  priorities,
  type ClipboardContentInsertionEvent,
  type ModelLiveRange,
  type ViewDocumentClipboardInputEvent,
  type ViewDocumentClipboardOutputEvent,
  type ViewDocumentDragEndEvent,
} from 'ckeditor5';
import { closeGap } from './paste-spacing.ts';

interface EngineDragDrop {
  readonly _draggedRange: ModelLiveRange | null;
  _finalizeDragging(isMoved: boolean): void;
}

export class Dragging extends Plugin {
  static get pluginName() {
    return 'Dragging' as const;
  }
  static get requires() {
    return [ClipboardPipeline, DragDrop] as const;
  }

  init(): void {
    const { editing, model, plugins } = this.editor;
    const engine = plugins.get(DragDrop) as unknown as EngineDragDrop;
    if (!engine._finalizeDragging) throw new Error('Dragging does not fit this version of the engine.');
    // behind the engine, which has found the place by then
    this.listenTo<ViewDocumentClipboardInputEvent>(
      editing.view.document,
      'clipboardInput',
      (event, { dataTransfer, method, targetRanges }) => {
        const { _draggedRange: dragged } = engine;
        if (method !== 'drop' || !dragged || !targetRanges || !isMove(dataTransfer)) return;
        const { start: place } = editing.mapper.toModelRange(targetRanges[0]!);
        if (!place.isEqual(dragged.start) && !place.isEqual(dragged.end)) return;
        engine._finalizeDragging(false);
        event.stop();
      },
    );

    const pipeline = plugins.get(ClipboardPipeline);
    let old: ModelLivePosition | undefined;
    const hold = (isMoved: boolean) => {
      const { _draggedRange: dragged } = engine;
      old = dragged && isMoved ? ModelLivePosition.fromPosition(dragged.start, 'toPrevious') : undefined;
    };
    const close = () => {
      if (old) closeGap(this.editor, old.toPosition());
      old?.detach();
      old = undefined;
    };
    this.listenTo<ClipboardContentInsertionEvent>(
      pipeline,
      'contentInsertion',
      (_event, { dataTransfer, method }) => hold(method === 'drop' && isMove(dataTransfer)),
      { priority: priorities.lowest + 1 },
    );
    this.listenTo<ClipboardContentInsertionEvent>(pipeline, 'contentInsertion', close, { priority: 'lowest' });
    // what went to another text is taken out only when the dragging ends
    this.listenTo<ViewDocumentDragEndEvent>(
      editing.view.document,
      'dragend',
      (_event, { dataTransfer }) => {
        if (!engine._draggedRange || dataTransfer.isCanceled || dataTransfer.dropEffect !== 'move') return;
        model.change(() => {
          hold(true);
          engine._finalizeDragging(true);
          close();
        });
      },
      { priority: priorities.low + 1 },
    );
    this.listenTo<ViewDocumentClipboardOutputEvent>(
      editing.view.document,
      'clipboardOutput',
      (_event, { method }) => {
        const { document } = model;
        const { batch } = document.history.getOperations().at(-1) ?? {}; // one undo brings back all that was cut
        if (method === 'cut' && batch) model.enqueueChange(batch, () => closeGap(this.editor, document.selection.getFirstPosition()!));
      },
      { priority: 'lowest' },
    );
  }
}

const isMove = ({ effectAllowed }: { readonly effectAllowed: string }): boolean => ['all', 'copyMove'].includes(effectAllowed);
