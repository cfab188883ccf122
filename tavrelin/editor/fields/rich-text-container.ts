/** One hidden field among many in an off-screen editor with `tagProcessing`. */
import type { Editor, ModelDocumentFragment, ModelElement } from 'ckeditor5';
import type { LateText, LateTexts } from './late-texts.ts';
import { RichText } from './rich-text.ts';
import type { ContainerChange } from '../tagging/tag-processing.ts';

export class RichTextContainer extends RichText implements LateText {
  /** The `id` of its container element. */
  readonly id = crypto.randomUUID();
  private root: ModelElement | undefined;
  /** Until somebody asks for the text. */
  private unread: { readonly html: string; readonly late: LateTexts } | undefined;

  /** Content that may come late is HTML. */
  constructor(editor: Editor, content: string | ModelDocumentFragment = '', late?: LateTexts) {
    super(editor);
    if (late && typeof content === 'string') {
      this.unread = { html: content, late };
      late.add(this);
    } else {
      this.put(content);
      this.listen();
    }
  }

  override get modelRoot(): ModelElement {
    this.read();
    return this.root!;
  }
  override mayHold(words: string): boolean {
    return !this.unread || this.unread.html.includes(words);
  }

  override setFromDocumentFragment(fragment: ModelDocumentFragment): void {
    this.read();
    this.editor.execute('updateContainer', this.id, fragment);
  }

  /** Removes the container with its content. */
  override destroy(): void {
    this.listener.stopListening();
    if (this.unread) this.unread.late.remove(this);
    else if (this.editor.state !== 'destroyed') this.editor.execute('updateContainer', this.id, null);
    super.destroy();
  }

  /** @internal */
  get size(): number {
    return this.unread?.html.length ?? 0;
  }
  /** @internal */
  fill(): void {
    if (this.unread) this.put(this.unread.html);
    this.unread = undefined;
  }
  /** @internal */
  listen(): void {
    this.listener.listenTo(this.editor, `container:${this.id}`, (_event, changed: ContainerChange) => {
      if (changed === 'tags') this.tagsChanged();
      else this.contentChanged();
    });
  }

  protected override getHtml(): string {
    this.read();
    return this.editor.execute('getContainerHtml', this.id) ?? '';
  }
  protected override setHtml(html: string): void {
    this.read();
    this.editor.execute('updateContainer', this.id, html);
  }

  private read(): void {
    this.unread?.late.read(this);
  }
  private put(content: string | ModelDocumentFragment): void {
    this.editor.execute('updateContainer', this.id, content);
    this.root = this.editor.execute('getContainer', this.id)!;
  }
}
