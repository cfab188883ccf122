/**
 * Backspace and Delete in an empty paragraph beside a table or picture select that object and take the paragraph away.
 * The engine does so with the bare writer: one that was there before would be gone for good, so its break is marked instead.
 */
import { Users } from './users.ts';
import type { TrackChangesEditing } from './track-changes-editing.ts';
import { isTextBlock } from '../fields/model-text.ts';

interface DeleteEvent {
  readonly direction: 'forward' | 'backward';
  preventDefault(): void;
}

export function recordDeletionBesideObjects(tracking: TrackChangesEditing): void {
  const { editor } = tracking;
  const { model } = editor;
  const onDelete = (event: { stop(): void }, data: DeleteEvent) => {
    const { direction } = data;
    const caret = model.document.selection.anchor!;
    const block = caret.parent;
    if (!tracking.isRecording || !model.document.selection.isCollapsed || !isTextBlock(model, block) || !block.isEmpty) return;
    const isNew = tracking.getSuggestions().some(({ type, authorId, range: { start, end } }) => {
      const isMine = type === 'insertion' && authorId === editor.plugins.get(Users).me.id;
      return isMine && start.isBefore(caret) && start.parent !== block && !end.isBefore(caret);
    });
    const [next, other] = direction === 'forward' ? [block.nextSibling, block.previousSibling] : [block.previousSibling, block.nextSibling];
    if (isNew || !next?.is('element') || !model.schema.isObject(next)) return;
    event.stop();
    data.preventDefault();
    model.change((writer) => {
      if (isTextBlock(model, other)) {
        const there = writer.createPositionAt(other, direction === 'forward' ? 'end' : 0);
        const range = direction === 'forward' ? writer.createRange(there, caret) : writer.createRange(caret, there);
        model.deleteContent(writer.createSelection(range), { doNotFixSelection: true });
      }
      writer.setSelection(next, 'on');
    });
  };
  tracking.listenTo(editor.editing.view.document, 'delete', onDelete as never, { context: '$root', priority: 'high' } as never);
}
