import { expect, test } from 'vitest';
import { makeEditor, show, tracking, data, type TestEditor } from './harness.ts';
import type { ModelElement, ModelPosition, ModelRange } from 'ckeditor5';

function random(seed: number) {
  return (n: number) => {
    seed = (seed * 16807) % 2147483647;
    return seed % n;
  };
}
/** Positions of the text as it reads with all changes accepted; several document positions may share one place. */
function places(editor: TestEditor): ModelPosition[][] {
  const { model } = editor;
  const root = model.document.getRoot()!;
  const dead = tracking(editor)
    .getSuggestions()
    .filter((s) => s.isInContent && s.type === 'deletion')
    .map((s) => s.range);
  const all: ModelPosition[] = [];
  for (const block of root.getChildren() as Iterable<ModelElement>)
    for (let i = 0; i <= block.maxOffset; i++) all.push(model.createPositionAt(block, i));
  const out: ModelPosition[][] = [];
  all.forEach((p, i) => {
    const previous = all[i - 1];
    if (previous && dead.some((r: ModelRange) => !r.start.isAfter(previous) && !r.end.isBefore(p))) out.at(-1)!.push(p);
    else out.push([p]);
  });
  return out;
}
const PASTES = ['<p>P</p>', '<p>P</p><p>Q</p>', 'in<strong>l</strong>', '<p>P</p><p>Q</p><p>R</p>', '<h2>H</h2><p>Q</p>', '<h2>H</h2>'];
function paste(editor: TestEditor, html: string) {
  const view = editor.data.processor.toView(html);
  editor.model.change(() => editor.model.insertContent(editor.data.toModel(view, '$clipboardHolder')));
}
function edit(editor: TestEditor, kind: number, spot: (ps: ModelPosition[]) => ModelPosition, from: number, length: number, extra: number) {
  const at = places(editor);
  from %= at.length;
  const to = Math.min(from + length, at.length - 1);
  const a = spot(at[from]!),
    b = spot(at[to]!);
  const caret = () => editor.model.change((w) => w.setSelection(a));
  const range = () => editor.model.change((w) => w.setSelection(from === to ? w.createRange(a) : w.createRange(a, b)));
  if (kind < 4) {
    caret();
    editor.execute('insertText', { text: 'abcdefgh'[extra % 8] });
    editor.execute('insertText', { text: 'x' });
  } else if (kind === 4) {
    caret();
    editor.execute('delete');
    editor.execute('delete');
  } else if (kind === 5) {
    caret();
    editor.execute('deleteForward');
    editor.execute('deleteForward');
  } else if (kind === 6) {
    range();
    editor.execute('delete');
  } else if (kind === 7) {
    range();
    editor.execute('insertText', { text: 'Z' });
  } else if (kind === 8) {
    caret();
    editor.execute('enter');
  } else if (kind === 9) {
    range();
    editor.execute('enter');
  } else {
    caret();
    paste(editor, PASTES[extra % PASTES.length]!);
  }
  return [from, to];
}

test('undo and redo of random edits', async () => {
  const found: Record<string, string> = {};
  for (let seed = 1; seed <= Number(import.meta.env.VITE_SEEDS ?? 100); seed++) {
    const r = random(seed * 7919);
    r(9);
    r(9);
    const b = await makeEditor(['<p>one two</p><p>three</p>', '<p>alpha</p><p></p><p>beta</p>'][seed % 2]!);
    const before = data(b),
      log: string[] = [];
    if (import.meta.env.VITE_TRACK) b.execute('trackChanges');
    for (let i = 0; i < Number(import.meta.env.VITE_N ?? 20); i++) {
      const kind = r(11),
        from = r(1000),
        length = 1 + r(6),
        extra = r(100);
      const where = edit(b, kind, (ps) => ps[0]!, from, length, extra);
      if (import.meta.env.VITE_FOREIGN && r(4) === 0)
        b.model.enqueueChange({ isUndoable: false }, (w) => w.insertText('.', b.model.document.getRoot()!.getChild(0) as ModelElement, 0));
      log.push(`${kind}/${extra % 6} ${where} ${show(b)}`);
    }
    const end = show(b);
    try {
      while (b.commands.get('undo')!.isEnabled) b.execute('undo');
      if (import.meta.env.VITE_FOREIGN) {
        if (data(b).replace(/\./g, '') !== before) throw new Error('differs');
      } else if (data(b) !== before) throw new Error('differs');
      while (b.commands.get('redo')!.isEnabled) b.execute('redo');
      if (show(b) !== end) throw new Error(`redo ${show(b)}`);
    } catch (error) {
      const key = String(error).split('\n')[0]!.slice(0, 60) + log.map((l) => l.split(' ')[0]).join(' ');
      found[key] ??= log.join(' -> ');
    }
    await b.destroy();
  }
  expect(found).toEqual({});
});
