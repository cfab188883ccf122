/** Lets the user write in the field of an object that was scrolled to. Later, since its editor may only just come. */
export const focusField = (id: string): void =>
  void setTimeout(() => document.getElementById(`navListItem${id}`)?.querySelector<HTMLElement>('[role="textbox"]')?.focus());
