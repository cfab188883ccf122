/** The rich text of a whole editor: a claim, a section, the title, a figure's description. */
import type { ModelDocumentFragment, ModelElement } from 'ckeditor5';
import { changeToHtml } from './change-to-html.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { RichText } from './rich-text.ts';

export class EditorDomContainer extends RichText {
  declare readonly editor: RichTextEditor;

  constructor(editor: RichTextEditor) {
    super(editor);
    this.listener.listenTo(editor.model.document, 'change:data', () => this.contentChanged());
    if (editor.plugins.has('TaggingEditing'))
      this.listener.listenTo(editor.plugins.get('TaggingEditing'), 'change:tags', () => this.tagsChanged());
  }

  override get modelRoot(): ModelElement {
    return this.model.document.getRoot()!;
  }

  override setFromDocumentFragment(fragment: ModelDocumentFragment): void {
    this.change((writer, root) => {
      writer.remove(writer.createRangeIn(root));
      writer.insert(fragment, root, 0);
    });
  }

  protected override getHtml(): string {
    return this.editor.getData();
  }
  protected override setHtml(html: string): void {
    changeToHtml(this.editor, html);
  }
}
