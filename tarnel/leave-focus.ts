/** For `mousedown`: a press on a button leaves the focus, and with it the selection, in the text. Fields still take the focus. */
export function leaveFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input, select, textarea, label, [contenteditable]')) event.preventDefault();
}
