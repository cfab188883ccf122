import { expect, test } from 'vitest';
import { ModelLivePosition, type ModelElement, type ModelRange } from 'ckeditor5';
import { makeEditor, show, select, type, tracking, data, type TestEditor } from './harness.ts';

test('a tag replaced through a range', async () => {
  const e = await makeEditor('<p>the widget here</p>');
  e.execute('trackChanges');
  const block = e.model.document.getRoot()!.getChild(0)!;
  const range = e.model.change((w) =>
    e.model.insertContent(w.createText('gear'), w.createRange(w.createPositionAt(block, 4), w.createPositionAt(block, 10))),
  );
  expect(show(e)).toBe('the [gear]{widget} here');
  expect([range.start.offset, range.end.offset]).toEqual([4, 8]);
  expect((range.end.textNode ?? range.end.nodeAfter) && range.end.offset).toBe(8);
});

test('superscript as deletion and insertion', async () => {
  const e = await makeEditor('<p>foo</p>');
  e.execute('trackChanges');
  const { model } = e,
    { selection } = model.document;
  select(e, [0, 2], [0, 3]);
  model.change((w) => {
    const copy = model.getSelectedContent(selection),
      end = ModelLivePosition.fromPosition(selection.getLastPosition()!, 'toNext');
    model.deleteContent(selection);
    const inserted = model.insertContent(copy, end.toPosition());
    end.detach();
    w.setSelection(inserted);
    tracking(e).runDirectly(() => e.execute('bold', { forceValue: true }));
  });
  expect(show(e)).toBe('fo{o}[o]');
  expect(data(e).replace(/<\/?suggestion[^>]*>/g, '')).toBe('<p>foo<strong>o</strong></p>');
});

/** The old block is marked deleted with the break before it, its copy inserted with the break after it. */
function reformat(e: TestEditor, block: ModelElement, run: () => void) {
  const { model } = e,
    track = tracking(e);
  model.change((w) => {
    const copy = w.cloneElement(block),
      previous = block.previousSibling as ModelElement | null;
    model.deleteContent(
      w.createSelection(
        w.createRange(previous ? w.createPositionAt(previous, 'end') : w.createPositionAt(block, 0), w.createPositionAt(block, 'end')),
      ),
      { doNotFixSelection: true } as never,
    );
    w.insert(copy, block, 'after');
    track.markAsInserted(w.createRange(w.createPositionAt(block, 'end'), w.createPositionAt(copy, 'end')));
    w.setSelection(copy, 'in');
    track.runDirectly(run);
  });
}
test('a clause turned into a list item', async () => {
  const e = await makeEditor('<p>one</p><p>two</p><p>three</p>');
  e.execute('trackChanges');
  reformat(e, e.model.document.getRoot()!.getChild(1) as ModelElement, () => e.execute('numberedList'));
  expect(show(e)).toBe('one{|two}[|two]|three');
  const copy = await makeEditor(data(e));
  copy.execute('acceptAllSuggestions');
  expect(data(copy)).toBe('<p>one</p><ol><li>two</li></ol><p>three</p>');
  e.execute('discardAllSuggestions');
  expect(data(e)).toBe('<p>one</p><p>two</p><p>three</p>');
});

test('replaying amendments onto an equal clause', async () => {
  const dialog = await makeEditor('<p>a frame and a motor</p>'),
    target = await makeEditor('<p>x</p><p>a frame and a motor</p>');
  dialog.execute('trackChanges');
  target.execute('trackChanges');
  select(dialog, [0, 2], [0, 7]);
  type(dialog, 'rail');
  select(dialog, [0, 23]);
  type(dialog, 's');
  select(dialog, [0, 0], [0, 1]);
  dialog.execute('delete');
  const { model } = target,
    root = model.document.getRoot()!;
  const marks = tracking(dialog)
    .getSuggestions()
    .filter((s) => s.isInContent)
    .sort((a, b) => (a.range.start.isBefore(b.range.start) ? -1 : 1));
  const there = ({ start, end }: ModelRange) =>
    model.createRange(model.createPositionFromPath(root, [1, start.path[1]!]), model.createPositionFromPath(root, [1, end.path[1]!]));
  for (const { type: kind, range } of marks) {
    const text = [...range.getItems()].map((i) => (i.is('$textProxy') ? i.data : '')).join('');
    if (kind === 'insertion') model.change((w) => model.insertContent(w.createText(text), there(range).start));
    else model.deleteContent(model.createSelection(there(range)));
  }
  expect(show(target)).toBe(`x|${show(dialog)}`);
});

