import type { Editor } from 'ckeditor5';
import { expect, test } from 'vitest';
import { getRangeText } from '../fields/model-text.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { memoryCollaboration } from '../testing/memory-collaboration.ts';
import { select, show } from '../testing/notation.ts';
import { clipboard, type } from '../testing/user.ts';

/** Marked text by marker. */
function marked({ model }: Editor): string[] {
  return Array.from(model.markers, (marker) => `${marker.name.split(':')[0]} ${getRangeText(model, marker.getRange())}`);
}

test('copied text leaves out what is deleted, and takes comments along as copies', async () => {
  const collaborationData = memoryCollaboration();
  const editor = await makeEditor('<p>one two three</p><p>four</p>', { collaborationData });
  select(editor, 'two');
  const threadId = editor.execute('addCommentThread');
  const channelId = 'spec/test.html';
  editor.plugins.get('CommentsRepository').addComment({ channelId, threadId, content: 'why?' });
  editor.execute('trackChanges');
  select(editor, 'two t^hree|fo^ur');
  editor.execute('delete');
  expect(show(editor)).toBe('one two t{hree|fo}ur');
  type(editor, 'x');
  editor.execute('undo');

  select(editor, '^one two three|f^our');
  const copied = clipboard(editor, 'copy').getData('text/html');
  expect(copied.replace(/<\/?markerplaceholder[^>]*>/g, '')).toBe('<p>one two t</p>');
  expect(editor.commands.get('redo')!.isEnabled).toBe(true);

  select(editor, '^one');
  clipboard(editor, 'paste', copied);
  expect(show(editor)).toBe('[one two t ]one two t{hree|fo}ur');
  expect(marked(editor).filter((name) => name.startsWith('comment'))).toEqual(['comment two', 'comment two']);
  expect(collaborationData.comments.threads.map(({ comments }) => comments[0]!.content)).toEqual(['why?', 'why?']);
  editor.execute('discardAllSuggestions');
  expect(show(editor)).toBe('one two three|four');
});

test.each([
  ['its end missing', '<markerplaceholder data-which-end="start" data-marker-name="comment:t"></markerplaceholder>'],
  ['saved markup', '<comment-start name="t"></comment-start>x<comment-end name="t"></comment-end>'],
])('a pasted marker of another document (%s) leaves nothing behind', async (_what, html) => {
  const editor = await makeEditor('<p>foo</p>');
  select(editor, 'foo^');
  clipboard(editor, 'paste', `<p>a${html}</p>`);
  expect(editor.getData()).toMatch(/^<p>foo ax?<\/p>$/);
});

test('a marker that reaches beyond the copied text stays behind', async () => {
  const editor = await makeEditor('<p>one two</p>');
  select(editor, 'one two');
  editor.execute('addCommentThread');
  select(editor, 'two');
  expect(clipboard(editor, 'copy').getData('text/html')).toBe('two');
  const placeholders = editor.plugins.get('MarkerPlaceholders');
  select(editor, 'one two');
  const copy = placeholders.getSelectedContentWithMarkers(editor.model.document.selection.getFirstRange()!, () => 'keep');
  expect(Array.from(copy.markers, ([, range]) => [range.start.path, range.end.path])).toEqual([[[0], [7]]]);
});
