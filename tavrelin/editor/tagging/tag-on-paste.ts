/** Pasted tags become tags of their own, and names of objects in pasted text are tagged. */
import { ClipboardPipeline, Plugin, priorities, type ModelRange } from 'ckeditor5';
import { newTagId, type TagData } from '../tag-data.ts';
import { TaggableSet } from '../taggable.ts';
import { findRendering, offeredTaggables } from './offered-taggables.ts';
import { findAndTag } from './find-and-tag.ts';

export class TagOnPaste extends Plugin {
  static get pluginName() {
    return 'TagOnPaste' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  init(): void {
    // behind the fixing of blanks around the text, before markers are restored
    this.listenTo(
      this.editor.plugins.get(ClipboardPipeline),
      'contentInsertion',
      (_event, { resultRange }: { resultRange?: ModelRange }) => resultRange && this.adopt(resultRange),
      { priority: priorities.lowest - 1 },
    );
  }

  private adopt(range: ModelRange): void {
    const { editor } = this;
    const taggables = offeredTaggables(editor);
    const { renderingConversionOnPaste: conversions = {} } = editor.config.get('tagging') ?? {};
    const ids = new Map<string, string>();
    let isReworded = false;
    editor.model.change((writer) => {
      const texts = [...range.getItems()].filter((item) => item.is('$textProxy') && item.hasAttribute('tagData'));
      for (const [place, pasted] of texts.map((text) => [writer.createRangeOn(text), text.getAttribute('tagData') as TagData] as const)) {
        const { rendering = 'default' } = pasted;
        const id = ids.get(pasted.id) ?? newTagId();
        ids.set(pasted.id, id);
        const taggable =
          findRendering(taggables, pasted.value, rendering) ?? findRendering(taggables, pasted.value, conversions[rendering] ?? '');
        isReworded ||= !!taggable && taggable.name !== rendering;
        writer.setAttribute('tagData', { ...pasted, id, rendering: taggable?.name ?? rendering, broken: !taggable }, place);
      }
      findAndTag(editor, range, TaggableSet.fromTaggables(taggables));
    });
    if (isReworded) editor.model.enqueueChange(() => editor.execute('updateTags'));
  }
}
