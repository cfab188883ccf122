/**
 * Brings the text of an editor to other HTML by changing only what differs. Caret, selection and undo steps stay: `setData` would
 * put a new text in place of the old one. The changes themselves are no undo step.
 */
import type {
  EditingView,
  Editor,
  Model,
  ModelDocumentFragment,
  ModelElement,
  ModelItem,
  ModelNode,
  ModelPosition,
  ModelRange,
  ModelWriter,
} from 'ckeditor5';
import { betweenEqualEnds, findDifferences, type Difference } from '../../common/text/differences.ts';

export function changeToHtml(editor: Editor, html: string): void {
  const { data, editing, model } = editor;
  const root = model.document.getRoot()!;
  const next = data.parse(html);
  const hasCaret = editing.view.getDomRoot()?.contains(getSelection()!.anchorNode);
  model.enqueueChange({ isUndoable: false, isLocal: false }, (writer) => {
    const { selection } = model.document;
    if (hasCaret && !selection.hasOwnRange) writer.setSelection(selection.getFirstRange()); // else it stays at the start
    changeText(writer, root, next);
  });
  if (hasCaret) drawCaret(editing.view);
}

/** Tells what two versions of a text have in common. */
export interface TextSigns {
  readonly ofBlock: (block: ModelElement) => string;
  /** One for each place in the paragraph. */
  readonly ofLetters: (paragraph: ModelElement) => readonly string[];
}

/** Also brings saved markers to where they are in the wanted text, but for those named. */
export function changeText(
  writer: ModelWriter,
  root: ModelElement,
  wanted: ModelDocumentFragment,
  otherMarkers: ReadonlySet<string> = new Set(),
  signs = readSigns(writer.model, wanted),
): void {
  changeBlocks(writer, root, wanted, signs);
  changeMarkers(writer, root, wanted, otherMarkers);
}

/** Blocks are known by the tracked insertion that brought them: of two breaks, one has to be told from the other. */
function readSigns({ markers, schema }: Model, wanted: ModelDocumentFragment): TextSigns {
  const group = 'suggestion:insertion';
  const ranges = [
    ...Array.from(markers.getMarkersGroup(group), (marker) => [marker.name, marker.getRange()] as const),
    ...[...wanted.markers].filter(([name]) => name.startsWith(group)),
  ];
  const insertions = new Map<unknown, string>(
    ranges.flatMap(([name, range]) => Array.from(range.getItems({ shallow: true }), (item) => [item, name] as const)),
  );
  return {
    ofBlock: (block) => `${schema.checkChild(block, '$text') ? '\n' : block.name}${insertions.get(block) ?? ''}`,
    ofLetters: (block) => Array.from(block.getChildren()).flatMap((node) => (node.is('$text') ? node.data.split('') : keyOf(node))),
  };
}

/** Without the focus an editor leaves the browser's caret where it is, and takes it for the right one when the focus comes back. */
function drawCaret({ document: { isFocused, selection }, domConverter }: EditingView): void {
  if (isFocused || !selection.anchor) return;
  const [anchor, focus] = [selection.anchor, selection.focus!].map((place) => domConverter.viewPositionToDom(place));
  if (anchor && focus) getSelection()!.setBaseAndExtent(anchor.parent, anchor.offset, focus.parent, focus.offset);
}

function changeBlocks(writer: ModelWriter, parent: ModelElement, next: ModelElement | ModelDocumentFragment, signs: TextSigns): void {
  const [old, wanted] = [parent, next].map((each) => [...each.getChildren()] as ModelElement[]) as [ModelElement[], ModelElement[]];
  const read = (block: ModelElement) => signs.ofBlock(block) + keyOf(block);
  for (const { from, to, start, end } of findDifferences(old.map(read), wanted.map(read)).reverse())
    changeRun(writer, writer.createPositionAt(parent, from), old.slice(from, to), wanted.slice(start, end), signs);
}

