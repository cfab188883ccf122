/** The window's menu bar and its context menus. While one is in use, all keys pressed in the window come to `press`. */
import type { DrawnItem } from '../drawn-menu.ts';
import { element } from './element.ts';
import { MenuPopup, tell } from './menu-popup.ts';

interface Options {
  readonly choose: (item: DrawnItem) => void;
  /** The keys of the window are wanted, or no longer. */
  readonly onUse: (isInUse: boolean) => void;
}

export class MenuBar {
  readonly #bar: HTMLElement | null;
  readonly #options: Options;
  readonly #title = element('span.zq-window-title');
  #buttons: HTMLButtonElement[] = [];
  #items: readonly DrawnItem[] = [];
  /** The menu of the bar that is open, or would open next. */
  #active = -1;
  #popup: MenuPopup | undefined;
  #endPopUp: ((chosen?: DrawnItem) => void) | undefined;

  constructor(bar: HTMLElement | null, options: Options) {
    this.#bar = bar;
    this.#options = options;
    bar?.append(this.#title);
    // the focus stays in the page, with its caret and selection
    addEventListener('pointerdown', (event) => {
      const isMenu = (event.target as Element).closest('.zq-menu, .zq-menubar');
      if (isMenu) event.preventDefault();
      else this.close();
    });
  }

  get isShown(): boolean {
    return !!this.#bar;
  }
  get isInUse(): boolean {
    return !!this.#popup || this.#active >= 0;
  }
  setTitle(title: string): void {
    this.#title.textContent = title;
  }
  /** An open menu follows: its window may have become the one that writes, and old items would choose something else. */
  set(items: readonly DrawnItem[]): void {
    const hasChanged = JSON.stringify(items) !== JSON.stringify(this.#items);
    this.#items = items;
    // a button that is replaced while it is pressed would not open its menu
    if (items.length !== this.#buttons.length || items.some(({ label }, at) => label !== this.#buttons[at]!.textContent)) {
      for (const button of this.#buttons) button.remove();
      this.#buttons = items.map((item, at) => this.#button(item, at));
      this.#bar?.prepend(...this.#buttons);
    }
    this.#mark();
    if (!hasChanged || !this.#popup || this.#endPopUp) return;
    const { path } = this.#popup;
    this.#show(this.#active).follow(path);
  }

  /** By keyboard: to the first menu, or opens the one that begins with the letter. */
  focus(letter?: string): void {
    const at = letter ? this.#items.findIndex(({ label }) => label.toLowerCase().startsWith(letter)) : 0;
    if (this.isInUse || at < 0 || !this.#buttons.length) {
      this.close();
      return this.#options.onUse(false); // the page holds its keys back already
    }
    if (letter) this.#show(at).activate(0);
    else this.#setActive(at);
  }

  /** Ends with the chosen item. */
  popUp(items: readonly DrawnItem[], x: number, y: number): Promise<DrawnItem | undefined> {
    this.close();
    return new Promise((resolve) => {
      this.#endPopUp = resolve;
      const choose = (item: DrawnItem) => this.close(item);
      this.#popup = new MenuPopup(items, { place: { x, y }, label: 'Context menu', choose });
      this.#options.onUse(true);
    });
  }

  close(chosen?: DrawnItem): void {
    const wasInUse = this.isInUse;
    this.#popup?.close();
    this.#popup = undefined;
    this.#setActive(-1);
    this.#endPopUp?.(chosen);
    this.#endPopUp = undefined;
    if (wasInUse) this.#options.onUse(false);
  }

  press(key: string): void {
    if (['Alt', 'F10', 'Tab'].includes(key)) return this.close();
    if (this.#popup) {
      const unhandled = this.#popup.press(key);
      if (unhandled === 'close') this.close();
      else if (unhandled && !this.#endPopUp) this.#show(this.#active + (unhandled === 'left' ? -1 : 1)).activate(0);
    } else if (key === 'ArrowRight') this.#setActive(this.#active + 1);
    else if (key === 'ArrowLeft') this.#setActive(this.#active - 1 + this.#buttons.length);
    else if (['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(key)) this.#show(this.#active).activate(key === 'ArrowUp' ? -1 : 0);
    else if (key === 'Escape') this.close();
    else if (key.length === 1) {
      const at = this.#items.findIndex(({ label }) => label.toLowerCase().startsWith(key.toLowerCase()));
      if (at >= 0) this.#show(at).activate(0);
    }
  }

  #button(item: DrawnItem, at: number): HTMLButtonElement {
    const made = element(
      'button',
      // Tab goes round the page; Alt leads here
      { type: 'button', role: 'menuitem', tabIndex: -1, 'aria-haspopup': 'menu', 'aria-expanded': 'false' },
      item.label,
    );
    made.addEventListener('click', () => (this.#popup && this.#active === at ? this.close() : this.#show(at)));
    made.addEventListener('pointerenter', () => this.isInUse && !this.#endPopUp && this.#active !== at && this.#show(at));
    return made;
  }
  #show(index: number): MenuPopup {
    this.#popup?.close();
    this.#setActive((index + this.#buttons.length) % this.#buttons.length);
    const button = this.#buttons[this.#active]!;
    const { left, bottom } = button.getBoundingClientRect();
    this.#popup = new MenuPopup(this.#items[this.#active]!.items ?? [], {
      place: { x: left, y: bottom + 3 },
      label: button.textContent,
      choose: (item) => {
        this.close();
        this.#options.choose(item);
      },
    });
    this.#mark();
    return this.#popup;
  }
  #setActive(index: number): void {
    const wasInUse = this.isInUse;
    this.#active = index < 0 ? -1 : index % this.#buttons.length;
    this.#mark();
    if (index >= 0 && !this.#popup) tell(this.#buttons[this.#active]!.textContent, 'menu');
    if (!wasInUse && this.isInUse) this.#options.onUse(true);
  }
  #mark(): void {
    this.#buttons.forEach((button, i) => {
      button.ariaExpanded = String(i === this.#active && !!this.#popup);
      button.classList.toggle('is-active', i === this.#active);
    });
  }
}
