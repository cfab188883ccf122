/**
 * Whole texts of a page that are selected together, to be copied, deleted or written over: browsers cannot select parts of two
 * editable elements. The page has the focus while some are selected.
 */
import { bringCaret } from '../../common/page/caret-on-its-way.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { emptyTexts } from './empty-texts.ts';
import { awake, chooseAnotherPlace, SURFACE } from './enter-text.ts';
import { textOf } from './wake-in-view.ts';

export interface SelectionListeners {
  /** Whole texts, or none any more. */
  readonly onSelect?: ((texts: readonly Element[]) => unknown) | undefined;
  /** Selected texts are to be deleted. True when more than their words went. */
  readonly onDelete?: (() => boolean) | undefined;
}

type Ends = readonly [from: Element, to: Element];

export class SelectedTexts {
  private readonly page: HTMLElement;
  private readonly listeners: SelectionListeners;
  /** Where the user began, and where they are; either may stand above the other. */
  ends: Ends | undefined;

  constructor(page: HTMLElement, listeners: SelectionListeners) {
    this.page = page;
    this.listeners = listeners;
  }

  /** All texts of the page. */
  get surfaces(): readonly Element[] {
    return [...this.page.querySelectorAll(SURFACE)];
  }

  /** In the order of the page. */
  get all(): readonly Element[] {
    if (!this.ends) return [];
    const { surfaces } = this;
    const [from, to] = this.ends.map((end) => surfaces.indexOf(end)) as [number, number];
    return surfaces.slice(Math.min(from, to), Math.max(from, to) + 1);
  }

  /** Shows them by an attribute, since browsers do not draw a selection over several editable elements. */
  mark(ends: Ends | undefined): void {
    for (const surface of this.all) surface.removeAttribute('data-selected');
    this.ends = ends;
    for (const surface of this.all) surface.setAttribute('data-selected', '');
  }

  select(ends: Ends | undefined): void {
    if (ends) {
      chooseAnotherPlace();
      this.page.focus({ preventScroll: true });
    }
    this.mark(ends);
    if (ends) this.listeners.onSelect?.(this.all);
  }

  extend(from: Element, to: Element): void {
    this.select([from, to]);
    to.scrollIntoView({ block: 'nearest' });
  }

  /** A menu that still meant them hears of it. */
  tellNone(): void {
    if (this.ends) this.listeners.onSelect?.([]);
  }

  /** The caret is then in the first of them, at once if that is possible: the letter that was typed follows. */
  async empty(): Promise<RichTextEditor> {
    const texts = this.all;
    const editor = textOf(texts[0]!).editor ?? (await awake(texts[0]!));
    emptyTexts(texts.map(textOf));
    editor.editing.view.focus();
    editor.editing.view.scrollToTheSelection();
    return editor;
  }

  typeOver(event: KeyboardEvent): void {
    if (textOf(this.all[0]!).editor) return void this.empty(); // it has the focus now, and with it the letter
    event.preventDefault();
    void bringCaret(async () => (await this.empty()).execute('insertText', { text: event.key }));
  }

  delete(): void {
    if (!this.listeners.onDelete?.()) void bringCaret(() => this.empty());
  }
}
