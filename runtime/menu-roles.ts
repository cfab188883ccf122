/** What the roles of menu items are called, which keys they have, and how they are carried out in a page. */
import type { MenuItem } from './dialog-options.ts';

interface Role {
  readonly label: string;
  readonly accelerator?: string;
  /** A command of the browser, carried out in the focused frame. Its keys work by themselves. */
  readonly editCommand?: string;
}

const MAC = process.platform === 'darwin';

export const menuRoles: Readonly<Record<string, Role>> = {
  undo: { label: 'Undo', accelerator: 'CommandOrControl+Z', editCommand: 'undo' },
  redo: { label: 'Redo', accelerator: MAC ? 'Shift+Command+Z' : 'Control+Y', editCommand: 'redo' },
  cut: { label: 'Cut', accelerator: 'CommandOrControl+X', editCommand: 'cut' },
  copy: { label: 'Copy', accelerator: 'CommandOrControl+C', editCommand: 'copy' },
  paste: { label: 'Paste', accelerator: 'CommandOrControl+V', editCommand: 'paste' },
  pasteandmatchstyle: {
    label: 'Paste and Match Style',
    accelerator: MAC ? 'Command+Option+Shift+V' : 'Shift+CommandOrControl+V',
    editCommand: 'pasteAndMatchStyle',
  },
  delete: { label: 'Delete', editCommand: 'delete' },
  selectall: { label: 'Select All', accelerator: 'CommandOrControl+A', editCommand: 'selectAll' },
  startspeaking: { label: 'Start Speaking' },
  stopspeaking: { label: 'Stop Speaking' },
  zoomin: { label: 'Zoom In', accelerator: 'CommandOrControl+Plus' },
  zoomout: { label: 'Zoom Out', accelerator: 'CommandOrControl+-' },
  resetzoom: { label: 'Actual Size', accelerator: 'CommandOrControl+0' },
  togglefullscreen: { label: 'Toggle Full Screen', accelerator: MAC ? 'Control+Command+F' : 'F11' },
  window: { label: 'Window' },
  close: { label: 'Close', accelerator: 'CommandOrControl+W' },
  minimize: { label: 'Minimize', accelerator: 'CommandOrControl+M' },
  zoom: { label: 'Zoom' },
  front: { label: 'Bring All to Front' },
  help: { label: 'Help' },
  about: { label: 'About' },
  services: { label: 'Services' },
  hide: { label: 'Hide', accelerator: 'Command+H' },
  hideothers: { label: 'Hide Others', accelerator: 'Command+Alt+H' },
  unhide: { label: 'Show All' },
  quit: { label: 'Quit', accelerator: 'CommandOrControl+Q' },
};

export function roleOf({ role }: MenuItem): Role | undefined {
  const name = role?.toLowerCase() ?? '';
  return Object.hasOwn(menuRoles, name) ? menuRoles[name] : undefined;
}
