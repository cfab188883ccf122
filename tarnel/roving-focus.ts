/**
 * One tab stop for many controls: arrows, Home, End, Page Up, Page Down and, where wanted, letters move between them.
 * Toolbars, menus, lists, trees, tabs and rails all use it. Keys that the inner controls need stay theirs.
 */
import { modifier } from 'ember-modifier';
import { isComposing } from './keys.ts';

const CONTROLS = 'button, a[href], input, select, [tabindex]';
const SELECTED = '[aria-selected="true"], [aria-checked="true"], [aria-current]:not([aria-current="false"])';
export const TYPED = 'input:not([type="checkbox"], [type="radio"], [type="range"]), select, textarea, [contenteditable="true"]';
/** Letters typed within this time belong to one word. */
const WORD_MS = 600;
const PAGE = 10;

interface Signature {
  Element: HTMLElement;
  Args: {
    Named: {
      /** Selector of the controls. */
      items?: string | undefined;
      orientation?: 'vertical' | 'horizontal' | undefined;
      hasLetters?: boolean | undefined;
      /** What letters find a control by, if not by what it shows. */
      namesOf?: ((item: HTMLElement) => readonly string[] | undefined) | undefined;
      /** The last one leads to the first. */
      isLoop?: boolean | undefined;
      /** A key moved the focus to this control. */
      onMove?: ((item: HTMLElement, event: KeyboardEvent) => void) | undefined;
    };
  };
}

export const rovingFocus = modifier<Signature>((scope, _, named) => {
  const { items: selector = CONTROLS, orientation = 'vertical', hasLetters = false, namesOf, isLoop = false, onMove } = named;
  const [back, forth] = orientation === 'vertical' ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight'];
  let tabStop: HTMLElement | undefined;
  let word = '';
  let wordTime = 0;
  scope.setAttribute('data-roving', '');

  const isOurs = (element: Element): boolean => element.closest('[data-roving], [popover], dialog') === scope;
  const items = (): HTMLElement[] => [...scope.querySelectorAll<HTMLElement>(selector)].filter((item) => isOurs(item.parentElement!));

  const setTabStop = (item: HTMLElement | undefined): void => {
    if (tabStop !== item && tabStop) tabStop.tabIndex = -1;
    tabStop = item;
    if (item) item.tabIndex = 0;
  };

  /** Controls came, went or were selected. */
  const refresh = (): void => {
    const all = items();
    for (const item of all) if (item !== tabStop && item.tabIndex !== -1) item.tabIndex = -1;
    const isKept = tabStop !== undefined && scope.contains(tabStop);
    if (isKept && scope.contains(document.activeElement)) return;
    const selected = all.find((item) => item.matches(SELECTED) && canFocus(item));
    setTabStop(selected ?? (isKept && canFocus(tabStop!) ? tabStop : all.find(canFocus)));
  };

  const move = (all: HTMLElement[], from: number, step: number, event: KeyboardEvent): void => {
    const count = all.length;
    for (let tries = 0, index = from; tries < count; tries++, index += Math.sign(step)) {
      const item = all[isLoop ? (index + count) % count : index];
      if (!item) return;
      if (!canFocus(item)) continue;
      focusItem(item);
      onMove?.(item, event);
      return;
    }
  };

  const onKeydown = (event: KeyboardEvent): void => {
    const target = event.target as Element;
    if (event.defaultPrevented || isComposing(event) || !isOurs(target) || event.altKey) return;
    const { key } = event;
    if (target.matches(TYPED) && !(orientation === 'horizontal' && leaves(target, key))) return;
    const isLetter = hasLetters && key.length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey;
    if (!isLetter && ![back, forth, 'Home', 'End', 'PageUp', 'PageDown'].includes(key)) return;
    event.preventDefault(); // a letter, too, has done its work here
    const all = items();
    const current = all.findIndex((item) => item.contains(target));
    if (isLetter) {
      const letter = key.toLowerCase();
      word = event.timeStamp - wordTime < WORD_MS ? word + letter : letter;
      wordTime = event.timeStamp;
      const find = (begin: string, start: number) =>
        [...all.slice(start), ...all.slice(0, start)].find(
          (item) => (namesOf?.(item) ?? shownNames(item)).some((name) => name.trim().toLowerCase().startsWith(begin)) && canFocus(item),
        );
      // the same letter again goes on to the next of its words
      const isAgain = word === letter.repeat(word.length);
      const found = (word.length > 1 && find(word, Math.max(current, 0))) || (isAgain && find(letter, current + 1));
      if (found) move(all, all.indexOf(found), 1, event);
      return;
    }
    word = '';
    const last = all.length - 1;
    if (key === back) move(all, current < 0 ? last : current - 1, -1, event);
    else if (key === forth) move(all, current + 1, 1, event);
    else if (key === 'Home') move(all, 0, 1, event);
    else if (key === 'End') move(all, last, -1, event);
    else if (key === 'PageUp') move(all, Math.max(current - PAGE, 0), 1, event);
    else move(all, Math.min(current + PAGE, last), -1, event);
  };

  const onFocusin = ({ target }: FocusEvent): void => {
    const item = (target as Element).closest<HTMLElement>(selector);
    if (item && scope.contains(item) && isOurs(item.parentElement!)) setTabStop(item);
  };

  scope.addEventListener('keydown', onKeydown);
  scope.addEventListener('focusin', onFocusin);
  const observer = new MutationObserver((changes) => {
    if (changes.some(isOfControls)) refresh();
  });
  const attributeFilter = ['aria-selected', 'aria-checked', 'aria-current', 'disabled', 'hidden'];
  observer.observe(scope, { childList: true, subtree: true, attributeFilter });
  refresh();
  return () => {
    observer.disconnect();
    scope.removeEventListener('keydown', onKeydown);
    scope.removeEventListener('focusin', onFocusin);
  };
});

/** Brings the item just into view; the browser alone would put it into the middle. */
export function focusItem(item: HTMLElement): void {
  item.focus({ preventScroll: true });
  item.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

/** In a toolbar, the arrows lead out of a select, and out of a text at its ends. */
function leaves(field: Element, key: string): boolean {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return false;
  if (!(field instanceof HTMLInputElement)) return field instanceof HTMLSelectElement;
  const { selectionStart, selectionEnd, value } = field;
  return selectionStart === selectionEnd && selectionStart === (key === 'ArrowLeft' ? 0 : value.length);
}

/** Texts and the comments that templates leave come and go much more often. */
const isOfControls = ({ type, addedNodes, removedNodes }: MutationRecord): boolean =>
  type === 'attributes' || [...addedNodes, ...removedNodes].some((node) => node instanceof Element);

const canFocus = (item: HTMLElement): boolean => !item.matches(':disabled') && item.checkVisibility({ visibilityProperty: true });

/** A row's name may stand behind its number. */
const shownNames = (item: HTMLElement): readonly string[] =>
  [item, item.querySelector('.zq-name')].map((element) => element?.textContent ?? '');
