/**
 * Amendment practice shows some formats as rewritten text: superscript, subscript and lists.
 * While changes are tracked, the old text is deleted and a formatted copy inserted. Other formats apply at once, as everywhere.
 */
import {
  ModelLivePosition,
  Plugin,
  uid,
  type DowncastDispatcher,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelRange,
  type ModelWriter,
} from 'ckeditor5';
import type { TrackChangesEditing } from '../collab/track-changes-editing.ts';
import { isClaimAmendingEnabled } from '../claim-editing.ts';
import { MarkerPlaceholders } from '../markers/marker-placeholders.ts';
import { forgetEdits } from '../tagging/edited-tags.ts';
import { numericAttribute } from '../list-numbering.ts';
import { regenerateTagIds } from '../tagging/tag.ts';
import { isTextBlock } from '../fields/model-text.ts';

export class ClaimFormattingMarkupPlugin extends Plugin {
  static get pluginName() {
    return 'ClaimFormattingMarkupPlugin' as const;
  }
  static get requires() {
    return [MarkerPlaceholders] as const;
  }

  afterInit(): void {
    const { commands, plugins } = this.editor;
    if (!isClaimAmendingEnabled(this.editor, 'markup') || !plugins.has('TrackChangesEditing')) return;
    const tracking = plugins.get('TrackChangesEditing');
    for (const name of ['superscript', 'subscript'] as const)
      this.rewrite(tracking, name, (run, options) => this.formatCopy(run, !!(options?.forceValue ?? !commands.get(name)!.value)));
    for (const type of ['bulleted', 'numbered'] as const)
      this.rewrite(tracking, `${type}List`, (run) => this.listCopies(tracking, type, run));
    this.rewrite(tracking, 'listStyle', (run) => {
      if (commands.get('numberedList')?.value === false) this.editor.execute('numberedList');
      return run();
    });
    for (const name of ['updateTag', 'updateTags']) if (commands.get(name)) tracking.enableCommand(name);
    this.markObjects();
  }

  private rewrite(
    tracking: TrackChangesEditing,
    name: string,
    handle: (run: (options?: object) => unknown, options?: { forceValue?: boolean }) => unknown,
  ): void {
    const command = this.editor.commands.get(name);
    if (!command) return;
    const intercept = (event: { stop(): void; return?: unknown }, args: unknown[]) => {
      if (!tracking.isRecording) return;
      event.stop();
      const run = (options?: object) => tracking.runDirectly(() => command.execute(...(options ? [options] : args)));
      event.return = this.editor.model.change(() => handle(run, args[0] as object));
    };
    this.listenTo(command, 'execute', intercept as never, { priority: 'highest' });
  }

  /** "fo{o}[o]": the copy stands right behind the old text. */
  private formatCopy(run: (options?: object) => unknown, forceValue: boolean): unknown {
    const { model } = this.editor;
    const { selection } = model.document;
    if (selection.isCollapsed) return run({ forceValue });
    return model.change((writer) => {
      const copy = this.copyLiveText(writer, selection.getFirstRange()!);
      model.deleteContent(selection, { direction: 'forward' });
      writer.setSelection(model.insertContent(copy));
      return run({ forceValue });
    });
  }

  /** "one{|two}[|two]": list items with the live text follow the old blocks. */
  private listCopies(tracking: TrackChangesEditing, type: 'bulleted' | 'numbered', run: () => unknown): unknown {
    const { model } = this.editor;
    const runs: ModelElement[][] = [];
    for (const block of model.document.selection.getSelectedBlocks()) {
      if (!isTextBlock(model, block)) continue;
      if (runs.at(-1)?.at(-1) === block.previousSibling) runs.at(-1)!.push(block);
      else runs.push([block]);
    }
    return model.change((writer) => {
      const copies = runs.flatMap((blocks) => this.rewriteBlocks(writer, tracking, blocks));
      if (!copies.length) return undefined;
      writer.setSelection(copies.map((copy) => writer.createRangeIn(copy)));
      // the engine would change the whole list around an item, the old ones too
      const isOtherList = copies.every((copy) => copy.hasAttribute('listType') && copy.getAttribute('listType') !== type);
      if (isOtherList) {
        for (const copy of copies) writer.setAttribute('listType', type, copy);
        return undefined;
      }
      const inner = innerItemsBehind(copies.at(-1)!);
      const result = run();
      for (const [item, indent] of inner) writer.setAttribute('listIndent', indent, item);
      return result;
    });
  }

