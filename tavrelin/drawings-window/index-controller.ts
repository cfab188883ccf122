/** The page without sheets asks the window for its menus and its other windows. */
import Controller, { inject as controller } from '@ember/controller';
import type { InventionController } from '../drafting/invention-controller.ts';
import type { DrawingsController } from './drawings-controller.ts';

export class DrawingsIndexController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @controller('invention.drawings') declare readonly drawingsController: DrawingsController;
}
