/** Puts paragraphs into a section, below its heading. One undo step, and a tracked change where changes are tracked. */
import type { ModelElement, ModelRange } from 'ckeditor5';
import type { RichTextEditor } from '../editor/create-editor.ts';
import { isElementEmpty } from '../editor/fields/model-text.ts';

/** At the end, or in place of all that stands there. Answers where they are now. */
export function writeIntoSection(editor: RichTextEditor, html: string, replaces = false): ModelRange {
  const { data, model } = editor;
  const root = model.document.getRoot()!;
  const content = data.toModel(data.processor.toView(html));
  const blocks = [...root.getChildren()];
  const first = blocks.findIndex((block) => !block.is('element') || !block.name.startsWith('heading'));
  const last = blocks.at(-1);
  const isSpare = !!last?.is('element', 'paragraph') && (isElementEmpty(editor, last) || isReminder(last));
  return model.change((writer) => {
    if (first >= 0 && replaces)
      return model.insertContent(
        content,
        writer.createRange(writer.createPositionAt(blocks[first]!, 0), writer.createPositionAt(last!, 'end')),
      );
    return model.insertContent(content, isSpare ? writer.createRangeIn(last) : writer.createPositionAt(root, 'end'));
  });
}

/** "[Insert the independent claims …]" of a template, which is marked from end to end. */
function isReminder(paragraph: ModelElement): boolean {
  const nodes = [...paragraph.getChildren()];
  const text = nodes.map((node) => (node.is('$text') && node.hasAttribute('highlight') ? node.data : '\n')).join('');
  return /^\s*\[[^[\]\n]+\]\s*$/.test(text);
}
