import { expect, test } from 'vitest';
import { userEvent, cdp } from 'vitest/browser';
import { Context, InlineEditor, type ModelElement } from 'ckeditor5';
import { makeEditor, show, select, type, tracking, data, PLUGINS, type TestEditor } from './harness.ts';
import { Users } from './users.ts';
import { CommentsRepository, type CommentsStore, type ThreadData } from './comments-repository.ts';
import { CommentsEditing } from './comments-editing.ts';

const as = (e: TestEditor, id: string) => e.plugins.get(Users).defineMe(id);
function clipboard(e: TestEditor, kind: 'paste' | 'cut' | 'copy', html = '') {
  const transfer = new DataTransfer();
  if (html) transfer.setData('text/html', html);
  e.editing.view.getDomRoot()!.dispatchEvent(new ClipboardEvent(kind, { clipboardData: transfer, bubbles: true, cancelable: true }));
  return transfer;
}
/** Undo to the start, redo to the end, reload; accept all and discard all must give the two texts. */
async function settle(e: TestEditor, accepted: string, discarded: string, undo = true) {
  const end = show(e),
    stored = data(e);
  if (undo) {
    while (e.commands.get('undo')!.isEnabled) e.execute('undo');
    expect(data(e)).toBe(discarded);
    while (e.commands.get('redo')!.isEnabled) e.execute('redo');
    expect(show(e)).toBe(end);
    expect(data(e)).toBe(stored);
  }
  const copy = await makeEditor(stored);
  expect(show(copy)).toBe(end);
  copy.execute('acceptAllSuggestions');
  expect(data(copy)).toBe(accepted);
  copy.execute('undo');
  expect(show(copy)).toBe(end);
  copy.execute('discardAllSuggestions');
  expect(data(copy)).toBe(discarded);
  await copy.destroy();
}

test('two authors: insertion in a deletion, deletion of an insertion', async () => {
  const e = await makeEditor('<p>foo bar</p>');
  e.execute('trackChanges');
  as(e, 'ann');
  select(e, [0, 0], [0, 7]);
  e.execute('delete');
  as(e, 'me');
  select(e, [0, 3]);
  type(e, 'XY');
  expect(show(e)).toBe('{foo}[XY]{ bar}');
  expect(
    tracking(e)
      .getSuggestions()
      .map((s) => `${s.type} ${s.authorId}`),
  ).toEqual(['deletion ann', 'deletion ann', 'insertion me']);
  as(e, 'ann');
  select(e, [0, 4], [0, 5]);
  e.execute('delete');
  expect(show(e)).toBe('{foo}[X{Y] bar}');
  await settle(e, '<p>X</p>', '<p>foo bar</p>');
  tracking(e)
    .getSuggestions()
    .find((s) => s.type === 'insertion')!
    .discard();
  expect(show(e)).toBe('{foo}{ bar}');
});

test("typing inside another author's insertion splits it", async () => {
  const e = await makeEditor('<p>a</p>');
  e.execute('trackChanges');
  as(e, 'ann');
  select(e, [0, 1]);
  type(e, 'bcd');
  as(e, 'me');
  select(e, [0, 3]);
  type(e, 'X');
  expect(show(e)).toBe('a[bc][X][d]');
  expect(
    tracking(e)
      .getSuggestions()
      .map((s) => s.authorId)
      .sort(),
  ).toEqual(['ann', 'ann', 'me']);
  await settle(e, '<p>abcXd</p>', '<p>a</p>');
});

test('neighbouring deletions join; tracking off keeps text out of suggestions', async () => {
  const e = await makeEditor('<p>abcdef</p>');
  e.execute('trackChanges');
  select(e, [0, 1], [0, 2]);
  e.execute('delete');
  select(e, [0, 3], [0, 4]);
  e.execute('delete');
  select(e, [0, 2], [0, 3]);
  e.execute('delete');
  expect(show(e)).toBe('a{bcd}ef');
  expect(tracking(e).getSuggestions().length).toBe(1);
  e.execute('trackChanges');
  select(e, [0, 2]);
  type(e, 'X');
  expect(show(e)).toBe('a{b}X{cd}ef');
});

