/**
 * The HTML of hidden fields. A book takes a third of a second to read or to write, and the page would stand still: `readAhead` and
 * `writeAhead` do it paragraph by paragraph before it is asked for.
 */
import {
  ModelDocumentFragment,
  ModelElement,
  ModelPosition,
  ModelRange,
  ModelText,
  ViewDocumentFragment,
  ViewDowncastWriter,
  type Editor,
  type Model,
  type ModelNode,
  type ViewNode,
} from 'ckeditor5';
import { pause } from '../../common/in-steps.ts';

export const CONTAINER = 'container';
const writing = { skipListItemIds: true };

/** Most names are nothing but words. Written and read as HTML, a thousand of them take half a second. */
const PLAIN_WORDS = /^(?:<p>)?([^\s<>&]+(?: [^\s<>&]+)*)(?:<\/p>)?$/;

/** By HTML. */
const readBefore = new WeakMap<Editor, Map<string, ModelDocumentFragment>>();
const writtenBefore = new WeakMap<ModelElement, { readonly version: number; readonly html: string }>();

export function readHtml(editor: Editor, html: string): ModelDocumentFragment {
  if (!html) return new ModelDocumentFragment();
  const [, words] = PLAIN_WORDS.exec(html) ?? [];
  if (words) return new ModelDocumentFragment(new ModelElement('paragraph', {}, new ModelText(words)));
  const known = readBefore.get(editor);
  const fragment = known?.get(html);
  known?.delete(html);
  return fragment ?? editor.data.toModel(editor.data.processor.toView(html), CONTAINER);
}

export function writeHtml({ data, model }: Editor, container: ModelElement): string {
  if (container.isEmpty) return '';
  const words = plainWordsOf(model, container);
  if (words) return `<p>${words}</p>`;
  const known = writtenBefore.get(container);
  return known?.version === model.document.version ? known.html : data.processor.toData(data.toView(container, writing));
}

function plainWordsOf({ markers }: Model, container: ModelElement): string | undefined {
  const [paragraph, second] = container.getChildren();
  if (second || !paragraph?.is('element', 'paragraph') || !isBare(paragraph)) return undefined;
  const [text, other] = paragraph.getChildren();
  const isPlain = !other && text?.is('$text') && isBare(text) && PLAIN_WORDS.test(text.data);
  return isPlain && markers[Symbol.iterator]().next().done ? text.data : undefined;
}

const isBare = (node: ModelNode): boolean => !!node.getAttributes().next().done;

/** The next field of the editor that gets this HTML takes over what is read here. */
export async function readAhead(editor: Editor, html: string): Promise<void> {
  const { data } = editor;
  const view = data.processor.toView(html);
  const parts: ModelDocumentFragment[] = [];
  for (const nodes of cut([...view.getChildren()], isViewParagraph)) {
    parts.push(data.toModel(new ViewDocumentFragment(view.document, nodes), CONTAINER));
    await pause();
  }
  const offsets = parts.map(({ maxOffset }) => maxOffset);
  const whole = new ModelDocumentFragment(parts.flatMap((part) => [...part.getChildren()]));
  let before = 0;
  for (const [index, { markers }] of parts.entries()) {
    const move = ({ path: [block, ...rest] }: ModelPosition) => new ModelPosition(whole, [block! + before, ...rest]);
    // a marker over several parts was read as its start in one and its end in another
    for (const [name, { start, end }] of markers)
      whole.markers.set(name, new ModelRange(whole.markers.get(name)?.start ?? move(start), move(end)));
    before += offsets[index]!;
  }
  if (!readBefore.has(editor)) readBefore.set(editor, new Map());
  readBefore.get(editor)!.set(html, whole);
}

/** Holds until the editor's next change. Nothing else may be written out of the editor meanwhile. */
export async function writeAhead({ data, model }: Editor, container: ModelElement): Promise<void> {
  if (container.childCount <= PART) return;
  const { version } = model.document;
  const view = new ViewDocumentFragment(data.viewDocument);
  const writer = new ViewDowncastWriter(data.viewDocument);
  data.mapper.clearBindings();
  data.mapper.bindElements(container, view);
  const isAlone = (node: ModelNode) => node.is('element', 'paragraph') && !node.hasAttribute('listItemId');
  for (const nodes of cut([...container.getChildren()], isAlone)) {
    const range = model.createRange(model.createPositionBefore(nodes[0]!), model.createPositionAfter(nodes.at(-1)!));
    data.downcastDispatcher.convert(range, new Map(), writer, writing);
    await pause();
    if (model.document.version !== version) return;
  }
  const end = model.createRange(model.createPositionAt(container, 'end'));
  data.downcastDispatcher.convert(end, markersIn(model, container), writer, writing);
  let html = '';
  for (const nodes of cut([...view.getChildren()], isViewParagraph)) {
    html += data.processor.toData(new ViewDocumentFragment(view.document, nodes));
    await pause();
  }
  writtenBefore.set(container, { version, html });
}

function markersIn(model: Model, container: ModelElement): Map<string, ModelRange> {
  const all = model.createRangeIn(container);
  const found = new Map<string, ModelRange>();
  for (const marker of model.markers) {
    const range = marker.getRange();
    const isAtEdge = range.isCollapsed && (range.start.isEqual(all.start) || range.end.isEqual(all.end));
    const part = isAtEdge ? range : all.getIntersection(range);
    if (part) found.set(marker.name, part);
  }
  return found;
}

const isViewParagraph = (node: ViewNode): boolean => node.is('element', 'p');

/** Fewer would cost more than they spare the page. */
const PART = 50;

/** Only between two nodes that stand alone: lists and captions depend on their neighbours. */
function* cut<Node>(nodes: readonly Node[], standsAlone: (node: Node) => boolean): Generator<readonly Node[]> {
  let start = 0;
  for (let end = PART; end < nodes.length; end++) {
    if (end - start < PART || !standsAlone(nodes[end - 1]!) || !standsAlone(nodes[end]!)) continue;
    yield nodes.slice(start, end);
    start = end;
  }
  if (start < nodes.length) yield nodes.slice(start);
}
