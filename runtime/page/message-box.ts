/** A question or a message over the window, answered with the index of the pressed button. */
import type { MessageBoxOptions } from '../dialog-options.ts';
import { element } from './element.ts';
import { icon } from './icons.ts';

export type DrawnBox = Pick<MessageBoxOptions, 'type' | 'title' | 'message' | 'detail'> & {
  /**
   * `defaultId` and `cancelId` are indexes into this list.
   */
  readonly buttons: readonly string[];
  readonly defaultId: number;
  readonly cancelId: number;
};

export function showMessageBox({ type, title, message, detail, buttons, defaultId, cancelId }: DrawnBox): Promise<number> {
  return new Promise((resolve) => {
    // Every way out ends here. Closing before removing lets the browser give the focus back to
    // where it was before the box.
    const answer = (index: number) => {
      dialog.close();
      dialog.remove();
      resolve(index);
    };
    const drawn = buttons.map((label, index) =>
      element(
        index === defaultId ? 'button.zq-button.is-large.is-primary' : 'button.zq-button.is-large',
        { type: 'button', onclick: () => answer(index) },
        label,
      ),
    );
    const text = element('div.host-text', { id: 'box-text' }, element('p', {}, message));
    if (detail) text.append(element('p.zq-soft', {}, detail));
    const dialog = element(
      'dialog.zq-dialog.host-box',
      { role: 'alertdialog', 'aria-label': title, 'aria-describedby': 'box-text' },
      element('header', {}, title),
      element('div.zq-dialog-body', {}, icon(type, `host-${type}`), text),
      element('footer', {}, ...drawn),
    );
    dialog.addEventListener('cancel', (event) => {
      // Escape would otherwise let the browser close the dialog by itself; this way it counts as
      // pressing the cancel button.
      event.preventDefault();
      answer(cancelId);
    });
    dialog.addEventListener('keydown', ({ key }) => {
      // Other keys have no step and keep their usual effect. The focus wraps: with 3 buttons, left
      // from the first gives (0 - 1 + 3) % 3 = 2.
      const step = { ArrowRight: 1, ArrowLeft: -1 }[key];
      const at = drawn.indexOf(document.activeElement as HTMLButtonElement);
      if (step && at >= 0) drawn[(at + step + drawn.length) % drawn.length]!.focus();
    });
    document.body.append(dialog);
    // A dialog can only be shown as modal once it is in the document. Showing it also moves the
    // focus, so the default button is focused afterwards; an index without a button leaves the
    // browser's choice.
    dialog.showModal();
    drawn[defaultId]?.focus();
  });
}
