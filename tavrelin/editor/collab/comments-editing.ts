/** Comment markers `comment:<thread id>`, stored as comment-start and comment-end. */
import { Command, Plugin, uid, type Editor } from 'ckeditor5';
import { markerThreadId } from '../marker-names.ts';
import { CommentsRepository } from './comments-repository.ts';
import { storeMarkersAsElements } from './marker-data.ts';

/**
 * Marks the selection. A new thread is stored with its first comment, and so is its mark: a comment that is never written leaves
 * nothing behind. Who names a thread stores it.
 */
export class AddCommentThreadCommand extends Command {
  /** Text that may only be read can still be commented on. */
  constructor(editor: Editor) {
    super(editor);
    this.affectsData = false;
  }
  override refresh(): void {
    const { document } = this.editor.model;
    this.isEnabled = !document.selection.isCollapsed;
  }
  override execute({ threadId }: { threadId?: string } = {}): string {
    const { model } = this.editor,
      id = threadId ?? uid(),
      name = `comment:${id}`,
      range = model.document.selection.getFirstRange()!;
    model.change((writer) => {
      if (model.markers.has(name)) writer.updateMarker(name, { range });
      else writer.addMarker(name, { range, usingOperation: true, affectsData: !!threadId });
    });
    return id;
  }
}

export class CommentsEditing extends Plugin {
  static get pluginName() {
    return 'CommentsEditing' as const;
  }
  static get requires() {
    return [CommentsRepository] as const;
  }

  private activeThreadId: string | undefined;

  get channelId(): string {
    return this.editor.config.get('collaboration')?.channelId ?? '';
  }

  init(): void {
    const { editor } = this,
      repository = editor.plugins.get(CommentsRepository);
    editor.data.once('init', () => repository.channels.add(this.channelId), { priority: 'highest' }); // known only then
    storeMarkersAsElements(editor, 'comment');
    editor.conversion.for('editingDowncast').markerToHighlight({
      model: 'comment',
      view: ({ markerName }) => {
        const threadId = markerThreadId(markerName);
        return {
          classes: threadId === this.activeThreadId ? ['comment', 'is-active'] : 'comment',
          attributes: { 'data-comment': threadId },
        };
      },
    });
    editor.commands.add('addCommentThread', new AddCommentThreadCommand(editor as Editor));
    this.listenTo(repository, 'change', (_event, { channelId, threadId, isRemoved }) => {
      if (channelId !== this.channelId) return;
      if (isRemoved) this.removeMarker(threadId);
      else this.saveMarker(threadId);
    });
  }

  /** Draws the words of this thread stronger than those of others. */
  activateThread(threadId: string | undefined): void {
    const { editing, model } = this.editor;
    const changed = [this.activeThreadId, threadId];
    if (changed[0] === changed[1]) return;
    this.activeThreadId = threadId;
    for (const marker of [...model.markers.getMarkersGroup('comment')])
      if (changed.includes(markerThreadId(marker.name))) editing.reconvertMarker(marker);
  }

  private saveMarker(threadId: string): void {
    const { model } = this.editor;
    const marker = model.markers.get(`comment:${threadId}`);
    if (marker && !marker.affectsData)
      model.enqueueChange({ isUndoable: false }, (writer) => writer.updateMarker(marker, { affectsData: true }));
  }

  /** Not undoable: undo would bring back a marker without its thread. */
  private removeMarker(threadId: string): void {
    const { model } = this.editor,
      name = `comment:${threadId}`;
    if (model.markers.has(name)) model.enqueueChange({ isUndoable: false }, (writer) => writer.removeMarker(name));
  }
}
