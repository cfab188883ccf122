/** How one window shows the document: zoom, place, selected claims and what was moved. Menus, toolbar, lists and pages share it. */
import { ZoomManager } from '../../tolvenic/page-zoom.ts';
import { SelectionManager } from '../../tolvenic/selection-manager.ts';
import { MoveHistory } from './move-history.ts';
import { ReadingPlace } from './reading-place.ts';
import type { ShownClaim } from './shown-document.ts';

export class DocumentView {
  readonly zoom = new ZoomManager();
  readonly place = new ReadingPlace();
  readonly moves = new MoveHistory();
  readonly claimSelection: SelectionManager<ShownClaim>;
  /** Opens a tab of the side panel. The window that has the panel sets it. */
  showPanel: (id: string) => void = () => {};

  constructor(getClaims: () => readonly ShownClaim[]) {
    this.claimSelection = new SelectionManager<ShownClaim>(getClaims);
  }
}
