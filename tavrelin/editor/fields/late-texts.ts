/**
 * Hidden texts of which there is only the HTML so far. A patent has hundreds, and a window that opens shows a few of them. Whoever asks
 * for a text gets it read at once, and who goes on asking gets all.
 */
import type { Editor } from 'ckeditor5';
import { fillAtOnce } from '../tagging/tag-processing.ts';

export interface LateText {
  readonly editor: Editor;
  /** Puts its content into the editor. */
  fill(): void;
  /** From now on it tells of changes. */
  listen(): void;
}

/** More than a window shows at first. One by one, hundreds would take seconds. */
const MOST_ALONE = 12;

export class LateTexts {
  private readonly waiting = new Set<LateText>();
  private alone = 0;

  add(text: LateText): void {
    this.waiting.add(text);
  }
  /** It is gone. */
  remove(text: LateText): void {
    this.waiting.delete(text);
  }

  read(text: LateText): void {
    if (this.alone++ < MOST_ALONE) this.readTogether(text.editor, [text]);
    else this.readAll();
  }
  readAll(): void {
    for (const [editor, texts] of Map.groupBy(this.waiting, (text) => text.editor)) this.readTogether(editor, texts);
  }

  private readTogether(editor: Editor, texts: readonly LateText[]): void {
    const filled: LateText[] = [];
    for (const text of texts) this.waiting.delete(text);
    try {
      fillAtOnce(editor, () => {
        for (const text of texts) {
          text.fill();
          filled.push(text);
        }
      });
    } finally {
      for (const text of filled) text.listen();
    }
  }
}
