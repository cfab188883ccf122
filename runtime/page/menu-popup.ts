/**
 * One open menu with its submenus. It never takes the focus, so that the page keeps its caret and selection;
 * keys are handed to `press`.
 */
import type { DrawnItem } from '../drawn-menu.ts';
import { element } from './element.ts';
import { icon } from './icons.ts';

interface Options {
  readonly place: {
    readonly x: number;
    readonly y: number;
    /** Where its end may stand instead when there is no room at x. */
    readonly otherX?: number;
  };
  readonly label: string;
  readonly choose: (item: DrawnItem) => void;
}
/** What a menu does not handle itself goes to the one around it. */
export type Unhandled = 'close' | 'left' | 'right' | undefined;

/**
 * Separators have no entry: the constructor draws them as plain lines, so a kind that gets here
 * always has a role.
 */
const ROLES = { item: 'menuitem', submenu: 'menuitem', checkbox: 'menuitemcheckbox', radio: 'menuitemradio' } as const;

/**
 * One live region serves all menus. It joins the page when the module loads, since screen readers
 * announce changes to a region they already know.
 */
const message = element('div.zq-hidden', { ariaLive: 'assertive' });
document.body.append(message);
/** To screen readers, as the focus stays in the page. */
export function tell(...parts: readonly (string | false | undefined)[]): void {
  // Callers can pass conditions straight in: false, undefined and empty parts drop out.
  message.textContent = parts.filter(Boolean).join(', ');
}

export class MenuPopup {
  readonly #element: HTMLElement;
  readonly #options: Options;
  /**
   * Separators are not in here, so indexes count only items that can be marked.
   */
  readonly #items: { readonly item: DrawnItem; readonly button: HTMLButtonElement }[] = [];
  /**
   * -1 while no item is marked.
   */
  #active = -1;
  #inner: MenuPopup | undefined;

