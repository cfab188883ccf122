/** Undo, the page's orientation, and how the sheet is shown. */
import type { ElementCell } from '../../drawings/cells/cell.ts';
import { trackSetLandscapeOperation } from '../../drawings/changes/set-landscape.ts';
import type { Sheet } from '../../drawings/figures/sheet.ts';
import type { ActionInit } from '../../../tolvenic/action.ts';
import { SelectedElementsAction, SheetAction, type SheetActionHost } from './sheet-action.ts';

class Undo extends SheetAction {
  static readonly actionId = 'undo';
  exec = (): void => this.host.undoStack.undo();
}

class Redo extends SheetAction {
  static readonly actionId = 'redo';
  exec = (): void => this.host.undoStack.redo();
}

class EditEquation extends SelectedElementsAction {
  static readonly actionId = 'editEquation';
  private get equation(): ElementCell | undefined {
    // Exactly one element must be selected, and it must carry equationData; anything else gives
    // undefined, which also disables the command.
    const [element, second] = this.selectedElements;
    return !second && element?.equationData ? element : undefined;
  }
  override get isEnabled(): boolean {
    return this.equation !== undefined;
  }
  /**
   * The assertion rests on isEnabled, so exec may run only while that is true. The element goes
   * out as an event on the paper; the editing itself is not done here.
   */
  exec = (): void => this.paper.fire('editEquation', this.equation!);
}

const backgrounds = ['backgroundImage', 'dynamicSvgBackground'];
/**
 * Goes by the shape of the sheet's elements; one of either shape is enough.
 */
const hasBackground = ({ canvas }: Sheet): boolean => canvas.elements.some(({ shape }) => backgrounds.includes(shape));

/** Turns the selected sheets; with images, pictures behind the figure turn with the page. */
const orientation = (actionId: string, isLandscape: boolean, withImages: boolean) =>
  class extends SheetAction {
    static readonly actionId = actionId;
    override get isEnabled(): boolean {
      const sheets = this.host.getSelectedSheets();
      // One sheet that lies the other way enables the command, even if the rest already lie as
      // wanted. The variants with images also need a background on at least one selected sheet.
      return sheets.some((sheet) => sheet.isLandscape !== isLandscape) && (!withImages || sheets.some(hasBackground));
    }
    /**
     * The operation covers all selected sheets, so one undo turns them back together.
     */
    exec = (): void => this.record(trackSetLandscapeOperation(this.host.getSelectedSheets(), isLandscape, withImages));
  };

/**
 * Each call gives a class of its own, since actionId is static and must differ between the two
 * toggles.
 */
const toggle = (actionId: string, name: 'hideGuides' | 'hideGrid') =>
  class extends SheetAction {
    static readonly actionId = actionId;
    override get isOn(): boolean {
      // The settings store what is hidden while the button shows what is visible, hence the
      // negation.
      return !this.host.drawingsSettings[name];
    }
    exec = (): void => {
      // Looks like a copy but flips the setting: with hideGrid false, isOn is true, so hideGrid
      // becomes true, and isOn then reads false.
      this.host.drawingsSettings[name] = this.isOn;
    };
  };

class IncreaseGrid extends SheetAction {
  static readonly actionId = 'increaseGrid';
  exec = (): void => void this.host.drawingsSettings.gridSize++;
}

class DecreaseGrid extends SheetAction {
  static readonly actionId = 'decreaseGrid';
  exec = (): void => {
    const { drawingsSettings } = this.host;
    // The grid stops at 2: a size of 3 becomes 2, and 2 stays.
    if (drawingsSettings.gridSize > 2) drawingsSettings.gridSize--;
  };
}

const zoom = (actionId: string, name: 'zoomIn' | 'zoomOut') =>
  class extends SheetAction {
    static readonly actionId = actionId;
    exec = (): void => this.host.zoom[name]();
  };

/**
 * The type asks for a static actionId beside the constructor, so a class without an id does not
 * compile here.
 */
export const sheetActions: readonly ({ readonly actionId: string } & (new (init: SheetActionHost & ActionInit) => SheetAction))[] = [
  Undo,
  Redo,
  EditEquation,
  orientation('setLandscape', true, false),
  orientation('setLandscapeWithImages', true, true),
  orientation('setPortrait', false, false),
  orientation('setPortraitWithImages', false, true),
  toggle('toggleGuides', 'hideGuides'),
  toggle('toggleGrid', 'hideGrid'),
  IncreaseGrid,
  DecreaseGrid,
  zoom('zoomIn', 'zoomIn'),
  zoom('zoomOut', 'zoomOut'),
];
