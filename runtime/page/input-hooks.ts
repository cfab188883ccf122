/**
 * Keys of the menu, context menus and the focus, inside a page. Sent as text, so nothing from outside the function:
 * `pressedKey` comes as an argument.
 * The page always comes first: what it handles itself (`preventDefault`) does not reach the menu.
 */
import type { pressedKey } from '../../tarnel/keys.ts';
import type { PageTransport } from './transport.ts';

export function inputHooks(transport: PageTransport, keyOf: typeof pressedKey): void {
  let keys: readonly string[] = [];
  /** With Alt they open a menu of the bar. */
  let letters: readonly string[] = [];
  transport.listen('$keys', (...lists: (readonly string[])[]) => ([keys, letters] = lists as [typeof keys, typeof letters]));

  /** Keeps the browser from acting, lets the page decide, and then acts, unless the page did. */
  const claim = (event: Event, act: () => void) => {
    event.preventDefault();
    let isHandled = false;
    Object.defineProperties(event, {
      preventDefault: { value: () => (isHandled = true) },
      defaultPrevented: { get: () => isHandled },
    });
    const finish = () => {
      removeEventListener(event.type, finish);
      clearTimeout(late);
      if (!isHandled) act();
    };
    addEventListener(event.type, finish); // after all listeners of the page, and before the next key
    const late = setTimeout(finish); // the page stopped the event on its way
  };
  const pressed = (event: KeyboardEvent) => {
    const held = [event.ctrlKey && 'ctrl', event.altKey && 'alt', event.shiftKey && 'shift', event.metaKey && 'meta'].filter(Boolean);
    return [...held, keyOf(event)].join('+');
  };
  const isMac = navigator.platform.startsWith('Mac'); // there Alt writes signs: "€" with E, and with arrows it moves by words
  const main = isMac ? 'meta' : 'ctrl';
  /** The browser's own commands have no place here: new tabs, the address bar, its zoom, developer tools, saving the page as a file. */
  const browsers = new RegExp(
    `^(${main}\\+(shift\\+)?([tnwlrpsoujhdfgekq0+=-]|tab|shift\\+[ic])|f[1357]|f1[12]${isMac ? '' : '|alt\\+(arrowleft|arrowright|home|d|e|f)'})$`,
  );

  // an open menu gets all keys, though the focus stays here; but not the copies of what the page had held back before
  let isMenuInUse = false;
  transport.listen('$menuUse', (isInUse: boolean) => (isMenuInUse = isInUse));
  const openMenu = (letter?: string) => {
    isMenuInUse = true; // the next key may come before the answer
    transport.send('$menuBar', letter);
  };

  // a pinch on a touchpad comes as this too, without any key: it would enlarge the window, menu bar and all
  addEventListener('wheel', (event) => event.ctrlKey && claim(event, () => {}), { passive: false, capture: true });
  addEventListener(
    'keydown',
    (event) => {
      if (isMenuInUse && event.isTrusted) {
        event.preventDefault();
        event.stopImmediatePropagation();
        return transport.send('$menuKey', event.key);
      }
      const name = pressed(event);
      const letter = isMac ? undefined : letters.find((each) => name === `alt+${each}`);
      if (keys.includes(name)) claim(event, () => transport.send('$key', name));
      else if (letter) claim(event, () => openMenu(letter));
      else if (browsers.test(name)) claim(event, () => {});
      else if (event.key === 'F10' && !event.shiftKey) claim(event, () => openMenu());
    },
    true,
  );
  let isAltAlone = false;
  addEventListener('keydown', ({ key }) => (isAltAlone = key === 'Alt'), true);
  addEventListener('pointerdown', () => (isAltAlone = false), true);
  addEventListener('keyup', ({ key }) => key === 'Alt' && isAltAlone && !isMenuInUse && !isMac && openMenu(), true);

  // whether the window as a whole has the focus is known only outside this frame
  const tell = (isPress: boolean) => transport.send('$focus', isPress);
  for (const name of ['focus', 'blur']) addEventListener(name, ({ target }) => target === window && tell(false));
  // a page may repeat a press that it had held back, when the user is in another window already
  addEventListener('pointerdown', ({ isTrusted }) => isTrusted && tell(true), true);
  addEventListener('pointerdown', ({ isTrusted }) => isMenuInUse && isTrusted && transport.send('$menuKey', 'Tab'), true); // closes it

  // a dialog over the page takes the focus, and the browser forgets which field had it
  let focused: HTMLElement | undefined;
  addEventListener('focusin', (event) => (focused = event.composedPath()[0] as HTMLElement), true);
  addEventListener('focusout', () =>
    setTimeout(() => document.hasFocus() && document.activeElement === document.body && (focused = undefined)),
  );
  addEventListener('focus', ({ target }) => {
    if (target === window && document.activeElement === document.body && focused?.isConnected) focused.focus({ preventScroll: true });
  });

  // the browser ignores `autofocus` in a frame of another origin than its window; only the first field counts
  const firstField = new MutationObserver(() => document.querySelector<HTMLElement>('[autofocus]')?.focus());
  firstField.observe(document, { childList: true, subtree: true });
  addEventListener('focusin', () => firstField.disconnect(), { once: true, capture: true });

  transport.listen('$speak', (isOn: boolean) => {
    speechSynthesis.cancel();
    if (isOn) speechSynthesis.speak(new SpeechSynthesisUtterance(String(getSelection())));
  });

  let misspelling: { replace: (word: string) => void } | undefined;
  transport.listen('$replaceWord', (word: string) => misspelling?.replace(word));
  /** Other words are right now. The browser forgets its old underlines only when checking is turned off. */
  transport.listen('$checkSpelling', () => {
    for (const field of document.querySelectorAll<HTMLElement>('[contenteditable=true], textarea, input')) {
      if (!field.spellcheck) continue;
      field.spellcheck = false;
      setTimeout(() => (field.spellcheck = true));
    }
  });
  const wordAt = (event: MouseEvent) => {
    const position = document.caretPositionFromPoint(event.clientX, event.clientY);
    const node = position?.offsetNode;
    const field = node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement ? node : undefined;
    const text = field?.value ?? (node instanceof Text ? node.data : '');
    const host = field ?? node?.parentElement;
    if (!position || !text || !host?.spellcheck || !(field || host.isContentEditable)) return '';
    const isPart = (sign: string | undefined) => !!sign && /[\p{L}\p{M}'’]/u.test(sign);
    let start = position.offset;
    let end = start;
    while (isPart(text[start - 1])) start--;
    while (isPart(text[end])) end++;
    while (/['’]/.test(text[start] ?? '') && start < end) start++;
    while (/['’]/.test(text[end - 1] ?? '') && start < end) end--;
    const word = text.slice(start, end);
    misspelling = {
      replace(correct) {
        if (field) {
          field.focus();
          field.setSelectionRange(start, end);
        } else if (node instanceof Text && node.data.slice(start, end) === word) {
          (host.closest('[contenteditable]') as HTMLElement | null)?.focus();
          getSelection()?.setBaseAndExtent(node, start, node, end);
        } else return;
        if (!field) {
          // an editor writes only what it is asked for, and a command does not ask
          const targetRanges = [new StaticRange(getSelection()!.getRangeAt(0))];
          const request = {
            inputType: 'insertReplacementText',
            data: correct,
            targetRanges,
            bubbles: true,
            cancelable: true,
            composed: true,
          };
          if (!document.activeElement!.dispatchEvent(new InputEvent('beforeinput', request))) return;
        }
        document.execCommand('insertText', false, correct);
      },
    };
    return word;
  };
  addEventListener(
    'contextmenu',
    (event) => {
      const field = event.target instanceof HTMLInputElement || event.target instanceof HTMLTextAreaElement ? event.target : undefined;
      const canEdit = field ? !field.readOnly && !field.disabled : (event.target as HTMLElement).isContentEditable;
      const hasSelection = field ? field.selectionStart !== field.selectionEnd : !getSelection()?.isCollapsed;
      misspelling = undefined;
      const word = wordAt(event);
      const request = {
        x: event.clientX,
        y: event.clientY,
        word,
        editFlags: { canCut: canEdit && hasSelection, canCopy: hasSelection, canPaste: canEdit },
      };
      claim(event, () => transport.send('$contextMenu', request));
    },
    true,
  );

  // the shell decides on web addresses; anything else (data, mail, other programs) would only replace the page
  (globalThis as any).navigation.addEventListener('navigate', (event: any) => {
    const { sameDocument, url } = event.destination;
    if (!sameDocument && !/^https?:/.test(url) && event.downloadRequest === null) event.preventDefault();
  });

  if (document.readyState === 'complete') transport.send('$loaded');
  else addEventListener('load', () => transport.send('$loaded'), { once: true });
  globalThis.open = () => null;
}
