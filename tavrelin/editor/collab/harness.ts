import {
  InlineEditor,
  Essentials,
  Paragraph,
  Heading,
  Bold,
  List,
  ImageInline,
  ImageBlock,
  ImageInsertViaUrl,
  Table,
  Alignment,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
} from 'ckeditor5';
import { TrackChangesEditing } from './track-changes-editing.ts';
import { Users } from './users.ts';
export const PLUGINS = [
  Essentials,
  Paragraph,
  Heading,
  Bold,
  List,
  ImageInline,
  ImageBlock,
  ImageInsertViaUrl,
  Table,
  Alignment,
  TrackChangesEditing,
];
export async function makeEditor(html = '<p>foo</p>', extra: object = {}) {
  const element = document.createElement('div');
  document.body.append(element);
  const editor = await InlineEditor.create(element, {
    licenseKey: 'GPL',
    plugins: PLUGINS,
    list: { multiBlock: false },
    initialData: html,
    ...extra,
  } as never);
  const users = editor.plugins.get(Users);
  users.addUser({ id: 'me', name: 'Me' });
  users.addUser({ id: 'ann', name: 'Ann' });
  users.defineMe('me');
  return editor;
}
export type TestEditor = Awaited<ReturnType<typeof makeEditor>>;
export const tracking = (editor: TestEditor) => editor.plugins.get(TrackChangesEditing);
/** The document with [inserted] and {deleted} text, | for paragraph breaks, * for objects, ^ for the caret. */
export function show(editor: TestEditor, caret = false): string {
  const { model } = editor;
  const root = model.document.getRoot()!;
  const at = new Map<string, string[]>();
  const put = (p: ModelPosition, s: string, front = false) => {
    const k = p.path.join();
    const l = at.get(k) ?? [];
    if (front) l.unshift(s);
    else l.push(s);
    at.set(k, l);
  };
  if (caret) put(model.document.selection.focus!, '^');
  const live = tracking(editor)
    .getSuggestions()
    .filter((s) => s.isInContent)
    .sort((a, b) => b.type.localeCompare(a.type));
  for (const s of live) put(s.range.end, s.type === 'insertion' ? ']' : '}', true);
  for (const s of live) put(s.range.start, s.type === 'insertion' ? '[' : '{');
  const mark = (p: ModelPosition) => (at.get(p.path.join()) ?? []).join('');
  let out = '';
  const walk = (parent: ModelElement) => {
    for (let i = 0; i <= parent.maxOffset; i++) {
      out += mark(model.createPositionAt(parent, i));
      const node = parent.getChildAtOffset?.(i) ?? [...parent.getChildren()].find((n) => n.startOffset! <= i && i < n.endOffset!);
      if (!node) continue;
      if (node.is('$text')) out += node.data[i - node.startOffset!];
      else if (model.schema.isObject(node)) out += '*';
      else {
        if (node.previousSibling) out += '|';
        walk(node as ModelElement);
      }
    }
  };
  walk(root);
  return out;
}
/** Selects by offsets into the document's tags and letters: [block, offset]. */
export function select(editor: TestEditor, a: number[], b: number[] = a) {
  editor.model.change((w) =>
    w.setSelection(
      w.createRange(
        w.createPositionFromPath(editor.model.document.getRoot()!, a),
        w.createPositionFromPath(editor.model.document.getRoot()!, b),
      ),
    ),
  );
}
export const type = (editor: TestEditor, text: string) => {
  for (const c of text) editor.execute('insertText', { text: c });
};
export const data = (editor: TestEditor) => editor.getData({ skipListItemIds: true } as never);
export type { ModelRange };
