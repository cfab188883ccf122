/**
 * Wakes the texts near the visible part of a page, and lets those far from it sleep again. It looks when scrolling pauses:
 * an observer of intersections would look at every text at every key.
 */
import { modifier } from 'ember-modifier';
import { findScroller } from '../../../lib/pavanne/place-menu.ts';
import { captureException } from '../../common/report.ts';
import type { SleepingText } from '../fields/sleeping-text.ts';

const texts = new WeakMap<Element, SleepingText>();
const shown = new Set<Element>();
/** Texts that fly past are not woken, nor is any other while the page or the pointer moves: a click would have to wait for it. */
const PAUSE_MS = 250;
/** Nor while somebody writes. */
const TYPING_PAUSE_MS = 500;
/** Above and below, as a part of the visible height. */
const MARGIN = 0.75;
let pause = 0;
let isBusy = false;

export const wakeInView = modifier((element: HTMLElement, [text]: [SleepingText]) => {
  texts.set(element, text);
  shown.add(element);
  settleSoon();
  return () => shown.delete(element);
});

/** The text that an element with `wakeInView` shows. */
export const textOf = (element: Element): SleepingText => texts.get(element)!;

function settleSoon(delay = PAUSE_MS): void {
  clearTimeout(pause);
  pause = window.setTimeout(settle, delay);
}
const onMove = () => settleSoon();
const postpone = (delay: number) => () => void ((pause || isBusy) && settleSoon(delay));
const early = { capture: true, passive: true };
document.addEventListener('scroll', onMove, early);
window.addEventListener('resize', onMove);
document.addEventListener('pointerdown', onMove, early); // the text that is clicked comes before its neighbours
document.addEventListener('pointermove', postpone(PAUSE_MS), early);
document.addEventListener('keydown', postpone(TYPING_PAUSE_MS), early);

/** One after another: scrolling and typing come between them. */
async function settle(): Promise<void> {
  if (isBusy) return settleSoon();
  pause = 0;
  isBusy = true;
  const near = findNear();
  const pointed = [...near].filter((element) => element.matches(':hover')); // it may be clicked next
  for (const element of [...pointed, ...near, ...shown]) {
    const text = textOf(element);
    if (pause) break; // the page moves again
    if (!shown.has(element) || near.has(element) === !!text.editor || (text.editor && isInUse(text))) continue;
    await (near.has(element) ? text.wake() : text.sleep()).catch(captureException);
    await new Promise((idle) => requestIdleCallback(idle, { timeout: 1000 }));
  }
  if (!pause) for (const element of shown) textOf(element).prepare();
  isBusy = false;
}

function findNear(): ReadonlySet<Element> {
  const views = new Map<HTMLElement | null, DOMRect>();
  const viewOf = (page: HTMLElement | null) => {
    if (!views.has(page)) views.set(page, ((page && findScroller(page)) ?? document.documentElement).getBoundingClientRect());
    return views.get(page)!;
  };
  return new Set(
    [...shown].filter((element) => {
      if (!element.checkVisibility({ contentVisibilityAuto: true })) return false; // far away: its box would have to be laid out
      const [box, view] = [element.getBoundingClientRect(), viewOf(element.closest<HTMLElement>('[tabindex="-1"]'))];
      const margin = view.height * MARGIN;
      return box.width > 0 && box.bottom > view.top - margin && box.top < view.bottom + margin;
    }),
  );
}

/** What was edited stays awake for its undo steps. */
const isInUse = ({ editor }: SleepingText): boolean => editor!.ui.focusTracker.isFocused || editor!.commands.get('undo')!.isEnabled;
