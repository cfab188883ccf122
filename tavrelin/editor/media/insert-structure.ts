/** Puts a drawn structure at the caret, as if it had been copied in the chemistry window and pasted. */
import type { Editor } from 'ckeditor5';
import { CHEMDRAW_JS_TYPE } from './clipboard-chemistry.ts';

export interface DrawnStructure {
  readonly SVG: string;
  readonly CDXML: string;
  readonly importRGroups: boolean;
}

export function insertStructure(editor: Editor, structure: DrawnStructure): void {
  const transfer = new DataTransfer();
  transfer.setData(CHEMDRAW_JS_TYPE, JSON.stringify(structure));
  const event = new ClipboardEvent('paste', { clipboardData: transfer, bubbles: true, cancelable: true });
  editor.editing.view.getDomRoot()!.dispatchEvent(event);
}
