/** Pasted tags become tags of their own, and names of objects in pasted text are tagged. */
import { ClipboardPipeline, Plugin, priorities, UndoEditing, type ModelElement, type ModelRange } from 'ckeditor5';
import { newTagId, type TagData } from '../tag-data.ts';
import { TaggableSet } from '../taggable.ts';
import { addRenewal } from '../undo-step.ts';
import { findRendering, offeredTaggables } from './offered-taggables.ts';
import { findAndTag } from './find-and-tag.ts';

/** Letters. The names in a longer text are tagged little by little once it is on the screen. */
const SEARCHED_AT_ONCE = 50_000;
/** Milliseconds of searching between which the page is free. Showing what was found takes as long again. */
const SEARCH_TIME = 20;

export class TagOnPaste extends Plugin {
  static get pluginName() {
    return 'TagOnPaste' as const;
  }
  static get requires() {
    return [ClipboardPipeline, UndoEditing] as const;
  }

  /** Blocks whose names are still to be tagged. Those whose paste was undone wait for the redo. */
  private readonly waiting = new Set<ModelElement>();
  private timer?: ReturnType<typeof setTimeout>;

  init(): void {
    // behind the fixing of blanks around the text, before markers are restored
    this.listenTo(
      this.editor.plugins.get(ClipboardPipeline),
      'contentInsertion',
      (_event, { resultRange }: { resultRange?: ModelRange }) => resultRange && this.adopt(resultRange),
      { priority: priorities.lowest - 1 },
    );
    for (const name of ['undo', 'redo']) this.listenTo(this.editor.commands.get(name)!, 'execute', () => this.tagSoon());
  }

  override destroy(): void {
    clearTimeout(this.timer);
    super.destroy();
  }

  private adopt(range: ModelRange): void {
    const { editor } = this;
    const taggables = offeredTaggables(editor);
    const { renderingConversionOnPaste: conversions = {} } = editor.config.get('tagging') ?? {};
    const ids = new Map<string, string>();
    let isReworded = false;
    editor.model.change((writer) => {
      const texts = [...range.getItems()].filter((item) => item.is('$textProxy'));
      const tagged = texts.filter((text) => text.hasAttribute('tagData'));
      const isLong = texts.reduce((letters, { offsetSize }) => letters + offsetSize, 0) > SEARCHED_AT_ONCE;
      const blocks = [...new Set(texts.map(({ parent }) => parent as ModelElement))];
      for (const [place, pasted] of tagged.map((text) => [writer.createRangeOn(text), text.getAttribute('tagData') as TagData] as const)) {
        const { rendering = 'default' } = pasted;
        const id = ids.get(pasted.id) ?? newTagId();
        ids.set(pasted.id, id);
        const taggable =
          findRendering(taggables, pasted.value, rendering) ?? findRendering(taggables, pasted.value, conversions[rendering] ?? '');
        isReworded ||= !!taggable && taggable.name !== rendering;
        writer.setAttribute('tagData', { ...pasted, id, rendering: taggable?.name ?? rendering, broken: !taggable }, place);
      }
      const names = TaggableSet.fromTaggables(taggables);
      if (!isLong) return void findAndTag(editor, range, names);
      // the first and the last may hold older text too
      for (const block of blocks.splice(1, blocks.length - 2)) this.waiting.add(block);
      for (const block of blocks) findAndTag(editor, range.getIntersection(writer.createRangeIn(block))!, names);
      this.tagSoon();
    });
    if (isReworded) editor.model.enqueueChange(() => editor.execute('updateTags'));
  }

  private tagSoon(): void {
    clearTimeout(this.timer);
    if (this.waiting.size) this.timer = setTimeout(() => this.tagSome());
  }

  private tagSome(): void {
    const { editor, waiting } = this;
    const end = performance.now() + SEARCH_TIME;
    const done: ModelElement[] = [];
    editor.model.enqueueChange({ isUndoable: false }, (writer) => {
      addRenewal(writer.batch, () => done.forEach((block) => waiting.add(block)));
      const names = TaggableSet.fromTaggables(offeredTaggables(editor));
      for (const block of waiting) {
        if (block.root.rootName === '$graveyard') continue;
        waiting.delete(block);
        done.push(block);
        findAndTag(editor, writer.createRangeIn(block), names);
        if (performance.now() > end) break;
      }
    });
    if (done.length) this.tagSoon();
  }
}
