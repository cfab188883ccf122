/**
 * Watches over synced content: stretches of text that copy another field of the document.
 * After every change it compares the stretches that were touched with their sources. One that differs is "unsynced" and follows no longer.
 */
import { Plugin, type DifferItem, type Editor, type Marker, type ModelRange } from 'ckeditor5';
import { isAutoSyncMarkerName, markerGroups, parseAutoSyncMarkerName, renewAutoSyncMarkerName } from '../marker-names.ts';
import { MarkerPlaceholders } from '../markers/marker-placeholders.ts';
import { getAutoSyncContentType } from './content-types.ts';
import { matchSyncedContent } from './match-synced-content.ts';
import { convertStoredMarkers } from './stored-markers.ts';

/** Fires "changeSynced" with the marker whose state flips. */
export class AutoSyncEditing extends Plugin {
  static get pluginName() {
    return 'AutoSyncEditing' as const;
  }
  static get requires() {
    return [MarkerPlaceholders] as const;
  }

  /** Names. Not part of the model: undo does not change it, the next comparison does. */
  readonly unsyncedMarkers = new Set<string>();

  constructor(editor: Editor) {
    super(editor);
    editor.config.define('autoSync', { disabled: false, contentTypes: {} });
  }

  init(): void {
    const { config, conversion, model, plugins } = this.editor;
    convertStoredMarkers(this.editor, this.unsyncedMarkers);
    conversion.for('editingDowncast').markerToHighlight({
      model: markerGroups.autoSync,
      // The "unsynced" class is read from the set, which the model knows nothing about. Whoever
      // changes the set must therefore reconvert the marker, or the old class stays in view.
      view: ({ markerName }) => {
        const { contentType, targetId } = parseAutoSyncMarkerName(markerName);
        return {
          classes: ['auto-synced-marker', ...(this.unsyncedMarkers.has(markerName) ? ['unsynced'] : [])],
          attributes: { 'data-field-type': contentType, 'data-field-target': targetId },
        };
      },
    });
    plugins
      .get(MarkerPlaceholders)
      .addMarkerConfig({ prefix: markerGroups.autoSync, behavior: 'keep', onRestoreMarker: renewAutoSyncMarkerName });
    // When disabled, only this automatic comparison is missing; highlighting and explicit calls of
    // `checkUpdateMarker` still work. Returning true makes the editor run its post-fixers again,
    // which settles because the second comparison finds the state already recorded.
    if (!config.get('autoSync')!.disabled) model.document.registerPostFixer(() => this.checkTouched());
  }

  /** `before` had the same text. A copy that was not edited there follows its source, which may have changed just now. */
  takeOver(before: AutoSyncEditing): void {
    // A name that is unsynced in both editors stays so. Deleting from a Set while iterating over
    // it skips no other entry.
    for (const name of this.unsyncedMarkers) {
      if (before.unsyncedMarkers.has(name)) continue;
      // Only the mark is dropped: the text is not compared here and "changeSynced" is not fired.
      this.unsyncedMarkers.delete(name);
      if (this.editor.model.markers.has(name)) this.editor.editing.reconvertMarker(name);
    }
  }

  isUnsynced({ name }: Marker): boolean {
    return this.unsyncedMarkers.has(name);
  }

  getTarget(contentType: string, targetId: string): unknown {
    return getAutoSyncContentType(this.editor, contentType)?.findTarget(targetId);
  }

  getTargetForMarker({ name }: Marker): unknown {
    if (!isAutoSyncMarkerName(name)) return undefined;
    const { contentType, targetId } = parseAutoSyncMarkerName(name);
    return this.getTarget(contentType, targetId);
  }

  /** Gives true when anything changed. */
  checkUpdateMarker(marker: Marker): boolean {
    const { markers, document } = this.editor.model;
    // Deleted text lies in the graveyard. Its marker keeps the state it had, and is not compared
    // there.
    if (!markers.has(marker.name) || marker.getStart().root === document.graveyard) return false;
    return this.updateSyncedMarker(marker, this.getTargetForMarker(marker));
  }

