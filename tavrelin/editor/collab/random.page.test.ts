import { expect, test } from 'vitest';
import { makeEditor, show, tracking, data, type TestEditor } from './harness.ts';
import { Users } from './users.ts';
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
const AUTHORS = !!import.meta.env.VITE_AUTHORS;
const PLAIN = !!import.meta.env.VITE_PLAIN;
const PASTES = PLAIN
  ? ['<p>P</p>', '<p>P</p><p>Q</p>', 'in<strong>l</strong>', '<p>P</p><p>Q</p><p>R</p>']
  : ['<p>P</p>', '<p>P</p><p>Q</p>', 'in<strong>l</strong>', '<p>P</p><p>Q</p><p>R</p>', '<h2>H</h2><p>Q</p>', '<h2>H</h2>'];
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
const text = (html: string) =>
  html
    .replace(/<.?strong>/g, '')
    .replace(/<(\/?)h[1-6]>/g, '<$1p>')
    .replace(/&nbsp;/g, ' ');

test('random edits', async () => {
  const runs = Number(import.meta.env.VITE_RUNS ?? 20),
    edits = 20;
  const fails: string[] = [];
  let count = 0,
    formats = 0;
  const engine: string[] = [];
  const first = Number(import.meta.env.VITE_FIRST ?? 1);
  for (let seed = first; seed < first + runs && fails.length < Number(import.meta.env.VITE_FAILS ?? 4); seed++) {
    const r = random(seed * 7919);
    r(9);
    r(9);
    const start = ['<p>one two</p><h2>three</h2><p>four five six</p>', '<p>alpha</p><p></p><p>beta</p>', '<h2></h2><p>x</p>'][
      seed % 3
    ]!.replace(PLAIN ? /h2/g : '-', 'p');
    const a = await makeEditor(start),
      b = await makeEditor(start);
    const before = data(a),
      log: string[] = [];
    a.execute('trackChanges');
    const check = (name: string, got: string, want: string) => {
      if (got !== want) fails.push(`seed ${seed}: ${name}\n got ${got}\nwant ${want}\n${log.slice(-3).join('\n')}`);
      return got === want;
    };
    for (let i = 0; i < edits; i++) {
      const kind = r(11),
        from = r(1000),
        length = 1 + r(6),
        extra = r(100),
        pick = r(1000);
      const was = show(a);
      if (AUTHORS) a.plugins.get(Users).defineMe(r(3) ? 'me' : 'ann');
      try {
        const where = edit(a, kind, (ps) => ps[pick % ps.length]!, from, length, extra);
        edit(b, kind, (ps) => ps[0]!, from, length, extra);
        log.push(`${kind} ${where} ${extra % 6}: ${was} -> ${show(a)}   untracked ${show(b)}`);
        count++;
      } catch (error) {
        fails.push(`seed ${seed}: ${error} ${kind} ${was}`);
        break;
      }
      const c = await makeEditor(data(a));
      if (!check('reload', show(c), show(a))) {
        await c.destroy();
        break;
      }
      c.execute('acceptAllSuggestions');
      const accepted = data(c);
      await c.destroy();
      if (!check('accept', text(accepted), text(data(b)))) break;
      if (accepted !== data(b)) formats++;
      const d = await makeEditor(data(a));
      d.execute('discardAllSuggestions');
      const ok = check('discard', data(d), before);
      await d.destroy();
      if (!ok) break;
    }
    const end = show(a),
      stored = data(a);
    try {
      while (a.commands.get('undo')!.isEnabled) a.execute('undo');
      check('undo', data(a), before);
      while (a.commands.get('redo')!.isEnabled) a.execute('redo');
      check('redo', show(a), end);
      check('redo data', data(a), stored);
    } catch (error) {
      fails.push(`seed ${seed}: undo ${error}\n${log.join('\n')}`);
    }
    const plain = data(b);
    try {
      while (b.commands.get('undo')!.isEnabled) b.execute('undo');
      if (data(b) !== before) engine.push(`${seed} undo`);
      while (b.commands.get('redo')!.isEnabled) b.execute('redo');
      if (data(b) !== plain) engine.push(`${seed} redo`);
    } catch (error) {
      engine.push(`${seed} ${String(error).slice(0, 60)}`);
    }
    await a.destroy();
    await b.destroy();
  }
  console.log(`engine alone fails: ${engine.length} ${engine.slice(0, 12).join('; ')}`);
  console.log(`${count} edits, ${formats} with other block formats after accepting`);
  expect(fails.join('\n\n')).toBe('');
});
