/** One editor of a kind, made while the window is idle: a text that is clicked then only has to be filled in. */
import type { EditorConfig } from 'ckeditor5';
import type { RichTextEditor } from '../../editor/create-editor.ts';

interface Spare {
  readonly text: PromiseWithResolvers<EditorConfig>;
  readonly editor: Promise<RichTextEditor>;
}

export class SpareEditor {
  private readonly create: (text: Promise<EditorConfig>) => Promise<RichTextEditor>;
  private spare: Spare | undefined;
  private idle = 0;

  constructor(create: SpareEditor['create']) {
    this.create = create;
  }

  /** For one text, and never for another one. */
  take(config: EditorConfig): Promise<RichTextEditor> {
    const { text, editor } = this.spare ?? this.make();
    this.spare = undefined;
    text.resolve(config);
    this.prepare();
    return editor;
  }

  prepare(): void {
    if (this.spare) return;
    this.idle ||= requestIdleCallback(() => {
      this.idle = 0;
      const next = (this.spare = this.make());
      next.editor.catch(() => {
        if (this.spare === next) this.spare = undefined; // the next text tries again, and tells
      });
    });
  }

  async destroy(): Promise<void> {
    cancelIdleCallback(this.idle);
    this.spare?.text.reject(new Error('The document is closed'));
    await this.spare?.editor.catch(() => {});
  }

  private make(): Spare {
    const text = Promise.withResolvers<EditorConfig>();
    return { text, editor: this.create(text.promise) };
  }
}
