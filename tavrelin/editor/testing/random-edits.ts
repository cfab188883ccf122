/**
 * Edits a document at random as several authors would, with changes tracked, and checks after every few edits
 * that no two changes overlap, that discarding all of them gives back the document, that a saved copy reads the same and that a
 * second window can follow, and at the end that undo gives the document back, too.
 */
import type { ModelElement, ModelPosition } from 'ckeditor5';
import type { RichTextEditor } from '../create-editor.ts';
import { changeToHtml } from '../fields/change-to-html.ts';
import { makeEditor, type TestEditorOptions } from './make-editor.ts';
import { ann, me } from './memory-collaboration.ts';
import { show } from './notation.ts';
import { redoAll, undoAll } from './settle.ts';
import { actAs, clipboard, drag } from './user.ts';

export interface RandomEditing {
  readonly html: string;
  readonly seed: number;
  readonly edits: number;
  /** Left out, to reduce a fault to the few edits that matter. */
  readonly without?: ReadonlySet<number>;
  readonly options: TestEditorOptions;
  /** Run on selections, beside typing, Enter, both delete keys and pasting at the caret. "paste" replaces them, "drag" moves them. */
  readonly commands: readonly string[];
  /** Edits between two checks. */
  readonly checkEvery?: number;
}

const pastes = [
  '<p>P</p>',
  '<p>P</p><p>Q</p>',
  'in<strong>l</strong>',
  '<h2>H</h2><p>Q</p>',
  '<ul><li>L</li><li>M</li></ul>',
  '<table><tr><td>T</td><td>U</td></tr></table>',
];

/** Undefined when all went well, else what did not and the last edits before it. */
export async function editAtRandom({
  html,
  seed,
  edits,
  without,
  options,
  commands,
  checkEvery = 5,
}: RandomEditing): Promise<string | undefined> {
  const editor = await makeEditor(html, options);
  const [copy, follower] = [await makeEditor('', options), await makeEditor(html, options)];
  const original = editor.getData();
  const log: string[] = [];
  const fault = (what: string, got = '', wanted = '') =>
    `seed ${seed}, ${log.length} edits: ${what}\n   got ${got}\nwanted ${wanted}\n${log.slice(-checkEvery - 1).join('\n')}\n${show(editor, { caret: true })}`;
  editor.execute('trackChanges');
  try {
    for (let count = 1; count <= edits; count++) {
      if (!without?.has(count)) {
        const random = generator(seed * 1000 + count);
        actAs(editor, random(3) ? me : ann);
        edit(editor, random, commands, log);
      }
      if (count % checkEvery && count < edits) continue;
      if (hasOverlap(editor)) return fault('two changes overlap');
      const saved = editor.getData();
      changeToHtml(follower, saved);
      if (follower.getData() !== saved) return fault('another window differs', follower.getData(), saved);
      copy.setData(saved);
      if (readable(copy) !== readable(editor)) return fault('a saved copy differs', show(copy), show(editor));
      copy.execute('discardAllSuggestions');
      if (copy.getData() !== original) return fault('discarding all differs', copy.getData(), original);
    }
    const end = show(editor);
    undoAll(editor);
    if (editor.getData() !== original) return fault('undoing all differs', editor.getData(), original);
    redoAll(editor);
    if (show(editor) !== end) return fault('redoing all differs', show(editor), end);
  } catch (error) {
    return fault(String(error), show(editor));
  } finally {
    await editor.destroy();
    await copy.destroy();
    await follower.destroy();
  }
  return undefined;
}

/** Two deletions, or two insertions of which neither lies in the other, beside or around the same cell. */
function hasOverlap({ model: { schema }, plugins }: RichTextEditor): boolean {
  const live = plugins
    .get('TrackChangesEditing')
    .getSuggestions()
    .filter(({ isInContent }) => isInContent);
  return live.some((one, index) =>
    live.slice(index + 1).some((other) => {
      if (one.type !== other.type || schema.getLimitElement(one.range) !== schema.getLimitElement(other.range)) return false;
      const isInside = one.range.containsRange(other.range, true) || other.range.containsRange(one.range, true);
      return one.range.isIntersecting(other.range) && !(isInside && one.type === 'insertion');
    }),
  );
}

/** The engine saves blanks in a row as others, and reads a paragraph of one blank as an empty one. */
const readable = (editor: RichTextEditor) =>
  show(editor)
    .replaceAll('\u00a0', ' ')
    .replace(/(?<=(^|[|<>;/])[[\]{}]*) (?=[[\]{}]*([|<>;/]|$))/g, '');

export function edit(editor: RichTextEditor, random: (below: number) => number, commandNames: readonly string[], log: string[]): void {
  const { model, commands } = editor;
  const at = textPositions(editor);
  const from = random(at.length);
  const to = Math.min(from + 1 + random(6), at.length - 1);
  const kind = random(13);
  const hasRange = [6, 7, 9, 10].includes(kind);
  model.change((writer) => writer.setSelection(hasRange ? writer.createRange(at[from]!, at[to]!) : writer.createRange(at[from]!)));
  const note = (what: string) => log.push(`${show(editor, { caret: true })}\n  ${what}`);
  const run = (name: string, ...args: unknown[]) => {
    note([name, ...args.map((arg) => JSON.stringify(arg))].join(' '));
    if (commands.get(name)?.isEnabled) editor.execute(name, ...(args as never[]));
  };
  if (kind < 4) return run('insertText', { text: 'abcdefgh'[random(8)]! + 'x' });
  if (kind === 4 || kind === 5) {
    const name = kind === 4 ? 'delete' : 'deleteForward';
    run(name);
    return run(name);
  }
  if (kind === 6) return run('delete');
  if (kind === 7) return run('insertText', { text: 'Z' });
  if (kind === 8 || kind === 9) return run('enter');
  const name = kind === 10 ? commandNames[random(commandNames.length)]! : 'paste';
  if (name === 'drag') {
    const place = at[random(at.length)]!;
    note(`drag to ${place.path.join()}`);
    return drag(editor, place);
  }
  if (name !== 'paste') return run(name);
  const html = pastes[random(pastes.length)]!;
  note(`paste ${html}`);
  clipboard(editor, 'paste', html);
}

function textPositions({ model }: RichTextEditor): ModelPosition[] {
  const positions: ModelPosition[] = [];
  const walk = (parent: ModelElement) => {
    if (model.schema.checkChild(parent, '$text'))
      for (let offset = 0; offset <= parent.maxOffset; offset++) positions.push(model.createPositionAt(parent, offset));
    else for (const child of parent.getChildren()) if (child.is('element')) walk(child);
  };
  walk(model.document.getRoot()!);
  return positions;
}

/** The same numbers for the same seed (mulberry32). */
export function generator(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below;
  };
}
