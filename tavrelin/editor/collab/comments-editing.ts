/** Comment markers `comment:<thread id>`, stored as comment-start and comment-end. */
import { Command, Plugin, uid, type Editor } from 'ckeditor5';
import { CommentsRepository } from './comments-repository.ts';
import { storeMarkersAsElements } from './marker-data.ts';

/** Marks the selection. The thread itself is stored with its first comment, so a cancelled comment leaves nothing behind. */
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
  override execute({ threadId = uid() }: { threadId?: string } = {}): string {
    const { model } = this.editor,
      name = `comment:${threadId}`,
      range = model.document.selection.getFirstRange()!;
    model.change((writer) => {
      if (model.markers.has(name)) writer.updateMarker(name, { range });
      else writer.addMarker(name, { range, usingOperation: true, affectsData: true });
    });
    return threadId;
  }
}

export class CommentsEditing extends Plugin {
  static get pluginName() {
    return 'CommentsEditing' as const;
  }
  static get requires() {
    return [CommentsRepository] as const;
  }

  get channelId(): string {
    return this.editor.config.get('collaboration')?.channelId ?? '';
  }

  init(): void {
    const { editor } = this,
      repository = editor.plugins.get(CommentsRepository);
    repository.channels.add(this.channelId);
    storeMarkersAsElements(editor, 'comment');
    editor.conversion.for('editingDowncast').markerToHighlight({
      model: 'comment',
      view: ({ markerName }) => ({ classes: 'comment', attributes: { 'data-comment': markerName.split(':')[1]! } }),
    });
    editor.commands.add('addCommentThread', new AddCommentThreadCommand(editor as Editor));
    this.listenTo(repository, 'change', (_event, { channelId, threadId, isRemoved }) => {
      if (isRemoved && channelId === this.channelId) this.removeMarker(threadId);
    });
  }

  /** Not undoable: undo would bring back a marker without its thread. */
  private removeMarker(threadId: string): void {
    const { model } = this.editor,
      name = `comment:${threadId}`;
    if (model.markers.has(name)) model.enqueueChange({ isUndoable: false }, (writer) => writer.removeMarker(name));
  }
}
