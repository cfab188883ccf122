/** Sheets that are moved in the panel, or into the drawings window of another document, by drag or by two clicks. Whole groups move. */
import { ClickOrDragContext } from '../../../tolvenic/click-or-drag.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import type { SheetGroup } from '../../drawings/figures/figures-list.ts';
import { copySheetsToFilesystem } from '../../drawings/figures/sheet-copies.ts';
import type { Sheet } from '../../drawings/figures/sheet.ts';
import type { SheetLocation } from '../drag-contexts.ts';
import { SHEETS_DRAG_TYPE, type DraggedSheets } from '../drag-data.ts';

/** Tells a drop from another window. */
export const windowId = crypto.randomUUID();

type Services = Pick<ServicesManager, 'drawings' | 'parts' | 'tagging' | 'terms' | 'media'>;

export class SheetsClickOrDragContext extends ClickOrDragContext<SheetGroup, SheetLocation> {
  declare readonly dataType: typeof SHEETS_DRAG_TYPE;
  private readonly services: Services;
  private readonly ensureSelected: (group: SheetGroup, event: MouseEvent) => readonly Sheet[];

  /** `ensureSelected` selects the group too, and answers with all selected sheets. */
  constructor(services: Services, ensureSelected: SheetsClickOrDragContext['ensureSelected']) {
    super(SHEETS_DRAG_TYPE);
    [this.services, this.ensureSelected] = [services, ensureSelected];
  }

  private get cutSheets(): readonly Sheet[] {
    return this.cutItems.flat();
  }

  updateSelectionBeforeCut(group: SheetGroup, event: MouseEvent): void {
    this.setCutItems(this.ensureSelected(group, event).map(({ sheetGroup }) => sheetGroup));
  }

  itemSortFn(a: SheetGroup, b: SheetGroup): number {
    const { sheetGroups } = this.services.drawings;
    return sheetGroups.indexOf(a) - sheetGroups.indexOf(b);
  }

  getDragData(): string {
    const files = new MemoryFilesystem();
    copySheetsToFilesystem(this.services, this.cutSheets, files);
    const dragged: DraggedSheets = { cutIds: this.cutSheets.map(({ id }) => id), filesystem: files.toJsonSync(), windowId };
    return JSON.stringify(dragged);
  }

  getDragImageText(): string {
    return `Moving ${this.cutSheets.map(({ figures }) => figures.map(({ label }) => label).join(',')).join(', ')}`;
  }
}
