/** A balloon at content that differs from its source: it says so, and offers the ways to settle it. */
import { BalloonPanelView, Plugin, View, type Marker } from 'ckeditor5';
import { markerGroups, parseAutoSyncMarkerName } from '../marker-names.ts';
import { isInStruckText } from '../tagging/struck-text.ts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';
import { AutoSyncEditing } from './auto-sync-editing.ts';
import { getAutoSyncContentType } from './content-types.ts';
import { isOutermostAutoSyncMarker } from '../auto-sync.ts';

export class AutoSyncUI extends Plugin {
  static get pluginName() {
    return 'AutoSyncUI' as const;
  }
  static get requires() {
    return [AutoSyncEditing] as const;
  }

  private isDisabled = false;
  /**
   * Set only while a balloon is up. The marker is kept to tell whether the selection is still in
   * the same stretch.
   */
  private shown: { readonly marker: Marker; readonly balloon: PopoverBalloonPanelView } | undefined;

  init(): void {
    const { model, plugins, ui } = this.editor;
    // Moving within one stretch keeps its balloon, while the two events below rebuild it, since
    // focus or the sync state may have changed for the same marker.
    this.listenTo(model.document.selection, 'change:range', () => this.checkRefreshBalloon());
    this.listenTo(ui.focusTracker, 'change:isFocused', () => this.refreshBalloon());
    this.listenTo(plugins.get(AutoSyncEditing), 'changeSynced', () => this.refreshBalloon());
  }

  override destroy(): void {
    this.removeBalloon();
    super.destroy();
  }

  /** No balloon is shown while disabled (review mode). */
  setSyncOptionsDisabled(isDisabled: boolean): void {
    this.isDisabled = isDisabled;
    this.refreshBalloon();
  }

  refreshBalloon(): void {
    // Without this, the check would see the same marker still shown and return early, leaving
    // outdated text and buttons.
    this.removeBalloon();
    this.checkRefreshBalloon();
  }

  checkRefreshBalloon(): void {
    const marker = this.findMarker();
    if (marker && marker === this.shown?.marker) return;
    this.removeBalloon();
    if (marker) this.showBalloon(marker);
  }

  removeBalloon(): void {
    this.shown?.balloon.destroy();
    this.shown = undefined;
  }

  /** The selection lies inside it: at its very start or end the user may mean the text beside it. */
  private findMarker(): Marker | undefined {
    const { model, plugins, ui } = this.editor;
    const range = model.document.selection.getFirstRange();
    if (this.isDisabled || !ui.focusTracker.isFocused || !range) return undefined;
    // The first name that passes all tests wins, in the order in which the names were added to the
    // set.
    for (const name of plugins.get(AutoSyncEditing).unsyncedMarkers) {
      // May be null, as names can outlast their markers in the set.
      const marker = model.markers.get(name);
      const held = marker?.getRange();
      if (!marker || !held || held.isCollapsed || held.root === model.document.graveyard) continue;
      const [atStart, atEnd] = [range.start.isTouching(held.start), range.end.isTouching(held.end)];
      // For a stretch from 4 to 10, a selection from 5 to 7 passes, and so does one over exactly 4
      // to 10. One from 2 to 7 does not.
      if (!held.containsRange(range, true) && !(atStart && atEnd)) continue;
      // Drops a caret at either edge and a selection that shares just one edge, such as 4 to 7.
      // Covering the whole stretch is allowed.
      if ((atStart || atEnd) && (range.isCollapsed || !(atStart && atEnd))) continue;
      if (isOutermostAutoSyncMarker(marker, model.markers.getMarkersGroup(markerGroups.autoSync)) && !isInStruckText(model, held))
        return marker;
    }
    return undefined;
  }

  private showBalloon(marker: Marker): void {
    const { editor } = this;
    const { domConverter } = editor.editing.view;
    const { contentType, targetId, extra } = parseAutoSyncMarkerName(marker.name);
    const definition = getAutoSyncContentType(editor, contentType);
    // A highlight can be split over several view elements; the balloon points at the first.
    const [element] = editor.editing.mapper.markerNameToElements(marker.name) ?? [];
    const place = element && domConverter.mapViewToDom(element);
    // Leaves `shown` unset, so the next selection change tries again.
    if (!definition || !place) return;

    // May be missing. The balloon still appears then, with another message and with those buttons
    // disabled that ask for it through `disableOnError`.
    const target = definition.findTarget(targetId);
    const source = typeof definition.uiName === 'function' ? definition.uiName(targetId) : definition.uiName;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['autosync-balloon'] });
    balloon.content.add(
      this.createMessage(target ? `The content is out of sync with the ${source}` : `No ${source} was found for this content`),
    );
    for (const { label, disableOnError, execute } of definition.getButtons(targetId, extra)) {
      // Acts on the target found when the balloon was built. The rebuild afterwards takes the
      // balloon away if the action settled the difference, or brings its contents up to date if
      // not.
      const onMousedown = () => {
        execute(editor, marker, target);
        this.refreshBalloon();
      };
      balloon.content.add(
        new IconButtonView({ editor, label, classNames: ['zq-link'], isDisabled: !!disableOnError && !target, onMousedown }),
      );
    }
    // From here on `removeBalloon` can find and destroy this balloon; one that is not recorded
    // would stay on the page.
    this.shown = { marker, balloon };
    // Above the stretch where there is room, otherwise below it.
    const { northArrowSouth, southArrowNorth } = BalloonPanelView.defaultPositions;
    balloon.pin({ target: place as HTMLElement, positions: [northArrowSouth!, southArrowNorth!] });
  }

  /**
   * The text goes in as a text node, so markup characters in a source's name show as typed.
   */
  private createMessage(text: string): View {
    const message = new View(this.editor.locale);
    message.setTemplate({
      tag: 'div',
      attributes: { class: 'message' },
      children: [{ tag: 'div', attributes: { class: 'text' }, children: [{ text }] }],
    });
    return message;
  }
}