test('paste from the clipboard, one and several paragraphs', async () => {
  const e = await makeEditor('<p>foo</p>');
  e.execute('trackChanges');
  select(e, [0, 1]);
  clipboard(e, 'paste', '<p>P</p>');
  expect(show(e)).toBe('f[P]oo');
  clipboard(e, 'paste', '<p>Q</p><p>R</p>');
  expect(show(e)).toBe('f[PQ|R]oo');
  await settle(e, '<p>fPQ</p><p>Roo</p>', '<p>foo</p>');
});

test('cut', async () => {
  const e = await makeEditor('<p>foo bar</p>');
  e.execute('trackChanges');
  select(e, [0, 0], [0, 4]);
  expect(clipboard(e, 'cut').getData('text/html')).toContain('foo');
  expect(show(e, true)).toBe('^{foo }bar');
  await settle(e, '<p>bar</p>', '<p>foo bar</p>');
});

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';
test('inline image: inserted, deleted', async () => {
  const e = await makeEditor(`<p>a<img src="${PIXEL}">b</p>`);
  const original = data(e);
  e.execute('trackChanges');
  select(e, [0, 2]);
  e.execute('delete');
  expect(show(e)).toBe('a{*}b');
  expect(data(e)).toContain('<suggestion-start name="deletion:');
  expect(e.editing.view.getDomRoot()!.querySelector('img')!.closest('[data-suggestion]')).not.toBeNull();
  select(e, [0, 3]);
  e.model.insertObject(e.model.change((w) => w.createElement('imageInline', { src: PIXEL })));
  expect(show(e)).toBe('a{*}b[*]');
  await settle(e, `<p>ab<img src="${PIXEL}"></p>`, original);
});

test('block image: inserted in the middle and at the end, deleted', async () => {
  const figure = `<figure class="image"><img src="${PIXEL}"></figure>`;
  const e = await makeEditor('<p>foo</p><p>bar</p>');
  e.execute('trackChanges');
  const image = () => e.model.change((w) => w.createElement('imageBlock', { src: PIXEL }));
  select(e, [0, 3]);
  e.model.insertContent(image());
  expect(show(e)).toBe('foo[*]|bar');
  select(e, [2, 1]);
  e.model.insertContent(image());
  expect(show(e)).toBe('foo[*]|b[*|]ar');
  await settle(e, `<p>foo</p>${figure}<p>b</p>${figure}<p>ar</p>`, '<p>foo</p><p>bar</p>');
  const d = await makeEditor(`<p>foo</p>${figure}<p>bar</p>`);
  d.execute('trackChanges');
  select(d, [0, 2], [2, 1]);
  d.execute('delete');
  expect(show(d)).toBe('fo{o*|b}ar');
  await settle(d, '<p>foar</p>', `<p>foo</p>${figure}<p>bar</p>`);
});

test('list items: Enter, Backspace, deletion over items', async () => {
  const html = '<ul><li>one</li><li>two</li><li>three</li></ul>';
  const e = await makeEditor(html);
  e.execute('trackChanges');
  select(e, [0, 3]);
  await userEvent.click(e.editing.view.getDomRoot()!);
  select(e, [0, 3]);
  await userEvent.keyboard('{Enter}x');
  expect(show(e)).toBe('one[|x]|two|three');
  select(e, [2, 0]);
  await userEvent.keyboard('{Backspace}');
  expect(show(e)).toBe('one[|x]{|}two|three');
  select(e, [2, 1], [3, 2]);
  await userEvent.keyboard('{Delete}');
  expect(show(e)).toBe('one[|x]{|}t{wo|th}ree');
  await settle(e, '<ul><li>one</li><li>xtree</li></ul>', html);
});

