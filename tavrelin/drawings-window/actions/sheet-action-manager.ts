/** The commands of a sheet's page. Toolbar, inspector and menus use the same objects. */
import type Owner from '@ember/owner';
import type { Action } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { SheetCanvas } from '../../drawings/canvas/sheet-canvas.ts';
import type { SheetPaper } from '../../drawings/canvas/sheet-paper.ts';
import type { ElementCell } from '../../drawings/cells/cell.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import { canvasMenuItems, type ContextMenuHost } from './canvas-menu.ts';
import { CommonActionManager, commonActions, lentActions } from './common-actions.ts';
import { selectionActions } from './selection-actions.ts';
import type { SheetActionHost } from './sheet-action.ts';
import { sheetActions } from './sheet-actions.ts';

export class SheetActionManager extends CommonActionManager<SheetActionHost> {
  readonly actions: ReadonlyMap<string, Action>;

  constructor(owner: Owner, host: SheetActionHost) {
    super(owner, host);
    // In the pairs the second name is the member of SheetActionHost, which differs from the
    // action's id; the members of those three lent actions are optional there, so a page may lack
    // them.
    this.actions = this.createActions([
      ...commonActions(host),
      ...lentActions(host, ['addFigure', 'deleteFigure', 'deleteSheet', 'duplicateSheets', 'exportSheet']),
      ...lentActions(host, [['importImage', 'addBackgroundImage'], ['importImageStencil', 'addImageStencil'], 'generateDrawingsTable']),
      ...sheetActions,
      ...selectionActions,
    ]);
  }

  /** What the menus ask. */
  get page(): SheetActionHost {
    return this.host;
  }
  /**
   * Asks the host on each read, so canvas and the selection getters below follow when another
   * figure becomes active. Don't keep the result beyond that.
   */
  get paper(): SheetPaper {
    return this.host.getActiveFigure().sheet.paper;
  }
  get canvas(): SheetCanvas {
    return this.paper.canvas;
  }

  /**
   * True as well when other elements are selected along with a figure.
   */
  get figureSelected(): boolean {
    return this.paper.selectedElements.some(({ isFigure }) => isFigure);
  }
  /** Alone. */
  get selectedImage(): ElementCell | undefined {
    // A second cell shows that more than one is selected, without counting them; an empty
    // selection leaves both undefined.
    const [cell, second] = this.paper.selectedCells;
    // The test of isElement rules out a link and narrows the type to ElementCell before imageData
    // is read.
    return !second && cell?.isElement && cell.imageData ? cell : undefined;
  }
  /** A part that two selected cells show is there twice. */
  get selectedParts(): readonly DocumentPart[] {
    const { parts } = this.host.services;
    // Cells without a partId, and those whose part is not found, give an empty array that flatMap
    // drops, so the list can be shorter than the selection.
    return this.paper.selectedCells.flatMap(({ partId }) => (partId && parts.findPartById(partId)) || []);
  }
  get selectedPart(): DocumentPart | undefined {
    // Since repeats are kept in selectedParts, two cells that show the same part also give
    // undefined here.
    const [part, second] = this.selectedParts;
    return second ? undefined : part;
  }

  /** For a right click on the canvas; the canvas adds them to the window's menu. */
  getContextMenuItems = (host: ContextMenuHost): readonly MenuItem[] => canvasMenuItems(this, host);
}
