/**
 * The short notation of editor tests: | is a paragraph break, * an object, <a;b/c;d> a table; [ ] is inserted and { } deleted text,
 * ^ the caret or the ends of the selection.
 */
import type { Editor, ModelElement, ModelNode, ModelPosition } from 'ckeditor5';

interface Reading {
  /** With marks between the letters. */
  readonly text: string;
  /** The place before each letter, and the last one. */
  readonly places: readonly ModelPosition[];
  /** The place behind each object, by its last letter. */
  readonly behind: ReadonlyMap<number, ModelPosition>;
}

/** The content with its tracked changes, and with `caret` the selection. */
export function show(editor: Editor, { caret = false } = {}): string {
  const marks = new Map<string, string[]>();
  const put = (position: ModelPosition, sign: string, isFirst = false) => {
    const signs = marks.get(position.path.join()) ?? [];
    if (isFirst) signs.unshift(sign);
    else signs.push(sign);
    marks.set(position.path.join(), signs);
  };
  const { selection } = editor.model.document;
  if (caret) for (const position of new Set([selection.anchor!, selection.focus!].slice(selection.isCollapsed ? 1 : 0))) put(position, '^');
  const tracking = editor.plugins.has('TrackChangesEditing') ? editor.plugins.get('TrackChangesEditing') : undefined;
  const live = (tracking?.getSuggestions() ?? []).filter(({ isInContent }) => isInContent);
  live.sort((a, b) => b.type.localeCompare(a.type));
  for (const { type, range } of live) put(range.end, type === 'insertion' ? ']' : '}', true);
  for (const { type, range } of live) put(range.start, type === 'insertion' ? '[' : '{');
  return read(editor, (position) => (marks.get(position.path.join()) ?? []).join('')).text;
}

/** Puts the caret where ^ stands in this part of the content, or selects from one ^ to the next: `select(editor, 'fo^o ba^r')`. */
export function select(editor: Editor, part: string): void {
  const { text, places, behind } = read(editor);
  const [before = '', selected, after = ''] = part.includes('^') ? part.split('^') : ['', part];
  const isRange = part.split('^').length !== 2;
  const start = text.indexOf(before + selected + (isRange ? after : ''));
  if (start < 0) throw new Error(`"${part}" is not in "${text}"`);
  const from = start + before.length;
  const to = isRange ? from + selected!.length : from;
  const end = (isRange && behind.get(to - 1)) || places[to]!;
  editor.model.change((writer) => writer.setSelection(writer.createRange(places[from]!, end)));
}

function read(editor: Editor, marksAt: (position: ModelPosition) => string = () => ''): Reading {
  const { model } = editor;
  const places: ModelPosition[] = [];
  const behind = new Map<number, ModelPosition>();
  let text = '';
  let place = model.createPositionAt(model.document.getRoot()!, 0);
  const write = (letters: string, at = place) => {
    text += letters;
    for (let count = 0; count < letters.length; count++) places.push(at);
  };
  const open = (node: ModelNode) => {
    const isFirst = !node.previousSibling;
    if (node.is('element', 'tableRow')) write(isFirst ? '' : '/');
    else if (node.is('element', 'tableCell')) write(isFirst ? '' : ';');
    else if (!isFirst) write('|');
  };
  const walk = (parent: ModelElement) => {
    for (let offset = 0; offset <= parent.maxOffset; offset++) {
      const position = model.createPositionAt(parent, offset);
      if (model.schema.checkChild(parent, '$text')) place = position;
      text += marksAt(position);
      const node = position.textNode ?? position.nodeAfter;
      if (node?.is('$text')) write(node.data[offset - node.startOffset!]!);
      else if (node?.is('element') && model.schema.isObject(node)) {
        write(node.childCount ? '<' : '*', position);
        if (node.childCount) {
          walk(node);
          write('>');
        }
        behind.set(text.length - 1, model.createPositionAfter(node));
      } else if (node?.is('element')) {
        open(node);
        walk(node);
      }
    }
  };
  walk(model.document.getRoot()!);
  return { text, places: [...places, place], behind };
}
