/** Rich texts of figures and cells. The texts of all cells share one off-screen editor. */
import type { EditorDomContainer } from '../../editor/fields/editor-dom-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { Cell } from '../cells/cell.ts';

/** Of one description. Owns its editor. */
export interface DescriptionContainer {
  isDirty: boolean;
  readonly domContainer: EditorDomContainer;
  readonly editor: RichTextEditor;
  html: string;
  withoutDirty<Result>(action: () => Result): Result;
  destroy(): void;
}

/** Keeps a cell's label and clauses and their rich texts the same, whichever changes. Figure labels have none. */
export interface CellDomContainers {
  readonly cell: Cell;
  readonly domContainers: readonly RichText[];
  destroy(): void;
}
