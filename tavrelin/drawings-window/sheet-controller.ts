/** The page of one figure. Figure and panel stand in the window's address: `?figure=ID&tab=parts`. */
import Controller, { inject as controller } from '@ember/controller';
import { cached, tracked } from '@glimmer/tracking';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { InventionController } from '../drafting/invention-controller.ts';
import { UndoStack } from '../drawings/changes/undo-stack.ts';
import type { Figure } from '../drawings/figures/figure.ts';
import type { DrawingsController } from './drawings-controller.ts';
import { DrawingsUIController, type DrawingsAddress, type PanelTab } from './ui-controller.ts';

export class DrawingsSheetController extends Controller implements DrawingsAddress {
  override queryParams = [{ activeFigureId: 'figure' }, 'tab'];
  @tracked activeFigureId: string | undefined;
  @tracked tab: PanelTab | '' = 'stencils';
  @controller('invention') declare readonly inventionController: InventionController;
  @controller('invention.drawings') declare readonly drawingsController: DrawingsController;

  get services(): ServicesManager {
    return this.inventionController.services;
  }

  /** The first, when the address names none that exists. */
  get activeFigure(): Figure | undefined {
    const { figures } = this.services.drawings;
    return figures.find(({ id }) => id === this.activeFigureId) ?? figures[0];
  }
  set activeFigure(figure: Figure | undefined) {
    if (figure?.id !== this.activeFigureId) this.activeFigureId = figure?.id;
  }

  /** One for all panels, menus and operations of the window. */
  @cached
  get uiController(): DrawingsUIController {
    return new DrawingsUIController(this, this.services);
  }
  @cached
  get undoStack(): UndoStack {
    return new UndoStack(this.uiController);
  }
}
