/** Makes a window's menu bar: the page's own menus with those that every window has (Edit, View, Window, Help) put between them. */
import type { MenuItem } from '../runtime/dialog-options.ts';
import { getConfig } from './configuration.ts';
import { placeMenuItems } from './menu-placement.ts';
import type { MenuBuilder, Window } from './window.ts';

const PRODUCT = 'Kelvo Variraz';
/**
 * One object stands in many menus, so it must not be changed in place.
 */
const separator = { type: 'separator' } as const;

export interface AppMenuOptions {
  readonly version: string;
  /** "Capture Log File" was chosen. */
  readonly captureLogFile: () => void;
  readonly platform?: NodeJS.Platform;
}

export class AppMenuBuilder implements MenuBuilder {
  readonly #options: AppMenuOptions;

  constructor(options: AppMenuOptions) {
    this.#options = options;
  }

  /**
   * The order of steps matters. View looks for its place after Edit, and Window goes before a Help
   * menu that ends the page's template, or else to the end, where a new Help follows it. Overrides
   * come after all built-in menus, so that they can replace these too; placing and greying come
   * last, so that they also reach the replacements. The template itself is not changed: the array
   * is copied, and menus are replaced by copies.
   */
  build(
    template: readonly MenuItem[],
    overrides: readonly MenuItem[] = [],
    window: Window,
    { forceDisabled = false }: { readonly forceDisabled?: boolean } = {},
  ): MenuItem[] {
    const isMac = (this.#options.platform ?? process.platform) === 'darwin';
    const menus = [...template];
    addEditMenu(menus, window, isMac);
    addViewMenu(menus, window);
    addWindowMenu(menus, isMac);
    this.#addHelpMenu(menus, window);
    if (isMac) menus.unshift(programMenu);
    // Each override works on the result of the one before. Only the direct submenus of the bar are
    // placed, not those deeper down.
    const all = overrides.reduce(override, menus).map((menu) => (menu.submenu ? { ...menu, submenu: placeMenuItems(menu.submenu) } : menu));
    return forceDisabled ? disable(all) : all;
  }

  #addHelpMenu(menus: MenuItem[], window: Window): void {
    const { version, captureLogFile } = this.#options;
    // `win` is read when an item is chosen, not when the menu is built; without one, nothing is
    // sent.
    const send = (channel: string) => window.win?.send(channel);
    const items: MenuItem[] = [
      { label: `${PRODUCT} Help`, role: 'help', id: 'help', click: () => send('open-help') },
      {
        label: 'Show Intercom Help Icon',
        type: 'checkbox',
        checked: window.intercomLauncherVisible,
        // The flag is turned first and then read again, so the message tells the new state: an
        // icon that was visible sends `hide-intercom-launcher`.
        click: () => {
          window.setIntercomLauncherVisible(!window.intercomLauncherVisible);
          send(window.intercomLauncherVisible ? 'show-intercom-launcher' : 'hide-intercom-launcher');
        },
      },
      separator,
      { label: 'Capture Log File', click: captureLogFile },
      separator,
      { label: `Version: ${version}`, enabled: false },
    ];
    let index = menus.findIndex((menu) => menu.role?.toLowerCase() === 'help');
    // `push` returns the new length, so one less is the place of the added menu.
    if (index < 0) index = menus.push({ role: 'help' }) - 1;
    const own = menus[index]!.submenu ?? [];
    // The page's own items come first here, while in the View menu they follow the built-in ones.
    // The separator is only needed when there are some.
    menus[index] = { ...menus[index], submenu: own.length ? [...own, separator, ...items] : items };
  }
}

/**
 * `label` has to be given in lower case, since only the menu's side is converted.
 */
const isLabelled = (label: string) => (menu: MenuItem) => menu.label?.toLowerCase() === label;
/**
 * An empty name stands for a separator.
 */
const roles = (...names: string[]): MenuItem[] => names.map((role) => (role ? { role } : separator));

