/**
 * The menu's keys come before those of the browser. In a plain field they keep their meaning: true when one has the focus.
 * All of an editor's text is selected the same way; its undo steps are its own.
 */
export function inField(name: 'undo' | 'redo' | 'selectAll'): boolean {
  const field = document.activeElement;
  const isOwn = field?.matches(name === 'selectAll' ? 'input, textarea, [contenteditable="true"]' : 'input, textarea') ?? false;
  if (isOwn) document.execCommand(name);
  return isOwn;
}
