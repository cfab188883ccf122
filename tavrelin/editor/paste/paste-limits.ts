/** Refuses texts that would stop the window for many seconds, or make every later key in their paragraph slow. */
import { Plugin, type EventInfo, type ViewDocumentClipboardInputEvent } from 'ckeditor5';

/** Letters: ten long patents. */
const LONGEST_TEXT = 6_000_000;
const LONGEST_PARAGRAPH = 1_000_000;
/** What a change of format costs the engine, in letters. */
const TAG = ' '.repeat(25);
const BLOCK = /<(?:p|div|li|tr|td|th|h\d|br|pre)\b[^<>]*>/gi;

export class PasteLimits extends Plugin {
  static get pluginName() {
    return 'PasteLimits' as const;
  }

  init(): void {
    const { config, editing } = this.editor;
    const refuse = (event: EventInfo, { dataTransfer }: ViewDocumentClipboardInputEvent['args'][0]) => {
      const html = dataTransfer.getData('text/html');
      const text = html ? linesOf(html) : dataTransfer.getData('text/plain');
      if (text.length <= LONGEST_TEXT && !hasLongParagraph(text)) return;
      event.stop();
      config.get('onPasteRefused')?.('This text is too long to be pasted. Copy a smaller part of it.');
    };
    this.listenTo<ViewDocumentClipboardInputEvent>(editing.view.document, 'clipboardInput', refuse, { priority: 'highest' });
  }
}

const linesOf = (html: string): string =>
  html
    .replaceAll('\n', ' ')
    .replace(BLOCK, '\n')
    .replace(/<[^<>]*>/g, TAG);

function hasLongParagraph(text: string): boolean {
  let start = 0;
  while (text.length - start > LONGEST_PARAGRAPH) {
    const end = text.lastIndexOf('\n', start + LONGEST_PARAGRAPH);
    if (end < start) return true;
    start = end + 1;
  }
  return false;
}