test('real keyboard and composition', async () => {
  const e = await makeEditor('<p>foo</p>');
  e.execute('trackChanges');
  await userEvent.click(e.editing.view.getDomRoot()!);
  select(e, [0, 3]);
  await userEvent.keyboard('ab{Backspace}{Backspace}{Backspace}c');
  expect(show(e)).toBe('fo[c]{o}');
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  await session.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await session.send('Input.imeSetComposition', { text: 'にほ', selectionStart: 2, selectionEnd: 2 });
  await session.send('Input.insertText', { text: '日本' });
  await new Promise((done) => setTimeout(done, 100));
  expect(show(e)).toBe('fo[c日本]{o}');
  expect(e.editing.view.getDomRoot()!.textContent!.replace(/\u2060/g, '')).toBe('foc日本o');
  await settle(e, '<p>foc日本</p>', '<p>foo</p>');
});

test('formatting is applied at once', async () => {
  const e = await makeEditor('<p>foo</p>');
  e.execute('trackChanges');
  select(e, [0, 0], [0, 3]);
  e.execute('bold');
  e.execute('alignment', { value: 'right' });
  expect(tracking(e).getSuggestions()).toEqual([]);
  expect(data(e)).toBe('<p style="text-align:right;"><strong>foo</strong></p>');
});

test('commands: locked unless enabled; direct mode; markAsInserted', async () => {
  const e = await makeEditor('<p>foo</p>');
  const runs: string[] = [];
  const { Command } = await import('ckeditor5');
  class Insert extends Command {
    override execute() {
      runs.push('run');
      this.editor.model.change((w) => this.editor.model.insertContent(w.createText('T')));
    }
  }
  e.commands.add('own', new Insert(e));
  select(e, [0, 0]);
  e.execute('trackChanges');
  expect(e.commands.get('own')!.isEnabled).toBe(false);
  tracking(e).enableCommand('own');
  e.execute('own');
  expect(show(e)).toBe('[T]foo');
  select(e, [0, 4]);
  tracking(e).runDirectly(() => e.execute('own'));
  expect(show(e)).toBe('[T]fooT');
  tracking(e).markAsInserted(e.model.createRangeIn(e.model.document.getRoot()!.getChild(0) as ModelElement));
  e.execute('trackChanges');
  expect(e.commands.get('own')!.isEnabled).toBe(true);
});

test('page elements: data-suggestion, breaks, discard by id', async () => {
  const e = await makeEditor('<p>foo</p>');
  e.execute('trackChanges');
  select(e, [0, 1]);
  e.execute('enter');
  type(e, 'X');
  const dom = e.editing.view.getDomRoot()!;
  const marks = [...dom.querySelectorAll('[data-suggestion]')];
  expect(marks.map((m) => `${m.textContent} ${m.className}`)).toEqual([
    '¶ suggestion suggestion-insertion suggestion-break',
    'X suggestion suggestion-insertion',
  ]);
  e.execute('discardSuggestion', marks[0]!.getAttribute('data-suggestion')!);
  expect(dom.querySelectorAll('[data-suggestion]').length).toBe(0);
  expect(data(e)).toBe('<p>foo</p>');
  e.execute('undo');
  expect(dom.querySelectorAll('[data-suggestion]').length).toBe(2);
});