/**
 * The paragraphs between two tables, or other objects, are changed together. Objects that are gone make room first and new ones come
 * last: the paragraphs around them stay the same.
 */
function changeRun(
  writer: ModelWriter,
  { offset, parent }: ModelPosition,
  old: readonly ModelElement[],
  wanted: readonly ModelElement[],
  signs: TextSigns,
): void {
  const isText = (block: ModelElement) => writer.model.schema.checkChild(block, '$text');
  const [objects, next] = [old, wanted].map((blocks) => blocks.filter((block) => !isText(block))) as [ModelElement[], ModelElement[]];
  const differences = findDifferences(objects.map(signs.ofBlock), next.map(signs.ofBlock));
  const gone = new Set(differences.flatMap(({ from, to }) => objects.slice(from, to)));
  const added = new Set(differences.flatMap(({ start, end }) => next.slice(start, end)));
  for (const object of gone) writer.remove(object);

  const between = (blocks: readonly ModelElement[]) =>
    blocks.reduce<ModelElement[][]>(
      (runs, block) => {
        if (isText(block)) runs.at(-1)!.push(block);
        else if (!gone.has(block) && !added.has(block)) runs.push([]);
        return runs;
      },
      [[]],
    );
  const runs = between(old);
  let at = offset;
  for (const [index, paragraphs] of between(wanted).entries()) {
    const run = runs[index]!;
    if (run.length && paragraphs.length) changeParagraphs(writer, run, paragraphs, signs);
    else {
      for (const block of run) writer.remove(block);
      for (const block of paragraphs.toReversed()) writer.insert(copy(writer, block), writer.createPositionAt(parent as ModelElement, at));
    }
    at += paragraphs.length + 1;
  }
  for (const [index, block] of wanted.entries()) {
    const place = writer.createPositionAt(parent as ModelElement, offset + index);
    if (added.has(block)) writer.insert(copy(writer, block), place);
    else if (!isText(block)) {
      changeAttributes(writer, place.nodeAfter!, block);
      changeBlocks(writer, place.nodeAfter as ModelElement, block, signs);
    }
  }
}

/** Blocks of text are one text, in which a line break counts as one letter: so a block that was split keeps its caret and its steps. */
function changeParagraphs(writer: ModelWriter, old: readonly ModelElement[], wanted: readonly ModelElement[], signs: TextSigns): void {
  for (const { from, to, start, end } of findWords(lettersOf(old, signs), lettersOf(wanted, signs)).reverse()) {
    const place = placeAt(writer.model, old, from);
    remove(writer, place, to - from);
    insert(writer, place, wanted, start, end);
  }
  let block = old[0]!;
  for (const model of wanted) {
    if (block.name !== model.name) writer.rename(block, model.name);
    changeAttributes(writer, block, model);
    for (const node of model.getChildren()) {
      const range = writer.createRange(writer.createPositionAt(block, node.startOffset!), writer.createPositionAt(block, node.endOffset!));
      const parts = Array.from(range.getItems({ shallow: true }), (item) => [item, writer.createRangeOn(item)] as const);
      if (node.is('$text')) for (const [item, place] of parts) changeAttributes(writer, item, node, place);
    }
    block = block.nextSibling as ModelElement;
  }
}

function remove(writer: ModelWriter, place: ModelPosition, count: number): void {
  while (count) {
    const block = place.parent as ModelElement;
    const size = Math.min(block.maxOffset - place.offset, count);
    if (size) writer.remove(writer.createRange(place, place.getShiftedBy(size)));
    else writer.merge(writer.createPositionAfter(block));
    count -= size || 1;
  }
}