test('prior text replaced under its amendments', async () => {
  const e = await makeEditor('<p>old text</p>');
  e.execute('trackChanges');
  select(e, [0, 0], [0, 3]);
  type(e, 'new');
  const insertion = tracking(e)
      .getSuggestions()
      .find((s) => s.type === 'insertion')!,
    name = insertion.name;
  const saved = e.model.getSelectedContent(e.model.createSelection(insertion.range));
  const html = data(e).replace('>new<', '>\u00a0<').replace('text', 'words');
  e.execute('trackChanges');
  e.setData(html);
  e.model.change((w) => {
    const R = e.model.insertContent(saved, e.model.markers.get(name)!.getRange());
    w.updateMarker(name, { range: R });
  });
  e.execute('trackChanges');
  expect(show(e)).toBe('[new]{old} words');
});

test('speed with 1000 suggestions', async () => {
  const e = await makeEditor(`<p>${'ab '.repeat(10)}</p>`.repeat(100));
  e.execute('trackChanges');
  e.model.change(() => {
    for (let b = 0; b < 100; b++)
      for (let i = 9; i >= 0; i--) {
        select(e, [b, i * 3], [b, i * 3 + 1]);
        e.model.deleteContent(e.model.document.selection);
      }
  });
  const count = tracking(e).getSuggestions().length;
  select(e, [50, 5]);
  const t = performance.now();
  type(e, 'x'.repeat(50));
  const each = (performance.now() - t) / 50;
  console.log(`${count} suggestions, ${each.toFixed(1)} ms a letter`);
  e.execute('trackChanges');
  const u = performance.now();
  type(e, 'x'.repeat(50));
  console.log(`untracked ${((performance.now() - u) / 50).toFixed(1)} ms`);
  const v = performance.now();
  e.execute('discardAllSuggestions');
  console.log(`discard all ${(performance.now() - v).toFixed(0)} ms`);
});

test('copying through placeholders leaves undo and redo alone', async () => {
  const { ExactUndo } = await import('./exact-undo.ts');
  const e = await makeEditor('<p>foo</p><p>bar</p>');
  e.execute('trackChanges');
  const root = e.model.document.getRoot()!;
  const copy = () =>
    e.plugins.get(ExactUndo).peek((w) => {
      w.insertText('<', root.getChild(0) as ModelElement, 1);
      w.insertText('>', root.getChild(1) as ModelElement, 1);
      const part = e.model.getSelectedContent(w.createSelection(w.createRangeIn(root)));
      return e.data.stringify(part);
    });
  const label = () =>
    e.model.enqueueChange({ isUndoable: false }, (w) => {
      const range = w.createRange(w.createPositionAt(root, 0));
      if (e.model.markers.has('label:1')) w.removeMarker('label:1');
      else w.addMarker('label:1', { range, usingOperation: true });
    });
  select(e, [0, 1], [1, 1]);
  e.execute('delete');
  select(e, [1, 1]);
  e.execute('enter');
  select(e, [0, 1]);
  e.execute('enter');
  type(e, 'x');
  const end = show(e),
    before = e.model.document.version;
  expect(copy()).toContain('&lt;');
  expect(e.model.document.version).toBeGreaterThan(before);
  expect(show(e)).toBe(end);
  label();
  e.execute('undo');
  copy();
  e.execute('undo');
  label();
  e.execute('undo');
  copy();
  expect(e.commands.get('redo')!.isEnabled).toBe(true);
  e.execute('undo');
  expect(data(e)).toBe('<p>foo</p><p>bar</p>');
  e.execute('redo');
  copy();
  e.execute('redo');
  e.execute('redo');
  e.execute('redo');
  expect(show(e)).toBe(end);
});
