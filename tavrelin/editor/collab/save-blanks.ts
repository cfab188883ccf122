/**
 * Saves a blank before a marked blank as a blank. The engine (49.2) often writes both as "&nbsp;" and reads only the second back
 * as a blank: once the change is discarded, a hard blank would stay in the old text.
 */
import type { Editor, ViewText } from 'ckeditor5';

interface EngineConverter {
  _processDataFromViewText(node: ViewText): string;
  _nodeEndsWithSpace(node: ViewText): boolean;
  _getTouchingInlineViewNode(node: ViewText, getNext: boolean): ViewText | null;
}

export function saveBlanks(editor: Editor): void {
  const converter = editor.data.htmlProcessor.domConverter as unknown as EngineConverter;
  const write = converter._processDataFromViewText.bind(converter);
  converter._processDataFromViewText = (node) => {
    const written = write(node);
    if (!/(^|[^ ]) $/.test(node.data) || !written.endsWith('\u00a0')) return written;
    const next = converter._getTouchingInlineViewNode(node, true);
    if (next?.data !== ' ') return written;
    // at the start of a line and behind another blank it would be lost
    const before = converter._getTouchingInlineViewNode(node, false);
    if (node.data === ' ' && (!before?.data || converter._nodeEndsWithSpace(before))) return written;
    return `${written.slice(0, -1)} `;
  };
}
