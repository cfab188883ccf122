/**
 * Tooltips of elements with `data-tip`. One pair of listeners and one bubble serve the whole page, since a list may have
 * thousands of buttons. They show after a rest of the pointer, and at once on keyboard focus.
 */
import type { Placement } from './placement.ts';

const REST_MS = 500;
/** The next tip comes at once while the eye is still reading tips. */
const READING_MS = 300;

export interface Tip {
  text?: string | undefined;
  /** "Ctrl+Alt+M" */
  keys?: string | undefined;
  placement?: Placement | undefined;
  /** Copied into the bubble when it shows, in place of the text. */
  content?: Element | undefined;
}

const tips = new WeakMap<Element, Tip>();
let bubble: HTMLElement | undefined;
let owner: Element | undefined;
/** A tip of the focus stays when something moves below a resting pointer. */
let isByFocus = false;
let timer: ReturnType<typeof setTimeout> | undefined;
let hiddenAt = -Infinity;

/** Gives the element a tooltip, or takes it away. */
export function setTip(element: Element, tip: Tip | undefined): void {
  listen();
  if (tip && (tip.text || tip.content)) {
    tips.set(element, tip);
    element.setAttribute('data-tip', tip.text ?? '');
    if (owner === element) show(element);
  } else {
    tips.delete(element);
    element.removeAttribute('data-tip');
    if (owner === element) hide();
  }
}

let isListening = false;

function listen(): void {
  if (isListening) return;
  isListening = true;
  document.addEventListener('pointerover', (event) => {
    const element = tipped(event.target);
    if (element === owner || (!element && isByFocus)) return;
    hide();
    if (element) wait(element, performance.now() - hiddenAt < READING_MS ? 0 : REST_MS);
  });
  document.addEventListener('focusin', ({ target }) => {
    const element = tipped(target);
    if (!element || !(target as Element).matches(':focus-visible')) return;
    show(element);
    isByFocus = true;
  });
  for (const type of ['focusout', 'pointerdown', 'keydown', 'wheel', 'dragstart'])
    document.addEventListener(type, hide, { capture: true, passive: true });
}

const tipped = (target: EventTarget | null): Element | undefined =>
  (target instanceof Element ? target.closest('[data-tip]') : undefined) ?? undefined;

function wait(element: Element, ms: number): void {
  owner = element;
  timer = setTimeout(() => show(element), ms);
}

function show(element: Element): void {
  const tip = tips.get(element);
  // an open menu says more than the tip of its button
  if (!tip || !element.isConnected || element.getAttribute('aria-expanded') === 'true') return;
  clearTimeout(timer);
  owner = element;
  if (!bubble) {
    bubble = document.createElement('div');
    bubble.className = 'zq-tip';
    bubble.role = 'tooltip';
    bubble.popover = 'manual';
  }
  if (bubble.matches(':popover-open')) bubble.hidePopover();
  bubble.dataset.placement = tip.placement ?? 'bottom';
  bubble.replaceChildren(...(tip.content ? [...tip.content.cloneNode(true).childNodes] : [tip.text!]));
  if (tip.keys) {
    const keys = document.createElement('kbd');
    keys.className = 'zq-keys';
    keys.textContent = tip.keys;
    bubble.append(keys);
  }
  (element.closest('dialog') ?? document.body).append(bubble);
  bubble.showPopover({ source: element as HTMLElement });
}

function hide(): void {
  clearTimeout(timer);
  if (bubble?.matches(':popover-open')) {
    bubble.hidePopover();
    hiddenAt = performance.now();
  }
  bubble?.remove();
  owner = undefined;
  isByFocus = false;
}
