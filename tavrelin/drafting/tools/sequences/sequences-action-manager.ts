/** The menus of the sequences page: Insert, Format and Sequences, and what it adds to the context menu of a listing. */
import type { MenuItem } from '../../../common/menus/menu-item.ts';
import { separator } from '../../../editor/actions/editor-action-manager.ts';
import type { InsertDialogs } from '../../../editor/actions/insert-actions.ts';
import { ReferenceTextActionManager, referenceTextActions } from '../../../editor/actions/reference-text-actions.ts';
import { sequenceActions, type SequencesHost } from './sequence-actions.ts';

export class SequencesActionManager extends ReferenceTextActionManager<InsertDialogs & SequencesHost> {
  override readonly actions = this.createActions([...referenceTextActions, ...sequenceActions]);

  override get appMenu(): readonly MenuItem[] {
    const sequences = [
      this.menuItem('Add New Sequence', 'addSequence'),
      this.menuItem('Convert Selection to Subsequence...', 'createSubsequence'),
      this.menuItem('Add Sequence Feature...', 'addSequenceFeature'),
      this.menuItem('Delete Selected Sequences', 'deleteSelectedSequences'),
      this.menuItem('Delete All Sequences', 'deleteAllSequences'),
      separator,
      this.menuItem('Convert Sequences to 1-letter Codes', 'convertSequencesToOneLetter'),
      this.menuItem('Convert Sequences to 3-letter Codes', 'convertSequencesToThreeLetter'),
      separator,
      this.menuItem('Import Sequences...', 'importSequences'),
      this.menuItem('Export to ST.26...', 'exportSequences'),
    ];
    return [...super.appMenu, { label: 'Sequences', submenu: sequences }];
  }

  getContextMenuItems({ target }: MouseEvent): readonly MenuItem[] {
    if (!(target instanceof Node) || !this.editorService.getEditorContaining(target)) return [];
    return [
      this.menuItem('Convert to Subsequence...', 'createSubsequence'),
      this.menuItem('Add Sequence Feature...', 'addSequenceFeature'),
    ];
  }
}
