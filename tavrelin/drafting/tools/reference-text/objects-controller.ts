/** Gives the pages of sequences and compounds their document. */
import Controller, { inject as controller } from '@ember/controller';
import type { InventionController } from '../../invention-controller.ts';

export class ObjectsController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
}
