/**
 * Writes content into a text as if it had always been there: one paragraph lands inline at the caret,
 * several open the caret's block and close onto what stood behind the caret.
 */
import type { Model, ModelDocumentFragment, ModelElement, ModelNode, ModelPosition, ModelRange, ModelWriter } from 'ckeditor5';
import { markerGroups } from '../marker-names.ts';
import { isTextBlock } from '../fields/model-text.ts';

/**
 * Writing the paragraphs "A" and "B" at "x^y" puts A inline, splits the block into "xA" and "y",
 * then puts B at the start of the second: "xA", "By". The returned range runs from before A to
 * behind B. `start` and `cursor` move along with the writing, so an instance serves one caret and
 * one call.
 */
export class SyncedContentWriter {
  private readonly model: Model;
  private readonly writer: ModelWriter;
  private start: ModelPosition;
  /** Behind what was written last. */
  private cursor: ModelPosition;
  /** The block behind the cursor is what remains of the caret's block. */
  private mergesEnd = false;

  constructor(model: Model, writer: ModelWriter, caret: ModelPosition) {
    this.model = model;
    this.writer = writer;
    this.start = this.cursor = caret;
  }

  /** Takes the nodes out of the fragment. */
  write(fragment: ModelDocumentFragment): ModelRange {
    // Copied into an array first, because each insertion takes a node out of the fragment. An
    // empty fragment yields a collapsed range at the caret.
    const [first, ...others] = [...fragment.getChildren()];
    const last = others.pop();
    let end: ModelPosition | undefined;
    if (first) end = this.placeFirst(first, !last);
    this.insert(others);
    if (last) end = this.placeLast(last);
    return this.writer.createRange(this.start, end ?? this.endOfContent());
  }

  private placeFirst(node: ModelNode, isOnly: boolean): ModelPosition | undefined {
    const { model, writer } = this;
    let block = this.cursor.parent;
    // An image right behind other synced content goes after the whole block instead of splitting
    // it. The parent is then read anew, since the cursor has left the text block.
    if (node.is('element', 'imageBlock') && isTextBlock(model, block) && this.isBehindSyncedContent()) {
      this.start = this.cursor = writer.createPositionAfter(block);
      block = this.cursor.parent;
    }
    if (!isTextBlock(model, block) || model.schema.checkChild(block, node)) this.insert([node]);
    else if (node.is('element', 'paragraph')) return this.openBlock(block, node, isOnly);
    else this.insertBeside(block, node);
    return undefined;
  }

  private openBlock(block: ModelElement, paragraph: ModelElement, isOnly: boolean): ModelPosition | undefined {
    // Read before the insertion, which may fill the block. An empty block is split even with the
    // cursor at its end, and the remainder can take the last paragraph; in "x^" the next node
    // simply goes behind the block.
    const wasEmpty = block.isEmpty;
    this.insert([...paragraph.getChildren()]);
    if (isOnly) return this.cursor;
    if (wasEmpty || !this.cursor.isAtEnd) this.split(block);
    else this.cursor = this.writer.createPositionAfter(block);
    return undefined;
  }

  private insertBeside(block: ModelElement, node: ModelNode): void {
    const { model, writer, cursor } = this;
    const { isAtStart } = cursor;
    // At the start nothing is split: the node goes before the block, which as a whole becomes the
    // remainder.
    if (isAtStart) {
      this.start = this.cursor = writer.createPositionBefore(block);
      this.mergesEnd = true;
    } else if (cursor.isAtEnd) this.cursor = writer.createPositionAfter(block);
    else this.split(block);
    this.insert([node]);
    // The range begins inside a block such as a heading, but before an object such as a table.
    if (isAtStart && !model.schema.isObject(node)) this.start = writer.createPositionAt(node, 0);
  }

  private placeLast(node: ModelNode): ModelPosition | undefined {
    if (!this.mergesEnd || !node.is('element', 'paragraph')) return void this.insert([node]);
    // While `mergesEnd` is set, the node behind the cursor is the remainder, however many nodes
    // were inserted in between.
    this.cursor = this.writer.createPositionAt(this.cursor.nodeAfter!, 0);
    this.insert([...node.getChildren()]);
    return this.cursor;
  }

  /**
   * The end is placed inside a block where possible: at the start of the remainder, or at the end
   * of the last block written. Behind text, inline elements and objects, or when nothing was
   * written, it is the cursor.
   */
  private endOfContent(): ModelPosition {
    const { cursor, writer } = this;
    if (this.mergesEnd) return writer.createPositionAt(cursor.nodeAfter!, 0);
    const node = cursor.nodeBefore;
    const { schema } = this.model;
    const isOpen = node?.is('element') && !schema.isObject(node) && !schema.isInline(node) && !cursor.isEqual(this.start);
    return isOpen ? writer.createPositionAt(node, 'end') : cursor;
  }

  private insert(nodes: readonly ModelNode[]): void {
    for (const node of nodes) {
      this.writer.insert(node, this.cursor);
      // A text node "abc" moves the cursor by 3, an element by 1.
      this.cursor = this.cursor.getShiftedBy(node.offsetSize);
    }
  }

  private split(block: ModelElement): void {
    this.writer.split(this.cursor);
    // After the split `block` holds the first half, so this position lies between the halves.
    this.cursor = this.writer.createPositionAfter(block);
    this.mergesEnd = true;
  }

  private isBehindSyncedContent(): boolean {
    return Array.from(this.model.markers.getMarkersGroup(markerGroups.autoSync)).some((marker) => marker.getEnd().isEqual(this.cursor));
  }
}
