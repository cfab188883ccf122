/** Commands for stored pictures. Reading an address and naming a stored file change no text: they work in any mode. */
import { Command, type Editor, type ModelElement } from 'ckeditor5';
import type { MediaConfig } from '../editor-config.ts';
import { mediaUrl, parseMediaHash } from '../media-url.ts';

/** `execute('insertMediaImage', hash)` */
export class InsertMediaImageCommand extends Command {
  override refresh(): void {
    this.isEnabled = !!this.editor.commands.get('insertImage')?.isEnabled;
  }
  override execute(hash: string): void {
    this.editor.execute('insertImage', { source: mediaUrl(hash) });
  }
}

/** Gives the address under which the page can show the picture; null when it is not stored here. */
export class GetImageSourceUrlCommand extends Command {
  private readonly media: MediaConfig;

  constructor(editor: Editor, media: MediaConfig) {
    super(editor);
    this.media = media;
    this.affectsData = false;
  }
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(image: ModelElement, attribute = 'src'): string | null | undefined {
    const value = image.getAttribute(attribute) as string | undefined;
    const hash = parseMediaHash(value);
    return hash ? this.media.getMediaUrl(hash) : value;
  }
}

/** `execute('setImageHash', image, [['src', hash]])` */
export class SetImageHashCommand extends Command {
  constructor(editor: Editor) {
    super(editor);
    this.affectsData = false;
  }
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(image: ModelElement, hashes: readonly (readonly [attribute: string, hash: string])[]): void {
    this.editor.model.change((writer) => {
      for (const [attribute, hash] of hashes) writer.setAttribute(attribute, mediaUrl(hash), image);
    });
  }
}
