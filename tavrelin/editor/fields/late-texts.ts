/**
 * Hidden texts of which there is only the HTML so far. A patent has hundreds, and a window that opens shows a few of them. Whoever asks
 * for a text gets it read at once.
 */
import type { Editor } from 'ckeditor5';
import { fillAtOnce } from '../tagging/tag-processing.ts';

export interface LateText {
  readonly editor: Editor;
  /** In letters. */
  readonly size: number;
  /** Puts its content into the editor. */
  fill(): void;
  /** From now on it tells of changes. */
  listen(): void;
}

/** What a window shows at first. */
const FIRST_LETTERS = 8000;

export class LateTexts {
  private readonly waiting = new Set<LateText>();
  private letters = FIRST_LETTERS;

  add(text: LateText): void {
    this.waiting.add(text);
  }
  /** It is gone. */
  remove(text: LateText): void {
    this.waiting.delete(text);
  }

  /** With others that are likely to be asked for, twice as many each time: one by one, hundreds would take seconds. */
  read(text: LateText): void {
    const together = [text];
    let rest = this.letters;
    for (const other of this.waiting) {
      if (other === text || other.editor !== text.editor) continue;
      rest -= other.size;
      if (rest < 0) break;
      together.push(other);
    }
    this.letters *= 2;
    this.readTogether(text.editor, together);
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
