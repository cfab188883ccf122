import { expect, test } from 'vitest';
import {
  attachCommentsAdapter,
  contextCollaborationPlugins,
  contextCommentsPlugins,
  registerCollaborationUsers,
  setupCollaborationUsers,
} from '../annotations/collaboration.ts';
import { RichTextEditorContext } from '../rich-text-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { ann, me, memoryCollaboration } from '../testing/memory-collaboration.ts';
import { select } from '../testing/notation.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { redoAll, undoAll } from '../testing/settle.ts';

test('editors of one context share threads, each in its own channel', async () => {
  const collaborationData = memoryCollaboration();
  const context = await RichTextEditorContext.create({ plugins: [...contextCommentsPlugins, ...contextCollaborationPlugins] });
  setupCollaborationUsers(context, collaborationData);
  attachCommentsAdapter(context, collaborationData);
  const make = (path: string, html: string) => makeEditor(html, { collaborationData, config: { context, locator: { path } } });
  const [a, b] = [await make('a', '<p>foo bar</p>'), await make('b', '<p>baz</p>')];
  const repository = context.plugins.get('CommentsRepository');

  for (const [editor, text] of [
    [a, 'foo'],
    [b, 'baz'],
  ] as const) {
    select(editor, text);
    editor.execute('addCommentThread', { threadId: 't1' });
  }
  const saved = a.getData();
  expect(saved).toBe('<p><comment-start name="t1"></comment-start>foo<comment-end name="t1"></comment-end> bar</p>');
  const commentId = repository.addComment({ channelId: 'a', threadId: 't1', content: '<p>why?</p>' });
  repository.addComment({ channelId: 'b', threadId: 't1', content: '<p>other</p>' });
  repository.updateComment({ channelId: 'a', threadId: 't1', commentId }, { attributes: { seen: true } });
  expect(repository.getCommentThread('t1', 'a')).toMatchObject({
    comments: [{ content: '<p>why?</p>', authorId: 'me', attributes: { seen: true } }],
  });
  repository.setResolved({ channelId: 'a', threadId: 't1' }, true);
  repository.setResolved({ channelId: 'a', threadId: 't1' }, false);
  expect(collaborationData.comments.threads[0]!.resolvedData).toBeUndefined();

  a.execute('trackChanges');
  select(a, 'foo bar');
  a.execute('delete');
  a.execute('undo');
  expect(a.getData()).toBe(saved);
  await a.destroy();
  const again = await make('a', saved);
  repository.removeComment({ channelId: 'a', threadId: 't1', commentId });
  expect(again.getData()).toBe('<p>foo bar</p>');
  expect(b.model.markers.has('comment:t1')).toBe(true);
});

test('a removed thread stays away through undo and redo', async () => {
  const editor = await makeEditor('<p>foo</p>');
  const repository = editor.plugins.get('CommentsRepository');
  select(editor, 'foo');
  const threadId = editor.execute('addCommentThread');
  const commentId = repository.addComment({ channelId: 'spec/test.html', threadId, content: 'a' });
  select(editor, 'f^oo');
  editor.execute('enter');
  repository.removeComment({ channelId: 'spec/test.html', threadId, commentId });
  undoAll(editor);
  redoAll(editor);
  expect(editor.getData()).toBe('<p>f</p><p>oo</p>');
});

test('a comment takes in the whole of a tag, however many formats that has', async () => {
  const tag = '<span data-role="tag" id="t" data-type="term" data-value="w">H<sub>2</sub>O</span>';
  const editor = await makeEditor(`<p>the ${tag} tank</p>`, offering([taggable('H_2O', { tagValue: 'w' })]));
  select(editor, 'H^2^O');
  editor.execute('addCommentThread', { threadId: 't' });
  expect(editor.getData()).toBe(`<p>the <comment-start name="t"></comment-start>${tag}<comment-end name="t"></comment-end> tank</p>`);
});

test('a text that may only be read can be commented on', async () => {
  const editor = await makeEditor('<p>foo</p>');
  editor.enableReadOnlyMode('review');
  select(editor, 'foo');
  editor.execute('addCommentThread', { threadId: 't' });
  expect(editor.getData()).toContain('comment-start');
});

test('people are known once, by the name of their tracked changes', async () => {
  const collaborationData = memoryCollaboration();
  const { comments, suggestions } = collaborationData;
  const editor = await makeEditor('', { collaborationData });
  comments.createThread('t', {}).addComment('c', '', {}, { ...ann, name: 'A.' });
  suggestions.createSuggestion('s', {}, 'insertion', { author: ann });
  suggestions.createSuggestion('s2', {}, 'insertion', { author: { ...me, name: 'Myself' } });
  registerCollaborationUsers(editor, collaborationData);
  expect([...editor.plugins.get('Users')].map(({ name }) => name)).toEqual(['Me', 'Ann']);
});
