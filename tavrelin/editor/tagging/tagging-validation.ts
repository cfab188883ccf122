/** A tag whose letters, subscript or superscript were edited is no tag any more. Looks only at what a change touched. */
import {
  ClipboardPipeline,
  Plugin,
  type ClipboardOutputTransformationEvent,
  type DifferItem,
  type ModelNode,
  type ModelPosition,
  type ModelText,
  type ModelWriter,
} from 'ckeditor5';
import { getAllDescendants } from '../fields/model-text.ts';
import { isRecordingChanges } from '../tracked-changes.ts';
import { defineEditedTags, forgetEdits, rememberTag, settleEditedTag, watchNewText } from './edited-tags.ts';
import { getTags, isTagText, Tag } from './tag.ts';
import { lettersOf, structuresEqual } from './text-fragment.ts';

export class TaggingValidation extends Plugin {
  static get pluginName() {
    return 'TaggingValidation' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  init(): void {
    const { editor } = this;
    const { document } = editor.model;
    defineEditedTags(editor);
    const takeSettledTexts = watchNewText(editor);
    document.registerPostFixer((writer) => {
      let hasChanged = false;
      for (const text of [...touchedTexts(document.differ.getChanges()), ...takeSettledTexts()]) {
        if (!text.parent) continue; // joined with its neighbour meanwhile: the next round sees both
        const isChanged = (isTagText(text) && this.check(writer, new Tag(text))) || settleEditedTag(editor, writer, text);
        hasChanged ||= isChanged;
      }
      return hasChanged;
    });
    // a part of a tag is copied as text: pasted as a tag, it would soon read like the whole
    this.listenTo<ClipboardOutputTransformationEvent>(
      editor.plugins.get(ClipboardPipeline),
      'outputTransformation',
      (_event, { content }) =>
        editor.model.change((writer) => {
          for (const tag of getTags(content)) this.check(writer, tag);
          forgetEdits(writer, content);
        }),
    );
  }

  private check(writer: ModelWriter, tag: Tag): boolean {
    const structure = tag.getStructure({ ignoreCase: true });
    const { tagData, nodes } = tag;
    if (tagData.structure && structuresEqual(tagData.structure, structure)) return false;
    const range = tag.createRange(this.editor.model);
    // on all of its text, so that no part lives on when the tag is torn apart
    if (!tagData.structure) writer.setAttribute('tagData', { ...tagData, structure }, range);
    else {
      // formats are not recorded: only other letters can be discarded again
      if (isRecordingChanges(this.editor) && lettersOf(tagData.structure) !== lettersOf(structure)) rememberTag(writer, nodes, tagData);
      writer.removeAttribute('tagData', range);
    }
    return true;
  }
}

function* touchedTexts(changes: readonly DifferItem[]): Generator<ModelText> {
  for (const change of changes) {
    if (change.type !== 'attribute' && !('position' in change)) continue;
    const start = change.type === 'attribute' ? change.range.start : change.position;
    const end = change.type === 'attribute' ? change.range.end.offset : start.offset + (change.type === 'insert' ? change.length : 0);
    for (const node of nodesAround(start, end)) {
      if (node.is('$text')) yield node;
      else if (change.type === 'insert' && node.is('element') && node.startOffset! >= start.offset && node.startOffset! < end)
        for (const inner of getAllDescendants(node)) if (inner.is('$text')) yield inner;
    }
  }
}

/** From the node that ends at or holds the start to the one that begins at the end. */
function* nodesAround(start: ModelPosition, end: number): Generator<ModelNode> {
  for (let node = start.textNode ?? start.nodeBefore ?? start.nodeAfter; node && node.startOffset! <= end; node = node.nextSibling)
    yield node;
}