  /**
   * Shown before it is placed, because a hidden popover has no size to measure.
   */
  constructor(items: readonly DrawnItem[], options: Options) {
    this.#options = options;
    this.#element = element('div.zq-menu', { role: 'menu', popover: 'manual', 'aria-label': options.label });
    for (const item of items) this.#element.append(item.kind === 'separator' ? element('hr') : this.#button(item, item.kind));
    document.body.append(this.#element);
    this.#element.showPopover();
    this.#put(options.place);
  }

  /** The marked items, here and in the open submenus. */
  get path(): readonly number[] {
    // [2, 0] means the third item here and the first of its submenu; a menu with nothing marked
    // gives -1.
    return [this.#active, ...(this.#inner?.path ?? [])];
  }
  /** Opens what was open before the menu was drawn anew. */
  follow([index = -1, ...inner]: readonly number[]): void {
    if (index < 0) return;
    this.activate(index);
    const { button, item } = this.#items[this.#active]!;
    // An open submenu without a mark leaves [-1] as the rest, so it is opened again and stays
    // unmarked.
    if (inner.length && item.items && item.isEnabled) this.#openInner(button, item).follow(inner);
  }
  close(): void {
    // Submenus hang in the body, not in this element, so removing it would leave them on the
    // screen.
    this.#closeInner();
    this.#element.remove();
  }
  activate(index: number): void {
    const count = this.#items.length;
    if (!count) return;
    // The menu's name is spoken with its first mark only, so this has to be read before the mark
    // moves.
    const menu = this.#active < 0 && this.#options.label;
    // Wraps at both ends: of 4 items, -1 gives (-1 + 4) % 4 = 3, the last, and 4 gives 0.
    this.#active = (index + count) % count;
    this.#items.forEach(({ button }, i) => button.classList.toggle('is-active', i === this.#active));
    const { button, item } = this.#items[this.#active]!;
    button.scrollIntoView({ block: 'nearest' });
    tell(menu, item.label, item.items && 'submenu', item.isChecked && 'checked', !item.isEnabled && 'unavailable', item.keys);
  }

  press(key: string): Unhandled {
    // The innermost menu gets the key first. A 'left' or 'close' from it ends just that submenu
    // and counts as handled here; 'right' passes through every level to the caller.
    if (this.#inner) {
      const unhandled = this.#inner.press(key);
      if (unhandled === 'right') return unhandled;
      if (unhandled) this.#closeInner();
      return undefined;
    }
    const active = this.#items[this.#active];
    // With nothing marked, down goes from -1 to 0, and up counts from 0 to -1, which is the last
    // item.
    if (key === 'ArrowDown') this.activate(this.#active + 1);
    else if (key === 'ArrowUp') this.activate(Math.max(this.#active, 0) - 1);
    else if (key === 'Home') this.activate(0);
    else if (key === 'End') this.activate(-1);
    else if (key === 'Escape') return 'close';
    else if (key === 'ArrowLeft') return 'left';
    else if (key === 'Enter' || key === ' ') active?.button.click();
    else if (key === 'ArrowRight') {
      if (!active?.item.items || !active.item.isEnabled) return 'right';
      active.button.click();
    } else if (key.length === 1) {
      // The search starts behind the mark and then begins again at the top, so repeating a letter
      // goes round: in Cut, Copy, Paste, "c" moves from Cut to Copy and then back to Cut. It marks
      // without choosing.
      const starts = ({ item }: { item: DrawnItem }) => item.isEnabled && item.label.toLowerCase().startsWith(key.toLowerCase());
      const later = this.#items.findIndex((entry, i) => i > this.#active && starts(entry));
      const found = later >= 0 ? later : this.#items.findIndex(starts);
      if (found >= 0) this.activate(found);
    }
    return undefined;
  }

  #put({ x, y, otherX }: Options['place']): void {
    const { width, height } = this.#element.getBoundingClientRect();
    // In a window 800 wide, a menu of 200 at x 700 moves to 600; with otherX 500 it ends there and
    // starts at 300.
    const left = x + width <= innerWidth ? x : otherX === undefined ? innerWidth - width : otherX - width;
    // A menu higher than the window starts at 0, so its first items stay visible.
    const top = Math.max(0, Math.min(y, innerHeight - height));
    Object.assign(this.#element.style, { left: `${Math.max(0, left)}px`, top: `${top}px` });
  }

  #button(item: DrawnItem, kind: keyof typeof ROLES): HTMLButtonElement {
    const { label, keys, toolTip = '', isEnabled, isChecked, items } = item;
    const isTick = kind === 'checkbox' || kind === 'radio';
    // Unavailable items are only described as such, not disabled, so they can still be marked and
    // announced; the click listener turns them away.
    const made = element('button.zq-menu-item', {
      type: 'button',
      role: ROLES[kind],
      title: toolTip,
      'aria-disabled': isEnabled ? undefined : 'true',
      'aria-checked': isTick ? isChecked : undefined,
      'aria-haspopup': items ? 'menu' : undefined,
      'aria-expanded': items ? 'false' : undefined,
      'aria-keyshortcuts': keys,
    });
    if (isTick && isChecked) made.append(icon('tick', 'is-small'));
    made.append(element('span', {}, label));
    if (items) made.append(icon('arrow', 'is-small'));
    else if (keys) made.append(element('span.zq-keys', { 'aria-hidden': 'true' }, keys));
    const at = this.#items.push({ item, button: made }) - 1;
    made.addEventListener('pointermove', () => {
      if (this.#active === at && this.#inner) return;
      // Must come before the mark moves, as it resets the expanded state of the button that is
      // marked now.
      this.#closeInner();
      this.activate(at);
      if (items && isEnabled) this.#openInner(made, item);
    });
    made.addEventListener('click', () => {
      if (!isEnabled) return;
      if (!items) return this.#options.choose(item);
      // Keys arrive here too, through `click()`. A submenu the pointer has already opened is kept
      // and only gets its first item marked.
      this.#inner ??= this.#openInner(made, item);
      this.#inner.activate(0);
    });
    return made;
  }

  #openInner(button: HTMLButtonElement, { items = [], label }: DrawnItem): MenuPopup {
    const { left, right, top } = button.getBoundingClientRect();
    button.ariaExpanded = 'true';
    // Submenus hand on the same `choose`, so a choice at any depth reaches whoever opened the
    // outermost menu.
    return (this.#inner = new MenuPopup(items, {
      place: { x: right + 3, y: top - 5, otherX: left - 3 },
      label,
      choose: this.#options.choose,
    }));
  }
  #closeInner(): void {
    this.#inner?.close();
    this.#inner = undefined;
    const button = this.#items[this.#active]?.button;
    // Plain items have no expanded state and must not get one.
    if (button?.ariaHasPopup) button.ariaExpanded = 'false';
  }
}
