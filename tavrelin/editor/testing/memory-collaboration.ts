/** Comments and suggestions of a document, kept in memory. */
import type { Author } from '../../common/author.ts';
import type { Comment, CommentThread } from '../annotations/annotation-records.ts';
import type { SuggestionRecord } from '../annotations/annotation-records.ts';
import type { CollaborationData } from '../create-editor.ts';

export const me: Author = { uuid: 'me', name: 'Me' };
export const ann: Author = { uuid: 'ann', name: 'Ann' };

export function memoryCollaboration(): CollaborationData {
  const threads: CommentThread[] = [];
  const suggestions: SuggestionRecord[] = [];
  const remove = <Item>(list: Item[], item: Item) => {
    if (list.includes(item)) list.splice(list.indexOf(item), 1);
  };
  const createThread: CollaborationData['comments']['createThread'] = (guid, locator, context, attributes) => {
    const comments: Comment[] = [];
    const thread = {
      guid,
      locator,
      context,
      attributes,
      comments,
      resolvedData: undefined as CommentThread['resolvedData'],
      addComment(guid: string, content: string, attributes = {}, author = me) {
        const comment = { guid, content, attributes, author, timestamp: new Date() } as Comment;
        comment.delete = () => {
          remove(comments, comment);
          if (!comments.length) thread.delete();
        };
        comments.push(comment);
        return comment;
      },
      resolve: () => void (thread.resolvedData = { at: new Date(), by: me }),
      reopen: () => void (thread.resolvedData = undefined),
      delete: () => remove(threads, thread as unknown as CommentThread),
    };
    threads.push(thread as unknown as CommentThread);
    return thread as unknown as CommentThread;
  };
  const createSuggestion: CollaborationData['suggestions']['createSuggestion'] = (guid, locator, type, options = {}) => {
    const { author = me, hasComments = false, attributes = {}, data } = options;
    const record = { guid, locator, type, author, hasComments, attributes, data, timestamp: new Date() } as SuggestionRecord;
    suggestions.push(record);
    return record;
  };
  return {
    currentUser: me,
    comments: { threads, createThread } as unknown as CollaborationData['comments'],
    suggestions: { suggestions, createSuggestion } as unknown as CollaborationData['suggestions'],
  };
}