function insert(writer: ModelWriter, place: ModelPosition, wanted: readonly ModelElement[], start: number, end: number): void {
  while (start < end) {
    const from = placeAt(writer.model, wanted, start);
    const size = Math.min((from.parent as ModelElement).maxOffset - from.offset, end - start);
    if (size) {
      for (const item of writer.createRange(from, from.getShiftedBy(size)).getItems({ shallow: true })) {
        writer.insert(copy(writer, item), place);
        place = place.getShiftedBy(item.offsetSize);
      }
    } else {
      writer.split(place);
      place = writer.createPositionAt(place.parent.nextSibling as ModelElement, 0);
    }
    start += size || 1;
  }
}

function changeAttributes(writer: ModelWriter, item: ModelItem, wanted: ModelNode, place: ModelItem | ModelRange = item): void {
  for (const key of new Set([...item.getAttributeKeys(), ...wanted.getAttributeKeys()])) {
    const [old, value] = [item.getAttribute(key), wanted.getAttribute(key)];
    if (JSON.stringify(old) === JSON.stringify(value) || (key === LIST_ITEM && old && value)) continue;
    if (value === undefined) writer.removeAttribute(key, place as ModelRange);
    else writer.setAttribute(key, value, place as ModelRange);
  }
}

function changeMarkers(
  writer: ModelWriter,
  root: ModelElement,
  { markers: wanted }: ModelDocumentFragment,
  others: ReadonlySet<string>,
): void {
  const { markers } = writer.model;
  for (const marker of [...markers])
    if (marker.affectsData && marker.getStart().root === root && !wanted.has(marker.name) && !others.has(marker.name))
      writer.removeMarker(marker);
  for (const [name, { start, end }] of wanted) {
    const [from, to] = [start, end].map(({ path }) => writer.model.createPositionFromPath(root, path)) as [ModelPosition, ModelPosition];
    const range = writer.createRange(from, to);
    const marker = markers.get(name);
    if (!marker) writer.addMarker(name, { range, usingOperation: true, affectsData: true });
    else if (!marker.getRange().isEqual(range)) writer.updateMarker(marker, { range });
  }
}

/** Made anew whenever text is read. */
const LIST_ITEM = 'listItemId';
const keyOf = (node: object): string => JSON.stringify(node, (key, value) => (key === LIST_ITEM ? undefined : value));

const lettersOf = (blocks: readonly ModelElement[], signs: TextSigns): string[] =>
  blocks.flatMap((block, index) => [...(index ? [signs.ofBlock(block)] : []), ...signs.ofLetters(block)]);

/** Whole words differ, without the letters they begin and end with: "lever" and "arm" have no "r" in common. */
function findWords(old: readonly string[], wanted: readonly string[]): Difference[] {
  const [before, after] = [old, wanted].map((letters) => {
    const starts = letters.flatMap((letter, at) => (isPart(letter) && isPart(letters[at - 1]) ? [] : [at]));
    return { words: starts.map((at, index) => letters.slice(at, starts[index + 1]).join('')), starts: [...starts, letters.length] };
  }) as [{ words: string[]; starts: number[] }, { words: string[]; starts: number[] }];
  return findDifferences(before.words, after.words).map((word) => {
    const [from, to, start, end] = [before.starts[word.from]!, before.starts[word.to]!, after.starts[word.start]!, after.starts[word.end]!];
    const rest = betweenEqualEnds(old.slice(from, to), wanted.slice(start, end));
    return { from: from + rest.from, to: from + rest.to, start: start + rest.start, end: start + rest.end };
  });
}
const isPart = (letter = ''): boolean => /^[\p{L}\p{M}\p{N}]$/u.test(letter);

function placeAt(model: Model, blocks: readonly ModelElement[], letter: number): ModelPosition {
  let at = 0;
  while (letter > blocks[at]!.maxOffset) letter -= blocks[at++]!.maxOffset + 1;
  return model.createPositionAt(blocks[at]!, letter);
}

const copy = (writer: ModelWriter, item: ModelItem) =>
  item.is('element') ? writer.cloneElement(item) : writer.createText((item as { readonly data: string }).data, item.getAttributes());