function addEditMenu(menus: MenuItem[], window: Window, isMac: boolean): void {
  const submenu = roles('undo', 'redo', '', 'cut', 'copy', 'paste', 'pasteAndMatchStyle', 'delete', 'selectAll');
  if (window.findView)
    submenu.push(
      separator,
      { id: 'find', label: 'Find...', accelerator: 'CommandOrControl+F', click: () => window.findView?.open() },
      { id: 'searchAndReplace', label: 'Search and Replace...', enabled: false },
    );
  if (isMac) submenu.push(separator, { label: 'Speech', submenu: roles('startSpeaking', 'stopSpeaking') });
  // Without a File menu `findIndex` gives -1, so Edit lands at 0, in front; with File at 0 it
  // lands at 1.
  menus.splice(menus.findIndex(isLabelled('file')) + 1, 0, { label: 'Edit', submenu });
}

function addViewMenu(menus: MenuItem[], window: Window): void {
  const items: MenuItem[] = [
    { role: 'zoomIn', id: 'zoomin', label: 'Window Zoom In', accelerator: 'Alt+=' },
    { role: 'zoomOut', id: 'zoomout', label: 'Window Zoom Out', accelerator: 'Alt+-' },
    { role: 'resetZoom', id: 'resetzoom', label: 'Reset To Default Window Zoom', accelerator: 'Alt+0' },
    separator,
    { role: 'togglefullscreen', id: 'togglefullscreen' },
  ];
  // The items are hidden and serve for their keys. An item holds one accelerator, hence one item
  // for each key.
  if (getConfig('enableDebug') || getConfig('showDevTools'))
    for (const accelerator of ['F12', 'CommandOrControl+Shift+I'])
      items.push({ label: 'Developer Tools', visible: false, accelerator, click: () => window.win?.openDevTools() });
  let index = menus.findIndex(isLabelled('view'));
  if (index < 0) {
    // Edit has been added by now, so View lands right behind the first menu of that label.
    index = menus.findIndex(isLabelled('edit')) + 1;
    menus.splice(index, 0, { label: 'View' });
  }
  const own = menus[index]!.submenu ?? [];
  menus[index] = { ...menus[index], submenu: own.length ? [...items, separator, ...own] : items };
}

function addWindowMenu(menus: MenuItem[], isMac: boolean): void {
  const submenu = isMac ? roles('close', 'minimize', 'zoom', '', 'front') : roles('minimize', 'close');
  const index = menus.at(-1)?.role === 'help' ? menus.length - 1 : menus.length;
  menus.splice(index, 0, { role: 'window', submenu });
}

/**
 * Shared by the menus of all windows; `override` and `disable` work on copies and leave it as it
 * is.
 */
const programMenu: MenuItem = {
  label: PRODUCT,
  submenu: [
    { label: `About ${PRODUCT}`, role: 'about' },
    separator,
    { role: 'services', submenu: [] },
    separator,
    { label: `Hide ${PRODUCT}`, role: 'hide' },
    ...roles('hideOthers', 'unhide', ''),
    { label: `Quit ${PRODUCT}`, role: 'quit' },
  ],
};

/** An item without an id is known by its role. A replaced item's own submenu is gone with it. */
function override(items: readonly MenuItem[], replacement: MenuItem): MenuItem[] {
  const id = replacement.id?.toLowerCase();
  return items.map((item) => {
    // An item's id hides its role: an item with both is found by the id alone. A replacement
    // without an id replaces nothing. The replacement is returned as it is, without a search in
    // its own submenu.
    if (id && (item.id ?? item.role)?.toLowerCase() === id) return replacement;
    return item.submenu ? { ...item, submenu: override(item.submenu, replacement) } : item;
  });
}

function disable(items: readonly MenuItem[]): MenuItem[] {
  // Greys submenus down to the last level, on copies, so that the shared `programMenu` stays
  // usable for other windows.
  return items.map((item) =>
    item.type === 'separator' ? item : { ...item, enabled: false, ...(item.submenu && { submenu: disable(item.submenu) }) },
  );
}
