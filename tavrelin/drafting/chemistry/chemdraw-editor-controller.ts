/** Whether the structure's R-groups can go into the document is said by the address. */
import Controller from '@ember/controller';
import { tracked } from '@glimmer/tracking';
import type { ChemdrawState } from '../../../lib/chemdraw/chemdraw-state.ts';

export class ChemdrawEditorController extends Controller {
  queryParams = ['showRGroupImport'];
  @tracked showRGroupImport = false;

  registerChemdrawState = (state: ChemdrawState): Promise<unknown> => state.chemdrawPromise;
}
