/** Puts whole texts on the clipboard, each with its number. As in any copy, words that a tracked change deletes stay behind. */
import { viewToPlainText } from 'ckeditor5';
import { textOf } from './wake-in-view.ts';

/** The texts stand in elements with `wakeInView`, whose `data-text` is what their text begins with, such as "3. ". */
export function copyTexts({ clipboardData }: ClipboardEvent, surfaces: readonly Element[]): void {
  const copies = surfaces.map((surface) => copyText(surface as HTMLElement));
  clipboardData!.setData('text/html', copies.map(({ html }) => html).join(''));
  clipboardData!.setData('text/plain', copies.map(({ text }) => text).join('\n\n'));
}

function copyText(surface: HTMLElement): { readonly html: string; readonly text: string } {
  const { editor, modelRange } = textOf(surface).content;
  const { htmlProcessor } = editor.data;
  const copy = editor.plugins.get('MarkerPlaceholders').getSelectedContentWithPlaceholders(modelRange);
  const view = editor.data.toView(copy, { isClipboardPipeline: true });
  const start = surface.dataset.text!;
  return {
    // with their numbers, claims can be told apart where they are pasted
    html: htmlProcessor.toData(view).replace(/^<p[^>]*>/, (tag) => tag + start),
    text: start + viewToPlainText(htmlProcessor.domConverter, view).trim(),
  };
}
