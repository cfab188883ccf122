/** One open menu with its submenus: drawn, moved through by keys and mouse, and closed with an answer. */
import type { DrawnItem } from '../drawn-menu.ts';
import { element } from './element.ts';
import { icon } from './icons.ts';

interface Place {
  readonly x: number;
  readonly y: number;
  /** Where it may stand instead when there is no room at x. */
  readonly otherX?: number;
}
interface Options {
  readonly place: Place;
  readonly label: string;
  readonly choose: (item: DrawnItem) => void;
  /** Escape, or a step out of a submenu to the side. */
  readonly leave: (by: 'escape' | 'left' | 'right') => void;
}

const ROLES = { item: 'menuitem', submenu: 'menuitem', checkbox: 'menuitemcheckbox', radio: 'menuitemradio' } as const;

export class MenuPopup {
  readonly element: HTMLElement;
  readonly #options: Options;
  readonly #buttons: HTMLButtonElement[] = [];
  #inner: { readonly button: HTMLButtonElement; readonly popup: MenuPopup } | undefined;

  constructor(items: readonly DrawnItem[], options: Options) {
    this.#options = options;
    this.element = element('div.zq-menu', { role: 'menu', popover: 'manual', 'aria-label': options.label });
    for (const item of items) this.element.append(item.kind === 'separator' ? element('hr', { role: 'separator' }) : this.#button(item));
    this.element.addEventListener('keydown', (event) => this.#onKey(event));
    this.element.addEventListener('pointerdown', (event) => event.preventDefault()); // the focus stays where it is
    document.body.append(this.element);
    this.element.showPopover();
    this.#put(options.place);
  }

  focus(which: 'first' | 'last' = 'first'): void {
    this.#buttons.at(which === 'first' ? 0 : -1)?.focus();
  }
  close(): void {
    this.#closeInner();
    this.element.remove();
  }

  #put({ x, y, otherX }: Place): void {
    const { width, height } = this.element.getBoundingClientRect();
    const fits = x + width <= innerWidth;
    const left = fits ? x : (otherX ?? x) - (otherX === undefined ? x + width - innerWidth : width);
    Object.assign(this.element.style, {
      left: `${Math.max(0, left)}px`,
      top: `${Math.max(0, Math.min(y, innerHeight - height))}px`,
    });
  }

  #button(item: DrawnItem): HTMLButtonElement {
    const { kind, label, keys, toolTip, isEnabled, isChecked } = item;
    const isTick = kind === 'checkbox' || kind === 'radio';
    const made = element('button.zq-menu-item', {
      type: 'button',
      role: ROLES[kind as keyof typeof ROLES],
      title: toolTip ?? '',
      tabIndex: -1,
      'aria-disabled': isEnabled ? undefined : 'true',
      'aria-checked': isTick ? isChecked : undefined,
      'aria-haspopup': item.items ? 'menu' : undefined,
      'aria-expanded': item.items ? 'false' : undefined,
      'aria-keyshortcuts': keys,
    });
    if (isTick && isChecked) made.append(icon('tick', 'is-small'));
    made.append(element('span', {}, label));
    if (item.items) made.append(icon('arrow', 'is-small'));
    else if (keys) made.append(element('span.zq-keys', { 'aria-hidden': 'true' }, keys));
    made.addEventListener('pointermove', () => {
      if (document.activeElement !== made) made.focus();
      if (this.#inner?.button !== made) this.#closeInner();
      if (item.items && isEnabled && !this.#inner) this.#openInner(made, item);
    });
    made.addEventListener('click', () => {
      if (!isEnabled) return;
      if (!item.items) this.#options.choose(item);
      else if (!this.#inner) this.#openInner(made, item).focus();
    });
    this.#buttons.push(made);
    return made;
  }

  #openInner(button: HTMLButtonElement, { items = [], label }: DrawnItem): MenuPopup {
    const { left, right, top } = button.getBoundingClientRect();
    const popup = new MenuPopup(items, {
      place: { x: right + 3, y: top - 5, otherX: left - 3 },
      label,
      choose: this.#options.choose,
      leave: (by) => {
        if (by === 'right') return this.#options.leave(by);
        this.#closeInner();
        button.focus();
      },
    });
    button.setAttribute('aria-expanded', 'true');
    this.#inner = { button, popup };
    return popup;
  }
  #closeInner(): void {
    this.#inner?.popup.close();
    this.#inner?.button.setAttribute('aria-expanded', 'false');
    this.#inner = undefined;
  }

  #onKey(event: KeyboardEvent): void {
    const at = this.#buttons.indexOf(document.activeElement as HTMLButtonElement);
    const count = this.#buttons.length;
    const go = (index: number) => this.#buttons[(index + count) % count]?.focus();
    const { key } = event;
    if (key === 'ArrowDown') go(at + 1);
    else if (key === 'ArrowUp') go(at < 0 ? -1 : at - 1);
    else if (key === 'Home') go(0);
    else if (key === 'End') go(-1);
    else if (key === 'Escape' || key === 'Tab') this.#options.leave('escape');
    else if (key === 'ArrowLeft') this.#options.leave('left');
    else if (key === 'ArrowRight') {
      if (this.#buttons[at]?.ariaHasPopup && this.#buttons[at].ariaDisabled !== 'true') this.#buttons[at].click();
      else this.#options.leave('right');
    } else if (key.length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey) {
      const starts = (button: HTMLButtonElement) => button.textContent.toLowerCase().startsWith(key.toLowerCase());
      const next = [...this.#buttons.slice(at + 1), ...this.#buttons.slice(0, at + 1)].find(starts);
      next?.focus();
    } else return;
    event.preventDefault();
    event.stopPropagation();
  }
}
