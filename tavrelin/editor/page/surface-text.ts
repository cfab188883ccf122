/** What the arguments of a field say of its editor: prefix, placeholder, whether it can be written in, and spelling. */
import { enableViewPlaceholder, type ViewRootEditableElement } from 'ckeditor5';
import { modifier } from 'ember-modifier';
import type { RichTextEditor } from '../create-editor.ts';

export const setPrefix = modifier((element: HTMLElement, [prefix]: [string | undefined]) => {
  if (prefix) element.style.setProperty('--editor-prefix', `"${prefix.replace(/["\\]/g, '\\$&')}"`);
  else element.style.removeProperty('--editor-prefix');
});

/** An editor may be shown in many places, one after another. */
const prepared = new WeakSet<ViewRootEditableElement>();

export const setPlaceholder = modifier((_element: HTMLElement, [editor, text = '']: [RichTextEditor, string | undefined]) => {
  const { view } = editor.editing;
  const root = view.document.getRoot()!;
  if (!prepared.has(root)) enableViewPlaceholder({ view, element: root, isDirectHost: false, keepOnFocus: true });
  prepared.add(root);
  root.placeholder = text;
});

/** For screen readers, which else call every editor by the same name. */
export const setLabel = modifier((_element: HTMLElement, [editor, label]: [RichTextEditor, string | undefined]) => {
  const { view } = editor.editing;
  if (label) view.change((writer) => writer.setAttribute('aria-label', label, view.document.getRoot()!));
});

const LOCK = 'component-args';

/** Other locks of the editor stay as they are. */
export const setReadOnly = modifier((_element: HTMLElement, [editor, isReadOnly = false]: [RichTextEditor, boolean | undefined]) => {
  if (isReadOnly) editor.enableReadOnlyMode(LOCK);
  else editor.disableReadOnlyMode(LOCK);
});

export const setSpellcheck = modifier((_element: HTMLElement, [editor, isDisabled]: [RichTextEditor, boolean | undefined]) => {
  const { view } = editor.editing;
  view.change((writer) => writer.setAttribute('spellcheck', isDisabled ? 'false' : 'true', view.document.getRoot()!));
});
