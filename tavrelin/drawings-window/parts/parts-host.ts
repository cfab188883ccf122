/** What menus and dialogs of parts work with. */
import type { Metrics, Vorlane } from '../../../tolvenic/page-services.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { UndoStack } from '../../drawings/changes/undo-stack.ts';

export interface PartsHost {
  readonly services: ServicesManager;
  readonly undoStack: UndoStack;
  readonly vorlane: Vorlane;
  readonly metrics: Metrics;
}
