/** Puts copies of definitions into the text, each a paragraph of its own that follows its term. */
import type { ModelElement, ModelPosition } from 'ckeditor5';
import type { Term } from '../../document-services/references/term.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { isTextBlock } from '../../editor/fields/model-text.ts';

/** Behind the paragraph with the caret, in one undo step. An empty paragraph gives way. */
export function insertDefinitions(editor: RichTextEditor, terms: readonly Pick<Term, 'id'>[], heading = ''): void {
  const { model, data } = editor;
  const block = blockAt(editor, model.document.selection.getLastPosition()!);
  if (!block || !terms.length) return;
  const next = block.nextSibling;
  const parent = block.parent as ModelElement;
  model.change((writer) => {
    const place = () => writer.createRange(writer.createPositionAfter(block));
    for (const { id } of terms.toReversed()) editor.execute('insertTermField', id, 'definition', { range: place() });
    if (heading) model.insertContent(data.parse(heading), place());
    if (block.isEmpty) model.deleteContent(writer.createSelection(block, 'on'), { doNotAutoparagraph: true });
    writer.setSelection((next ? next.previousSibling : parent.getChild(parent.childCount - 1)) as ModelElement, 'end');
  });
  editor.editing.view.focus();
  editor.editing.view.scrollToTheSelection();
}

function blockAt({ model }: RichTextEditor, position: ModelPosition): ModelElement | undefined {
  return position.getAncestors().find((ancestor): ancestor is ModelElement => isTextBlock(model, ancestor));
}
