/** Lets the user write in the field of an object that was scrolled to. Later, since its editor may only just come. */
import { bringCaret } from '../../../common/page/caret-on-its-way.ts';

export const focusField = (id: string): void =>
  void bringCaret(async () => {
    await new Promise((later) => setTimeout(later));
    document.getElementById(`navListItem${id}`)?.querySelector<HTMLElement>('[role="textbox"]')?.focus();
  });
