/** Comments travel with copied text. The pasted text gets threads of its own, with copies of the comments. */
import { Plugin, uid } from 'ckeditor5';
import { commentMarkerName, markerThreadId } from '../marker-names.ts';
import { MarkerPlaceholders } from '../markers/marker-placeholders.ts';
import { CommentsRepository } from './comments-repository.ts';

export class CommentsClipboard extends Plugin {
  static get requires() {
    return [CommentsRepository, MarkerPlaceholders] as const;
  }

  init(): void {
    this.editor.plugins.get(MarkerPlaceholders).addMarkerConfig({
      prefix: 'comment',
      behavior: 'keep',
      onRestoreMarker: (name) => this.copyThread(markerThreadId(name)),
    });
  }

  /** Nothing for a thread of another document: its comments did not come along. */
  private copyThread(oldId: string): string | null {
    const { config, plugins } = this.editor;
    const repository = plugins.get(CommentsRepository);
    const channelId = config.get('collaboration')?.channelId ?? '';
    const old = repository.findCommentThread(oldId, channelId);
    if (!old) return null;
    const threadId = uid();
    repository.addCommentThread({ channelId, threadId, comments: old.comments.map((comment) => ({ ...comment, commentId: uid() })) });
    return commentMarkerName(threadId);
  }
}
