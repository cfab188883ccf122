/** Ties the comments and tracked changes of editors to the records and people of a document. */
import type { Context, Editor } from 'ckeditor5';
import type { Author } from '../../common/author.ts';
import { CommentsAdapter } from './comments-adapter.ts';
import type { CollaborationData } from '../create-editor.ts';
import type { Locator } from '../locator.ts';
import { SuggestionsAdapter } from './suggestions-adapter.ts';

export { contextCollaborationPlugins, contextCommentsPlugins } from '../groups/collaboration.ts';

/** An editor, or the context whose editors share their users and comment threads. */
type EditorOrContext = Editor | Context;

export function attachCommentsAdapter({ plugins }: EditorOrContext, { comments }: CollaborationData): void {
  plugins.get('CommentsRepository').adapter = new CommentsAdapter(comments);
}

export function attachSuggestionsAdapter({ plugins }: Editor, { suggestions }: CollaborationData, locator: Locator): void {
  plugins.get('TrackChangesEditing').adapter = new SuggestionsAdapter(suggestions, locator);
}

export function setupCollaborationUsers(editor: EditorOrContext, data: CollaborationData): void {
  registerCollaborationUsers(editor, data);
  editor.plugins.get('Users').defineMe(data.currentUser.uuid);
}

/** Everybody who has written here. Someone who did so under two names gets the one of the suggestions. */
export function registerCollaborationUsers(editor: EditorOrContext, { currentUser, comments, suggestions }: CollaborationData): void {
  const authors = [
    currentUser,
    ...comments.threads.flatMap((thread) => thread.comments.map(({ author }) => author)),
    ...suggestions.suggestions.map(({ author }) => author),
  ];
  addEditorUsers(editor, new Map(authors.map((author) => [author.uuid, author])).values());
}

/** A user the editor knows already keeps the name it has. */
export function addEditorUsers({ plugins }: EditorOrContext, users: Iterable<Author>): void {
  for (const { uuid, name } of users) plugins.get('Users').addUser({ id: uuid, name });
}