  /** An unsynced stretch that is empty goes. */
  updateSyncedMarker(marker: Marker, target: unknown): boolean {
    const { editing, model } = this.editor;
    const { name } = marker;
    const isSynced = this.equalsSource(marker, target);
    // The set holds the unsynced names, so equal values mean a change: synced now (true) but still
    // listed (true), or differing now (false) and not yet listed (false).
    const isFlipped = isSynced === this.unsyncedMarkers.has(name);
    if (isFlipped) {
      if (isSynced) this.unsyncedMarkers.delete(name);
      else this.unsyncedMarkers.add(name);
      // Comes after the set is changed, because the highlight reads it, and before the event, so
      // that listeners find the new state in the view.
      editing.reconvertMarker(marker);
      this.fire('changeSynced', marker);
    }
    const isGone = !isSynced && !model.hasContent(marker.getRange(), { ignoreMarkers: true });
    // The name remains in the set after its marker is gone, so readers of the set must expect
    // names without a marker.
    if (isGone) model.change((writer) => writer.removeMarker(marker));
    return isFlipped || isGone;
  }

  /**
   * False also when the target is gone or its content type is unknown, so such stretches count as
   * unsynced. Passing undefined as target looks it up once more.
   */
  equalsSource(marker: Marker, target = this.getTargetForMarker(marker)): boolean {
    const { contentType, extra } = parseAutoSyncMarkerName(marker.name);
    const content = target ? getAutoSyncContentType(this.editor, contentType)?.targetToModel(target, extra) : undefined;
    const match = content && matchSyncedContent(content, this.editor.model, marker.getStart());
    // The match begins at the marker's start, so only the ends need comparing. If it ends after
    // "abc" while the marker covers "abcd", the stretch differs. Touching is enough, as the two
    // positions may lie in different elements with no content between them.
    return !!match && match.end.isTouching(marker.getEnd());
  }

  private checkTouched(): boolean {
    const { document, markers } = this.editor.model;
    const changes = document.differ.getChanges();
    // A set, since a marker can be found both by its moved range and by restyled text but needs
    // one comparison.
    const names = new Set<string>();
    for (const { name, data } of document.differ.getChangedMarkers()) {
      if (!isAutoSyncMarkerName(name)) continue;
      // No new range means the marker was removed, which needs no check. A new marker is checked,
      // as is one whose range collapsed because its text went.
      const { oldRange, newRange } = data;
      // text before a marker moves it, which changes nothing
      if (newRange && (!oldRange || newRange.isCollapsed || changes.some((change) => touches(change, newRange)))) names.add(name);
    }
    // Changing attributes leaves the ranges of markers as they were, so these stretches are
    // searched for separately among all synced ones.
    const restyled = changes.filter(({ type }) => type === 'attribute');
    if (restyled.length)
      for (const marker of markers.getMarkersGroup(markerGroups.autoSync))
        if (restyled.some((change) => touches(change, marker.getRange()))) names.add(marker.name);

    let isChanged = false;
    for (const name of names) {
      const marker = markers.get(name);
      // The check must run for every name, as it also updates the state; stopping at the first
      // change would leave the rest uncompared.
      if (marker && this.checkUpdateMarker(marker)) isChanged = true;
    }
    return isChanged;
  }
}

function touches(change: DifferItem, { start, end }: ModelRange): boolean {
  // Must really overlap: restyling offsets 2 to 5 does not touch a stretch from 5 to 8.
  if (change.type === 'attribute') return change.range.start.isBefore(end) && change.range.end.isAfter(start);
  if (!('position' in change)) return false;
  const { position, length } = change;
  // Here the edges count: two characters inserted at 3 end at 5 and so touch a stretch that starts
  // at 5. Text typed right at an edge may belong to the copy.
  return !position.isAfter(end) && !position.getShiftedBy(length).isBefore(start);
}
