/** The File and Tools menus of every window of a response, US and EP, around what its screens add. */
import type RouterService from '@ember/routing/router-service';
import type { FeatureFlags } from '../../lib/service-interfaces/feature-flags.ts';
import type { FileTypeName, OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import { searchKeys } from '../common/menus/search-and-replace-item.ts';
import shellBridge from '../common/shell-bridge.ts';
import { command, withoutIdleSeparators } from '../common/menus/menu-command.ts';
import type { MenuItem } from '../common/menus/menu-item.ts';
import { separator } from '../editor/actions/editor-action-manager.ts';
import type FileService from '../services/file.ts';

/** What the menus ask of the window. */
export interface ProsecutionMenuWindow {
  readonly fileType: Extract<FileTypeName, 'us-prosecution' | 'ep-prosecution'>;
  readonly fileService: FileService;
  readonly router: RouterService;
  readonly openWindow: { perform(options: OpenWindowOptions): Promise<unknown> };
  readonly save: (as?: 'as') => Promise<unknown>;
  readonly signOut: () => unknown;
  readonly editProfile: () => unknown;
}

/** What the screen that is shown adds. */
export interface ProsecutionMenuExtensions {
  /** There is nothing yet that a second window could show. */
  readonly hasOneWindow?: boolean;
  readonly fileItems?: readonly MenuItem[];
  readonly toolsItems?: readonly MenuItem[];
  readonly spellcheckerRoute: string;
}

export function fileMenu(window: ProsecutionMenuWindow, { hasOneWindow = false, fileItems = [] }: ProsecutionMenuExtensions): MenuItem {
  const { fileService: file, fileType } = window;
  return {
    label: 'File',
    submenu: [
      command('Open', () => file.openFile.perform({ preferredType: fileType }), { id: 'openFile', accelerator: 'CommandOrControl+O' }),
      command('New File', () => file.newFile.perform(fileType), { accelerator: 'CommandOrControl+N' }),
      command('New Window', () => window.openWindow.perform({ type: 'prosecution' }), { id: 'newWindow', enabled: !hasOneWindow }),
      command('Close', () => file.closeFile(), { accelerator: 'CommandOrControl+W' }),
      separator,
      command('Save', () => window.save(), { id: 'saveFile', accelerator: 'CommandOrControl+S' }),
      command('Save As...', () => window.save('as'), { id: 'saveFileAs', accelerator: 'CommandOrControl+Shift+S' }),
      separator,
      command('Sign Out', window.signOut),
      command('Edit Profile', window.editProfile),
      ...(fileItems.length ? [separator, ...fileItems] : []),
    ],
  };
}

export function toolsMenu(window: ProsecutionMenuWindow, { toolsItems = [], spellcheckerRoute }: ProsecutionMenuExtensions): MenuItem {
  const items = [...toolsItems, toolsPage(window, 'Spellchecker...', 'tools_spellchecker', spellcheckerRoute)];
  return { label: 'Tools', id: 'toolsMenu', submenu: withoutIdleSeparators(items) };
}

export const toolsPage = (
  { openWindow, router }: Pick<ProsecutionMenuWindow, 'openWindow' | 'router'>,
  label: string,
  id: string,
  route: string,
  extra: Pick<MenuItem, 'accelerator'> = {},
): MenuItem => command(label, () => openWindow.perform({ type: 'tools', urlPath: router.urlFor(route) }), { id, ...extra });

export const searchItem = (window: Parameters<typeof toolsPage>[0], route: string): MenuItem =>
  toolsPage(window, 'Search and Replace...', 'tools_advancedSearch', route, { accelerator: searchKeys() });

export const chemistryItems = ({ ChemDrawJS }: FeatureFlags, id: string): readonly MenuItem[] =>
  ChemDrawJS ? [command('ChemDraw Tool...', () => shellBridge.invokeIpcCommand('openChemdrawEditor'), { id })] : [];
