/**
 * The label in front of a claim: its number, in some windows the old and the new one, and its status.
 * It stands in the name of a marker at the claim's first place and is no part of the text.
 */
import {
  Plugin,
  type Marker,
  type ModelRange,
  type ViewDowncastWriter,
  type ViewElement,
  type ViewPosition,
  type ViewUIElement,
} from 'ckeditor5';
import { isClaimAmendingEnabled } from '../claim-editing.ts';
import { FunctionCommand } from '../function-command.ts';
import { claimUiDataKeys, claimUiDataMarkerName, markerGroups, parseClaimUiDataMarkerName, type ClaimUiDataKey } from '../marker-names.ts';
import { ClaimsEditing } from './claims-editing.ts';

const LABEL = 'data-claim-ui-element';

/** What stands around a value. */
const texts: Record<ClaimUiDataKey, readonly [before: string, behind: string, separator: string]> = {
  'claim-number': ['', '.', ' '],
  'claim-number-old': ['', '', ''],
  'claim-number-new': ['', '', '. '],
  'claim-status': ['(', ')', ' '],
};

export class ClaimUIElement extends Plugin {
  static get pluginName() {
    return 'ClaimUIElement' as const;
  }
  static get requires() {
    return [ClaimsEditing] as const;
  }

  init(): void {
    const { editor } = this;
    const { commands, conversion, editing, model } = editor;
    const add = <Args extends unknown[], Result>(name: string, run: (...args: Args) => Result) =>
      commands.add(name, new FunctionCommand(editor, (_editor, ...args: Args) => run(...args), { affectsData: false }));
    add('getClaimUIData', (key: ClaimUiDataKey) => this.fields.get(key) ?? null);
    add('updateClaimUIData', (key: ClaimUiDataKey, value: string) => this.update(key, value));

    const shown = claimUiDataKeys.filter((key) => {
      if (key === 'claim-number') return true;
      return isClaimAmendingEnabled(editor, key === 'claim-status' ? 'status' : 'numberMarkup');
    });
    conversion.for('editingDowncast').markerToElement({
      model: markerGroups.claimUiData,
      view: ({ markerName }, { writer }) => drawLabel(writer, markerName, shown),
    });
    conversion.for('upcast').elementToMarker({
      view: { name: markerGroups.claimUiData, attributes: LABEL },
      model: (element) => `${markerGroups.claimUiData}:${element.getAttribute(LABEL)}`,
    });
    this.listenTo(model.document, 'change:data', () => this.keepInPlace());
    editing.view.document.registerPostFixer((writer) => this.keepFirst(writer));
  }

  private get marker(): Marker | undefined {
    return this.editor.model.markers.getMarkersGroup(markerGroups.claimUiData).next().value;
  }
  private get fields(): Map<ClaimUiDataKey, string> {
    return this.marker ? parseClaimUiDataMarkerName(this.marker.name) : new Map();
  }
  private get firstPlace(): ModelRange {
    const { model } = this.editor;
    const root = model.document.getRoot()!;
    const block = root.getChild(0);
    return model.createRange(model.createPositionAt(block?.is('element') ? block : root, 0));
  }

  /** An empty value clears the field. Without operations: undo must not see the label. */
  private update(key: ClaimUiDataKey, value: string): void {
    const { marker, fields } = this;
    fields.delete(key);
    if (value) fields.set(key, value);
    const name = claimUiDataMarkerName(fields);
    if (name === marker?.name) return;
    this.editor.model.enqueueChange({ isUndoable: false }, (writer) => {
      if (marker) writer.removeMarker(marker);
      if (fields.size) writer.addMarker(name, { range: this.firstPlace, usingOperation: false, affectsData: false });
    });
  }

  /** Text typed or deleted at the start moves the marker along. */
  private keepInPlace(): void {
    const { marker, firstPlace } = this;
    if (!marker || marker.getRange().isEqual(firstPlace)) return;
    this.editor.model.enqueueChange({ isUndoable: false }, (writer) => writer.updateMarker(marker, { range: firstPlace }));
  }

  /** Before all tags, marks and formats; and the caret never stands in front of it. */
  private keepFirst(writer: ViewDowncastWriter): boolean {
    const { mapper, view } = this.editor.editing;
    const [label] = this.marker ? (mapper.markerNameToElements(this.marker.name) ?? []) : [];
    const block = label && mapper.toViewElement(this.firstPlace.start.parent as never);
    if (!label || !block) return false;
    const { selection } = view.document;
    let hasChanged = false;
    if (block.getChild(0) !== label) {
      const { childCount } = block;
      // taken out of the marks and formats that have been put around it, else they would move along
      for (const around of label.getAncestors({ parentFirst: true }))
        if (around.is('attributeElement')) writer.unwrap(writer.createRangeOn(label), around);
      writer.move(writer.createRangeOn(label), writer.createPositionAt(block, 0));
      const added = block.childCount - childCount;
      /** The selection does not follow what is put in front of it, and the next letter would come before the last one. */
      const follow = (place: ViewPosition) => (place.parent === block && place.offset ? place.getShiftedBy(added) : place);
      const range = selection.getFirstRange();
      if (added && range && !selection.isFake)
        writer.setSelection(writer.createRange(follow(range.start), follow(range.end)), { backward: selection.isBackward });
      hasChanged = true;
    }
    const behind = writer.createPositionAfter(label);
    const [start, end] = [selection.getFirstPosition(), selection.getLastPosition()];
    if (!view.document.isFocused || !start || !end || !isInFront(start, behind, block)) return hasChanged;
    writer.setSelection(writer.createRange(behind, isInFront(end, behind, block) ? behind : end), { backward: selection.isBackward });
    return true;
  }
}

function isInFront(position: ViewPosition, behind: ViewPosition, block: ViewElement): boolean {
  return position.parent === block && position.isBefore(behind);
}

function drawLabel(writer: ViewDowncastWriter, markerName: string, shown: readonly ClaimUiDataKey[]): ViewUIElement {
  const fields = parseClaimUiDataMarkerName(markerName);
  return writer.createUIElement('span', { [LABEL]: markerName, contenteditable: 'false' }, function (this: ViewUIElement, document) {
    const element = this.toDomElement(document);
    for (const key of shown) {
      const value = fields.get(key);
      if (!value) continue;
      const [before, behind, separator] = texts[key];
      const field = document.createElement('span');
      field.className = key;
      field.setAttribute(`data-${key}`, '');
      field.textContent = before + value + behind + separator;
      element.append(field);
    }
    return element;
  });
}
