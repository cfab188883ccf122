/** "Listing of Drawing Elements": the numbers and names of all parts, as one copy that follows them. */
import {
  ModelDocumentFragment,
  ModelElement,
  ModelText,
  Plugin,
  type Editor,
  type Marker,
  type ModelNode,
  type ModelPosition,
  type ModelRange,
  type ModelWriter,
} from 'ckeditor5';
import { outermostAutoSyncMarkers, PARTS_LIST_TARGET, type AutoSyncObjects } from '../auto-sync.ts';
import { addTrackedCommand } from '../function-command.ts';
import { autoSyncMarkerName, parseAutoSyncMarkerName } from '../marker-names.ts';
import { isInStruckText } from '../tagging/struck-text.ts';
import { isRecordingChanges } from '../tracked-changes.ts';
import { AutoSyncEditing } from './auto-sync-editing.ts';
import { AutoSync } from './auto-sync-plugin.ts';
import { AutoSyncUI } from './auto-sync-ui.ts';
import { registerAutoSyncContentType } from './content-types.ts';
import { addSyncMarker, insertBlocks, insertSyncedContent, renewSyncedContent } from './insert-synced-content.ts';
import { objectsOf } from './reference-texts.ts';
import { ignoreButton } from './sync-buttons.ts';
import { isTextBlock } from '../fields/model-text.ts';

/**
 * Offers the list of all parts as synced content: it registers the content type, inserts a copy
 * and renews an existing one. Both commands build a new fragment from the parts the configured
 * objects give at that moment, so nothing is cached here. Inserting takes one of two ways. While
 * changes are recorded, heading and list go in together as blocks; otherwise the heading is
 * written first and the list goes into an empty paragraph behind it. Either way the marker covers
 * the list without its heading.
 */
type PartsList = ReturnType<NonNullable<AutoSyncObjects['getPartsList']>>;

const HEADING = 'Listing of Drawing Elements';

export class PartsListEditing extends Plugin {
  static get pluginName() {
    return 'PartsListEditing' as const;
  }
  static get requires() {
    return [AutoSync, AutoSyncUI] as const;
  }

  init(): void {
    const { editor } = this;
    registerAutoSyncContentType<PartsList>(editor, 'parts-list', {
      // The target id is not looked at, since there is one parts list. Even with no parts the
      // target is an empty array, not undefined.
      findTarget: () => this.partsList,
      targetToModel: partsListToFragment,
      uiName: 'parts list',
      getButtons: () => [
        { label: 'Re-sync from the Parts List', execute: (_editor, marker) => editor.execute('syncFromPartsList', marker) },
        ignoreButton('Ignore parts list sync'),
      ],
    });
    addTrackedCommand(editor, 'insertPartsList', () => this.insert());
    addTrackedCommand(editor, 'syncFromPartsList', (_editor, marker: Marker) => renewSyncedContent(editor, marker, this.getPartsList()));
  }

  get partsList(): PartsList {
    return objectsOf(this.editor).getPartsList?.() ?? [];
  }

  getPartsList(): ModelDocumentFragment {
    return partsListToFragment(this.partsList);
  }

  /** Copies that the user has neither edited nor deleted. */
  get syncedPartsListMarkers(): Marker[] {
    const sync = this.editor.plugins.get(AutoSyncEditing);
    // A parts list inside another synced copy is left out too, because only outermost markers come
    // back.
    return outermostAutoSyncMarkers(
      this.editor.model,
      (marker) =>
        parseAutoSyncMarkerName(marker.name).contentType === 'parts-list' &&
        !sync.isUnsynced(marker) &&
        !isInStruckText(this.editor.model, marker.getRange()),
    );
  }

  /** Behind a heading of its own. */
  private insert(): void {
    const { editor } = this;
    const { document } = editor.model;
    const { focus } = document.selection;
    if (!focus) return;
    const list = this.getPartsList();
    const name = autoSyncMarkerName('parts-list', PARTS_LIST_TARGET);
    // One change block makes heading, list, marker and caret a single undo step.
    editor.model.change((writer) => {
      const range = isRecordingChanges(editor)
        ? insertWithHeading(editor, writer, list, focus)
        : insertSyncedContent(editor, list, writer.createRange(writeHeading(editor, writer, focus)));
      addSyncMarker(writer, name, range);
      writer.setSelection(range.end);
    });
  }
}

/** One paragraph for each part, which is never numbered. */
function partsListToFragment(parts: PartsList): ModelDocumentFragment {
  // The nodes are cloned because a node has one parent: adding the originals would take them out
  // of the part's own content. Three parts give three paragraphs, no parts an empty fragment.
  return new ModelDocumentFragment(
    parts.map(({ content }) => listParagraph(Array.from(content.getChildren(), (node) => node._clone(true)))),
  );
}

const listParagraph = (children?: ModelNode[]) => new ModelElement('paragraph', { doNotNumber: true }, children);

/** Gives the place for the list, in an empty paragraph behind the heading. */
function writeHeading(editor: Editor, writer: ModelWriter, caret: ModelPosition): ModelPosition {
  const { parent } = caret;
  let heading = parent as ModelElement;
  if (isTextBlock(editor.model, parent) && parent.isEmpty) {
    writer.setSelection(caret);
    editor.execute('styleParagraphs', 'heading1');
    // Looked up again through the selection, so that nothing depends on the command having kept
    // the element.
    heading = editor.model.document.selection.focus!.parent as ModelElement;
    writer.insertText(HEADING, heading);
  } else {
    let place = caret;
    if (isTextBlock(editor.model, parent)) {
      place = caret.isAtStart ? writer.createPositionBefore(parent) : writer.createPositionAfter(parent);
      // The place was computed before the split and still fits after it. With "foo^bar" as first
      // block the place is offset 1 of the root, which after the split lies between "foo" and
      // "bar".
      if (!caret.isAtStart && !caret.isAtEnd) writer.split(caret);
    }
    heading = writer.createElement('heading1');
    writer.insertText(HEADING, heading);
    writer.insert(heading, place);
  }
  const paragraph = listParagraph();
  writer.insert(paragraph, heading, 'after');
  return writer.createPositionAt(paragraph, 0);
}

/** As a change that can be discarded. */
function insertWithHeading({ model }: Editor, writer: ModelWriter, list: ModelDocumentFragment, caret: ModelPosition): ModelRange {
  const heading = new ModelElement('heading1', {}, new ModelText(HEADING));
  const parts = list.isEmpty ? [listParagraph()] : [...list.getChildren()];
  const { end } = insertBlocks(model, writer, new ModelDocumentFragment([heading, ...parts]), caret);
  // Starts behind the heading to keep it out of the marker. This needs insertBlocks to put in this
  // very heading element, not a clone.
  return writer.createRange(writer.createPositionAt(heading.nextSibling!, 0), end);
}
