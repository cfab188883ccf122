/** A button that goes, or has nothing left to do, leaves the focus to the page: the found element takes it, for users of keys. */
import { renderSettled } from '@ember/renderer';

export async function catchFocus(selector: string): Promise<void> {
  await renderSettled();
  if (document.activeElement?.matches('body, :disabled')) document.querySelector<HTMLElement>(selector)?.focus();
}