class Store implements CommentsStore {
  threads = new Map<string, ThreadData>();
  key = (k: { channelId: string; threadId: string }) => `${k.channelId}/${k.threadId}`;
  addCommentThread(d: any) {
    this.threads.set(this.key(d), { threadId: d.threadId, comments: d.comments, attributes: d.attributes ?? {} });
  }
  getCommentThread(k: any) {
    return this.threads.get(this.key(k));
  }
  updateCommentThread() {}
  removeCommentThread(k: any) {
    this.threads.delete(this.key(k));
  }
  resolveCommentThread(k: any) {
    this.getCommentThread(k)!.resolvedAt = new Date();
  }
  reopenCommentThread(k: any) {
    delete this.getCommentThread(k)!.resolvedAt;
  }
  addComment(d: any) {
    if (!this.getCommentThread(d)) this.addCommentThread({ ...d, comments: [] });
    this.getCommentThread(d)!.comments.push({ authorId: 'me', createdAt: new Date(), ...d });
  }
  updateComment(d: any) {
    Object.assign(
      this.getCommentThread(d)!.comments.find((c: any) => c.commentId === d.commentId)!,
      { content: d.content, attributes: d.attributes },
    );
  }
  removeComment(d: any) {
    const t = this.getCommentThread(d)!;
    t.comments = t.comments.filter((c: any) => c.commentId !== d.commentId);
    if (!t.comments.length) this.removeCommentThread(d);
  }
}
test('comments: two editors of one context', async () => {
  const context = await Context.create({ plugins: [Users, CommentsRepository], licenseKey: 'GPL' } as never);
  const repository = context.plugins.get(CommentsRepository),
    store = new Store();
  repository.adapter = store;
  const make = (channelId: string, initialData: string) => {
    const el = document.createElement('div');
    document.body.append(el);
    return InlineEditor.create(el, {
      licenseKey: 'GPL',
      context,
      plugins: [...PLUGINS, CommentsEditing],
      collaboration: { channelId },
      initialData,
      list: { multiBlock: false },
    } as never) as Promise<TestEditor>;
  };
  const a = await make('a', '<p>foo bar</p>'),
    b = await make('b', '<p>baz</p>');
  expect(a.plugins.get(Users)).toBe(b.plugins.get(Users));
  select(a, [0, 0], [0, 3]);
  a.execute('addCommentThread', { threadId: 't1' });
  select(b, [0, 0], [0, 3]);
  b.execute('addCommentThread', { threadId: 't1' });
  const stored = data(a);
  expect(stored).toBe('<p><comment-start name="t1"></comment-start>foo<comment-end name="t1"></comment-end> bar</p>');
  const commentId = repository.addComment({ channelId: 'a', threadId: 't1', content: '<p>why?</p>' });
  repository.addComment({ channelId: 'b', threadId: 't1', content: '<p>other</p>' });
  repository.updateComment({ channelId: 'a', threadId: 't1', commentId }, { attributes: { seen: true } });
  expect(repository.getCommentThread('t1', 'a')!.comments.map((c) => c.content)).toEqual(['<p>why?</p>']);
  a.execute('trackChanges');
  select(a, [0, 0], [0, 7]);
  a.execute('delete');
  a.execute('undo');
  expect(data(a)).toBe(stored);
  await a.destroy();
  expect(repository.getCommentThread('t1', 'a')!.comments.length).toBe(1);
  const again = await make('a', stored);
  expect([...again.model.markers].map((m) => m.name)).toEqual(['comment:t1']);
  repository.removeComment({ channelId: 'a', threadId: 't1', commentId });
  expect(data(again)).toBe('<p>foo bar</p>');
  expect(b.model.markers.has('comment:t1')).toBe(true);
  await again.destroy();
  await b.destroy();
  await context.destroy();
});

test('tables: cells are edited, rows are locked', async () => {
  const html = '<figure class="table"><table><tbody><tr><td>one</td><td>two</td></tr></tbody></table></figure><p>x</p>';
  const e = await makeEditor(html),
    original = data(e);
  e.execute('trackChanges');
  const cell = (i: number) => e.model.document.getRoot()!.getNodeByPath([0, 0, i, 0]) as ModelElement;
  e.model.change((w) => w.setSelection(cell(0), 1));
  type(e, 'X');
  e.execute('enter');
  e.model.change((w) => w.setSelection(cell(1), 'in'));
  e.execute('delete');
  expect(tracking(e).getSuggestions().length).toBe(2);
  expect(e.commands.get('insertTableRowBelow')!.isEnabled).toBe(false);
  const copy = await makeEditor(data(e));
  copy.execute('discardAllSuggestions');
  expect(data(copy)).toBe(original);
  select(e, [0], [1]);
  e.execute('delete');
  const both = await makeEditor(data(e));
  both.execute('discardAllSuggestions');
  expect(data(both)).toBe(original);
  e.execute('acceptAllSuggestions');
  expect(data(e)).toBe('<p>&nbsp;</p><p>x</p>');
});
