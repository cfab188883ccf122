/** The window's menu bar and its context menus. After a choice the focus is back in the page before the shell hears of it. */
import type { DrawnItem } from '../drawn-menu.ts';
import { element } from './element.ts';
import { MenuPopup } from './menu-popup.ts';

interface Open {
  readonly popup: MenuPopup;
  readonly end: (chosen?: DrawnItem) => void;
}

export class MenuBar {
  readonly #bar: HTMLElement | null;
  readonly #returnFocus: () => void;
  readonly #onChoose: (item: DrawnItem) => void;
  readonly #title = element('span.zq-window-title');
  #buttons: HTMLButtonElement[] = [];
  #items: readonly DrawnItem[] = [];
  #open: Open | undefined;

  constructor(bar: HTMLElement | null, returnFocus: () => void, onChoose: (item: DrawnItem) => void) {
    this.#bar = bar;
    this.#returnFocus = returnFocus;
    this.#onChoose = onChoose;
    bar?.append(this.#title);
    bar?.addEventListener('pointerdown', (event) => event.preventDefault()); // the page keeps its selection
    bar?.addEventListener('keydown', (event) => this.#onKey(event));
    // a click into the page takes the focus out of this document; nothing else tells of it
    addEventListener('blur', () => this.close());
    addEventListener('pointerdown', ({ target }) => (target as Element).closest('.zq-menu, .zq-menubar') || this.close());
  }

  get isShown(): boolean {
    return !!this.#bar;
  }
  setTitle(title: string): void {
    this.#title.textContent = title;
  }

  set(items: readonly DrawnItem[]): void {
    const openLabel = this.#buttons.find((button) => button.ariaExpanded === 'true')?.textContent;
    if (openLabel && !items.some(({ label }) => label === openLabel)) this.close();
    this.#items = items;
    for (const button of this.#buttons) button.remove();
    this.#buttons = items.map((item) => this.#button(item));
    this.#bar?.prepend(...this.#buttons);
    this.#buttons.find((button) => button.textContent === openLabel)?.setAttribute('aria-expanded', 'true');
  }

  /** By keyboard: to the first menu, or to the one that begins with the letter. */
  focus(letter?: string): void {
    if (this.#open) return this.close(true);
    if (!letter) return this.#buttons[0]?.focus();
    const at = this.#items.findIndex(({ label }) => label.toLowerCase().startsWith(letter));
    if (at >= 0) this.#show(at).focus();
  }

  /** Ends with the chosen item. */
  popUp(items: readonly DrawnItem[], x: number, y: number): Promise<DrawnItem | undefined> {
    this.close();
    return new Promise((resolve) => {
      const end = (chosen?: DrawnItem) => {
        popup.close();
        this.#open = undefined;
        this.#returnFocus();
        resolve(chosen);
      };
      const popup = new MenuPopup(items, {
        place: { x, y },
        label: 'Context menu',
        choose: end,
        leave: (by) => by === 'escape' && end(),
      });
      this.#open = { popup, end };
      popup.focus();
    });
  }

  close(returnsFocus = false): void {
    const open = this.#open;
    this.#open = undefined;
    open?.end();
    if (returnsFocus) this.#returnFocus();
  }

  #button(item: DrawnItem): HTMLButtonElement {
    const made = element(
      'button',
      { type: 'button', role: 'menuitem', tabIndex: -1, 'aria-haspopup': 'menu', 'aria-expanded': 'false' },
      item.label,
    );
    const at = () => this.#buttons.indexOf(made);
    made.addEventListener('click', () => {
      const wasOpen = made.ariaExpanded === 'true';
      if (wasOpen) this.close(true);
      else this.#show(at()).focus();
    });
    made.addEventListener('pointerenter', () => {
      if (this.#buttons.some((button) => button !== made && button.ariaExpanded === 'true')) this.#show(at()).focus();
    });
    return made;
  }

  #show(at: number): MenuPopup {
    this.close();
    const index = (at + this.#buttons.length) % this.#buttons.length;
    const button = this.#buttons[index]!;
    const { left, bottom } = button.getBoundingClientRect();
    const popup = new MenuPopup(this.#items[index]!.items ?? [], {
      place: { x: left, y: bottom + 3 },
      label: button.textContent,
      choose: (item) => {
        this.close(true);
        this.#onChoose(item);
      },
      leave: (by) => {
        if (by === 'escape') this.close(true);
        else this.#show(index + (by === 'left' ? -1 : 1)).focus();
      },
    });
    const end = () => {
      popup.close();
      for (const any of this.#buttons) any.setAttribute('aria-expanded', 'false');
    };
    this.#open = { popup, end };
    button.setAttribute('aria-expanded', 'true');
    return popup;
  }

  #onKey(event: KeyboardEvent): void {
    const at = this.#buttons.indexOf(document.activeElement as HTMLButtonElement);
    if (at < 0) return;
    const go = (index: number) => this.#buttons[(index + this.#buttons.length) % this.#buttons.length]!.focus();
    if (event.key === 'ArrowRight') go(at + 1);
    else if (event.key === 'ArrowLeft') go(at - 1);
    else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') this.#show(at).focus(event.key === 'ArrowUp' ? 'last' : 'first');
    else if (event.key === 'Escape' || event.key === 'F10' || event.key === 'Alt') this.#returnFocus();
    else if (event.key.length === 1 && event.key !== ' ') this.focus(event.key.toLowerCase());
    else return;
    event.preventDefault();
  }
}