  /** Marks neighbouring blocks as deleted and gives the copies inserted behind them. */
  private rewriteBlocks(writer: ModelWriter, tracking: TrackChangesEditing, blocks: readonly ModelElement[]): ModelElement[] {
    const { model } = this.editor;
    const [first, last] = [blocks[0]!, blocks.at(-1)!];
    const copies = blocks.flatMap((block) => {
      const copy = writer.cloneElement(block, false);
      if (copy.hasAttribute('listItemId')) writer.setAttribute('listItemId', uid(), copy); // else the engine changes the old item too
      writer.append(this.copyLiveText(writer, model.createRangeIn(block)), copy);
      return copy.isEmpty && !block.isEmpty ? [] : [copy]; // all of it was deleted
    });
    if (!copies.length) return [];
    const previous = isTextBlock(model, first.previousSibling) ? first.previousSibling : undefined;
    const start = previous ? writer.createPositionAt(previous, 'end') : writer.createPositionAt(first, 0);
    const behind = ModelLivePosition.fromPosition(writer.createPositionAt(last, 'end'), 'toNext');
    model.deleteContent(writer.createSelection(writer.createRange(start, behind)), { doNotFixSelection: true, doNotAutoparagraph: true });
    const old = behind.parent as ModelElement;
    behind.detach();
    for (const copy of copies.toReversed()) writer.insert(copy, old, 'after');
    tracking.markAsInserted(writer.createRange(writer.createPositionAfter(old), writer.createPositionAfter(copies.at(-1)!)));
    // without a block before it, the old one would stay as an empty one when all is accepted
    if (!previous && old === last) tracking.markAsDeleted(writer.createRange(start, writer.createPositionAt(copies[0]!, 0)));
    return copies;
  }

  private copyLiveText(writer: ModelWriter, range: ModelRange): ModelDocumentFragment {
    const placeholders = this.editor.plugins.get(MarkerPlaceholders);
    const copy = placeholders.getSelectedContentWithPlaceholders(range, (name) =>
      name.startsWith('suggestion:deletion:') ? 'removeContent' : 'discard',
    );
    regenerateTagIds(writer, copy);
    forgetEdits(writer, copy);
    return copy;
  }

  /** Pictures and formulas cannot be underlined or struck through: an element over them shows it. */
  private markObjects(): void {
    const addMark = (dispatcher: DowncastDispatcher) => {
      for (const name of ['imageInline', 'mathml'])
        dispatcher.on(
          `insert:${name}`,
          (_event, { item }, { mapper, writer }) => {
            const view = mapper.toViewElement(item);
            if (view)
              writer.insert(
                writer.createPositionAt(view, 'end'),
                writer.createUIElement('span', { class: 'claim-amending-markup-element', contenteditable: 'false' }),
              );
          },
          { priority: 'low' },
        );
    };
    this.editor.conversion.for('editingDowncast').add(addMark);
  }
}

/** The engine moves them out when the item before them leaves the list, and discarding would not move them back. */
function innerItemsBehind(copy: ModelElement): [item: ModelElement, indent: number][] {
  const items: [ModelElement, number][] = [];
  for (let item = copy.nextSibling; item?.is('element', 'listItem'); item = item.nextSibling)
    items.push([item, numericAttribute(item, 'listIndent')]);
  return items;
}
