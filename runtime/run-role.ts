/** Carries out the roles of menu items. */
import type { AppWindow } from './app-window.ts';
import { menuRoles } from './menu-roles.ts';
import type { Pipe } from './pipe.ts';

interface Program {
  readonly cdp: Pipe;
  readonly windows: readonly AppWindow[];
  quit(): void;
  about(window: AppWindow): void;
}
/**
 * The modifier bit for Command on macOS, and for Control elsewhere.
 */
const HELD = process.platform === 'darwin' ? 4 : 2;
/**
 * For letters the key code is the character code of the capital: "z" gives "KeyZ" and 90.
 */
const letter = (key: string) => {
  const capital = key.toUpperCase();
  return { key, code: `Key${capital}`, windowsVirtualKeyCode: capital.charCodeAt(0), modifiers: HELD };
};
/** Pages with an editor or a selection of their own look for these. */
const EDIT_KEYS: Readonly<Record<string, object>> = {
  undo: letter('z'),
  redo: letter('y'),
  cut: letter('x'),
  copy: letter('c'),
  paste: letter('v'),
  selectall: letter('a'),
  delete: { key: 'Delete', code: 'Delete', windowsVirtualKeyCode: 46 },
};

export function runRole({ cdp, windows, quit, about }: Program, window: AppWindow, role: string): void {
  const editCommand = menuRoles[role]?.editCommand;
  if (editCommand) {
    // An edit role without an entry in the table still runs its command, but as a key event that
    // names no key and has no release.
    const press = EDIT_KEYS[role];
    const { session } = window.target;
    // keys travel another way than scripts: the page must know first that its menu is closed
    return cdp.call('Runtime.evaluate', { expression: '0' }, session, () => {
      // The editing command travels with the key press, so a page that handles the key itself can
      // act on it, and elsewhere the browser edits. A raw key press types no character.
      cdp.call('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [editCommand], ...press }, session, () => {});
      if (press) cdp.call('Input.dispatchKeyEvent', { type: 'keyUp', ...press }, session, () => {});
    });
  }
  // From maximized, "fullscreen" leads to full screen, and a second call to normal, not back to
  // maximized.
  const toggle = async (state: 'fullscreen' | 'maximized') =>
    window.place.setState((await window.place.state()) === state ? 'normal' : state);
  // Names are in lower case and must match exactly: "zoomIn" would find nothing.
  const actions: Readonly<Record<string, () => unknown>> = {
    zoomin: () => window.host('zoom', 1),
    zoomout: () => window.host('zoom', -1),
    resetzoom: () => window.host('zoom', 0),
    togglefullscreen: () => toggle('fullscreen'),
    zoom: () => toggle('maximized'),
    close: () => window.close(),
    minimize: () => window.place.setState('minimized'),
    // Hiding is done by minimizing each window, and `unhide` shows them all again.
    hide: () => windows.map((each) => each.place.setState('minimized')),
    hideothers: () => windows.map((each) => each !== window && each.place.setState('minimized')),
    unhide: () => windows.map((each) => each.place.show()),
    front: () => windows.map((each) => each.place.show()),
    startspeaking: () => window.send('$speak', true),
    stopspeaking: () => window.send('$speak', false),
    quit,
    about: () => about(window),
  };
  // A role that is neither here nor an edit command does nothing.
  void actions[role]?.();
}
