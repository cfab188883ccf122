/** Parts that are moved in the panel, or from there onto the sheet, by drag or by two clicks. */
import { CLICK_OR_DRAG_BUTTON_ATTRIBUTE, ClickOrDragContext } from '../../../tolvenic/click-or-drag.ts';
import { PartCollection } from '../../drawings/changes/move-parts.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import type { PartLocation } from '../drag-contexts.ts';
import { canvasDropTypes } from '../drag-data.ts';
import type { DrawingsUIController } from '../ui-controller.ts';

export class PartsDragContext extends ClickOrDragContext<DocumentPart, PartLocation> {
  declare readonly dataType: typeof canvasDropTypes.part;
  private readonly uiController: DrawingsUIController;

  constructor(uiController: DrawingsUIController) {
    super(canvasDropTypes.part);
    this.uiController = uiController;
  }

  updateSelectionBeforeCut(part: DocumentPart, event: MouseEvent): void {
    const { partsSelectionManager } = this.uiController;
    if (!partsSelectionManager.isSelected(part)) partsSelectionManager.toggleItemSelected(part, event);
    this.setCutItems(partsSelectionManager.selectedItems);
  }

  itemSortFn(a: DocumentPart, b: DocumentPart): number {
    const { parts } = this.uiController.services.parts;
    return parts.indexOf(a) - parts.indexOf(b);
  }

  getDragData(): string {
    return JSON.stringify(this.cutItems.map(({ id }) => id));
  }

  getDragImageText(): string {
    const [first, ...others] = this.cutItems;
    return `Moving ${first!.fullNumber} ${first!.nameRichText}${others.length ? ` + ${others.length}` : ''}`;
  }

  isTargetEnabled(_target: unknown, { series, afterPart }: PartLocation): boolean {
    const { cutItems, uiController } = this;
    return cutItems.length > 0 && new PartCollection(uiController.services, cutItems).canMoveTo(series, afterPart);
  }
}

/** Clicks on it are its own. */
export const isDragButton = ({ target }: Event): boolean => !!(target as Element).closest(`[${CLICK_OR_DRAG_BUTTON_ATTRIBUTE}]`);
