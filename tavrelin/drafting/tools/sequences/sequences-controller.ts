/** Gives the sequences page its document. */
import Controller, { inject as controller } from '@ember/controller';
import type { InventionController } from '../../invention-controller.ts';

export class SequencesController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
}
