/** One hidden field among many in an off-screen editor with `tagProcessing`. */
import type { Editor, ModelDocumentFragment, ModelElement } from 'ckeditor5';
import { RichText } from './rich-text.ts';
import type { ContainerChange } from '../tagging/tag-processing.ts';

export class RichTextContainer extends RichText {
  /** The `id` of its container element. */
  readonly id = crypto.randomUUID();
  override readonly modelRoot: ModelElement;

  constructor(editor: Editor, content: string | ModelDocumentFragment = '') {
    super(editor);
    this.listener.listenTo(editor, `container:${this.id}`, (_event, changed: ContainerChange) => {
      if (changed === 'tags') this.tagsChanged();
      else this.contentChanged();
    });
    editor.execute('updateContainer', this.id, content);
    this.modelRoot = editor.execute('getContainer', this.id)!;
  }

  override setFromDocumentFragment(fragment: ModelDocumentFragment): void {
    this.editor.execute('updateContainer', this.id, fragment);
  }

  /** Removes the container with its content. */
  override destroy(): void {
    this.listener.stopListening();
    if (this.editor.state !== 'destroyed') this.editor.execute('updateContainer', this.id, null);
    super.destroy();
  }

  protected override getHtml(): string {
    return this.editor.execute('getContainerHtml', this.id) ?? '';
  }
  protected override setHtml(html: string): void {
    this.editor.execute('updateContainer', this.id, html);
  }
}
