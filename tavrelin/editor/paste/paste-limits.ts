/** Refuses texts that would stop the window for many seconds, or make every later key in their paragraph slow. */
import { Plugin, type EventInfo, type ViewDocumentClipboardInputEvent } from 'ckeditor5';

/** All in letters, as the engine's work is counted here: several long patents. */
const LONGEST_TEXT = 6_000_000;
const LONGEST_PARAGRAPH = 1_000_000;
/** What a paragraph and each of its differently formatted parts cost by themselves. */
const PARAGRAPH = 400;
const PART = 100;
/** With so many parts in one paragraph each letter costs twice as much. */
const MANY_PARTS = 1_000;

const BLOCK_TAG = /<(?:p|div|li|tr|td|th|h\d|pre)\b[^<>]*>/i;
const TAG = /<[^<>]*>/;

export class PasteLimits extends Plugin {
  static get pluginName() {
    return 'PasteLimits' as const;
  }

  init(): void {
    const { config, editing } = this.editor;
    const refuse = (event: EventInfo, { dataTransfer }: ViewDocumentClipboardInputEvent['args'][0]) => {
      const html = dataTransfer.getData('text/html');
      const paragraphs = html
        ? html.split(BLOCK_TAG).map((paragraph) => paragraph.split(TAG).filter(Boolean))
        : dataTransfer
            .getData('text/plain')
            .split(/[\r\n]+/)
            .map((paragraph) => [paragraph]);
      if (paragraphs.reduce((sum, parts) => sum + costOf(parts), 0) <= LONGEST_TEXT) return;
      event.stop();
      config.get('onPasteRefused')?.('This text is too long to be pasted. Copy a smaller part of it.');
    };
    this.listenTo<ViewDocumentClipboardInputEvent>(editing.view.document, 'clipboardInput', refuse, { priority: 'highest' });
  }
}

function costOf(parts: readonly string[]): number {
  const letters = parts.reduce((sum, { length }) => sum + length, 0);
  return letters > LONGEST_PARAGRAPH ? Infinity : PARAGRAPH + parts.length * PART + letters * (1 + parts.length / MANY_PARTS);
}
