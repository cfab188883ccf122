/** What a person does in an editor: keys, clipboard, clicks. Real keys go to the editor that has the focus. */
import type { Editor, ModelPosition } from 'ckeditor5';
import { userEvent } from 'vitest/browser';
import type { Author } from '../../common/author.ts';

/** Keys as in `userEvent.keyboard`: "ab{Enter}{Backspace}". */
export async function press(editor: Editor, keys: string): Promise<void> {
  editor.editing.view.focus();
  await userEvent.keyboard(keys);
}

/** Types without the keyboard: quick, and the same to all but key listeners. */
export function type(editor: Editor, text: string): void {
  for (const letter of text) editor.execute('insertText', { text: letter });
}

/** Pastes HTML, or several formats and files; cutting and copying answer what is on the clipboard. */
export function clipboard(
  editor: Editor,
  kind: 'paste' | 'cut' | 'copy',
  content: string | Record<string, string> = {},
  files: File[] = [],
) {
  const transfer = new DataTransfer();
  const formats = typeof content === 'string' ? { 'text/html': content } : content;
  for (const [format, text] of Object.entries(formats)) transfer.setData(format, text);
  for (const file of files) transfer.items.add(file);
  const event = new ClipboardEvent(kind, { clipboardData: transfer, bubbles: true, cancelable: true });
  editor.editing.view.getDomRoot()!.dispatchEvent(event);
  return transfer;
}

/** Drags what is selected, without the mouse; `dragging.page.test` has the real one. */
export function drag({ editing, model }: Editor, to: ModelPosition): void {
  const { domConverter, document: viewDocument } = editing.view;
  const dataTransfer = Object.defineProperty(new DataTransfer(), 'effectAllowed', { value: 'none', writable: true });
  const fire = (type: string, place: ModelPosition) => {
    const { parent, offset } = domConverter.viewPositionToDom(editing.mapper.toViewPosition(place))!;
    const element = parent instanceof HTMLElement ? parent : parent.parentElement!;
    const range = document.createRange();
    range.setStart(parent, offset);
    const [box = element.getBoundingClientRect()] = range.getClientRects();
    const point = { clientX: box.left, clientY: box.top + box.height / 2 };
    element.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true, ...point }));
  };
  if (viewDocument.selection.isCollapsed) return;
  fire('dragstart', model.document.selection.getFirstPosition()!);
  fire('drop', to);
}

/** From now on somebody else writes. */
export function actAs(editor: Editor, { uuid, name }: Author): void {
  const users = editor.plugins.get('Users');
  users.addUser({ id: uuid, name });
  users.defineMe(uuid);
}
