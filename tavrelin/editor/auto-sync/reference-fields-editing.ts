/** Reference fields: copies of a term's definition, a sequence's listing, a compound's structure and the like. */
import { Plugin, type Marker, type ModelDocumentFragment, type ModelRange } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { addTrackedCommand } from '../function-command.ts';
import { autoSyncMarkerName, parseAutoSyncMarkerName, type AutoSyncContentType } from '../marker-names.ts';
import { AutoSyncEditing } from './auto-sync-editing.ts';
import { AutoSync } from './auto-sync-plugin.ts';
import { AutoSyncUI } from './auto-sync-ui.ts';
import { registerAutoSyncContentType } from './content-types.ts';
import { findAndSyncReferenceFields } from './find-reference-fields.ts';
import { addSyncMarker, insertSyncedContent } from './insert-synced-content.ts';
import { outermostAutoSyncMarkers } from '../auto-sync.ts';
import { objectsOf, referenceKinds, type ReferenceText } from './reference-texts.ts';
import { sourceButtons } from './sync-buttons.ts';
import {
  remapReferenceFields,
  replaceReferenceFields,
  syncReferenceFieldFromSource,
  syncReferenceFieldToSource,
  updateReferenceFields,
} from './sync-reference-fields.ts';

/**
 * Registers a content type for each kind of reference text and the commands that insert, sync,
 * replace, remap and find copies. An insert command goes through insertAtSelection to
 * insertReferenceField, which fetches the content, writes it and then marks it. If the object or
 * its field is missing, undefined travels back the same way and the text stays as it was. No list
 * of fields is kept: they are found from the marker names whenever they are asked for.
 */
const insertCommands = {
  insertTermField: 'term',
  insertSequenceField: 'sequence',
  insertCompoundField: 'compound',
  insertRGroupField: 'r-group',
  insertExampleField: 'example',
} as const;

/**
 * Document info has no insert command in the map above, yet its markers count as reference fields.
 * Parts lists are not in the set, so findMarkers passes them over.
 */
const referenceTypes = new Set<AutoSyncContentType>([...Object.values(insertCommands), 'doc-info']);

export class ReferenceFieldsEditing extends Plugin {
  static get pluginName() {
    return 'ReferenceFieldsEditing' as const;
  }
  static get requires() {
    return [AutoSync, AutoSyncUI] as const;
  }

  init(): void {
    const { editor } = this;
    // The texts are fetched inside the arrow function, at each lookup. Fetched here once, they
    // would miss objects added after the editor started.
    for (const { contentType, managerName, uiName, getTexts } of referenceKinds)
      this.registerReferenceFieldContentType(contentType, () => getTexts(objectsOf(editor)), managerName, uiName);
    // The options come last and may be left out: insertTermField with "T" and "definition" gives
    // no range, and insertAtSelection then takes the selection.
    for (const [command, contentType] of Object.entries(insertCommands))
      addTrackedCommand(editor, command, (_editor, targetId: string, extra: string, { range }: { range?: ModelRange } = {}) =>
        this.insertAtSelection(contentType, targetId, extra, range),
      );
    addTrackedCommand(editor, 'syncReferenceFieldFromSource', syncReferenceFieldFromSource);
    addTrackedCommand(editor, 'syncReferenceFieldToSource', syncReferenceFieldToSource);
    addTrackedCommand(editor, 'replaceReferenceFields', replaceReferenceFields);
    addTrackedCommand(editor, 'updateReferenceFields', updateReferenceFields);
    addTrackedCommand(editor, 'remapReferenceFields', remapReferenceFields);
    addTrackedCommand(editor, 'findAndSyncReferenceFields', findAndSyncReferenceFields);
  }

  /** All reference fields of the text, document info among them. */
  get markers(): Marker[] {
    return this.findMarkers(() => true);
  }

  /**
   * The test gets the parsed name, not the marker. A field inside another synced copy is not
   * returned, even if it is wanted.
   */
  findMarkers(isWanted: (field: ReturnType<typeof parseAutoSyncMarkerName>) => boolean): Marker[] {
    return outermostAutoSyncMarkers(this.editor.model, ({ name }) => {
      const field = parseAutoSyncMarkerName(name);
      return referenceTypes.has(field.contentType) && isWanted(field);
    });
  }

  getReferenceText(contentType: string, targetId: string): ReferenceText | undefined {
    const text = this.editor.plugins.get(AutoSyncEditing).getTarget(contentType, targetId) as ReferenceText | undefined;
    if (!text) captureException('Cannot find object', { id: targetId });
    return text;
  }

  getReferenceField(contentType: string, targetId: string, extra: string): ModelDocumentFragment | undefined {
    const text = this.getReferenceText(contentType, targetId);
    const content = text?.getField(extra);
    // Reported only if the object exists, as getReferenceText has already reported a missing one.
    // One failure thus makes one report.
    if (text && !content) captureException('Cannot get reference field', { fieldName: extra, id: targetId });
    return content ?? undefined;
  }

  insertReferenceField(range: ModelRange, contentType: AutoSyncContentType, targetId: string, extra: string): ModelRange | undefined {
    // Fetched before the change block, so a failure leaves the model untouched.
    const content = this.getReferenceField(contentType, targetId, extra);
    if (!content) return undefined;
    return this.editor.model.change((writer) => {
      const inserted = insertSyncedContent(this.editor, content, range);
      // Must follow the insertion, since the marker needs the range that the new content takes up.
      // The extra goes into the name, which is how a later sync knows the field to read.
      addSyncMarker(writer, autoSyncMarkerName(contentType, targetId, { extra }), inserted);
      return inserted;
    });
  }

  registerReferenceFieldContentType(
    name: AutoSyncContentType,
    getTexts: () => readonly ReferenceText[],
    managerName: string,
    uiName: string,
  ): void {
    registerAutoSyncContentType<ReferenceText>(this.editor, name, {
      // With two objects of the same id the first one wins.
      findTarget: (targetId) => getTexts().find(({ id }) => id === targetId),
      targetToModel: (text, extra) => text.getField(extra),
      getButtons: () => sourceButtons(`Re-sync from ${managerName}`, `Sync edits to ${managerName}`),
      uiName,
    });
  }

  private insertAtSelection(
    contentType: AutoSyncContentType,
    targetId: string,
    extra: string,
    range = this.editor.model.document.selection.getFirstRange() ?? undefined,
  ): ModelRange | undefined {
    // The change block inside insertReferenceField joins this one, so content, marker and caret
    // are undone together. Without content the selection stays where it is.
    return this.editor.model.change((writer) => {
      const inserted = range && this.insertReferenceField(range, contentType, targetId, extra);
      if (inserted) writer.setSelection(inserted.end);
      return inserted;
    });
  }
}
