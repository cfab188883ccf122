/** "Search and Replace..." of the Edit menu: takes the place of the shell's disabled item. */
import type { MenuItem } from './menu-item.ts';
import { captureException } from '../report.ts';
import shellBridge from '../shell-bridge.ts';

export const searchKeys = (): string => (shellBridge.system.os.platform() === 'darwin' ? 'Shift+Command+H' : 'Control+H');

/** The path is that of the window's search screen; without one there is nothing to open. */
export function createSearchAndReplaceOverride(urlPath?: string): MenuItem {
  return {
    id: 'searchAndReplace',
    label: 'Search and Replace...',
    enabled: Boolean(urlPath),
    accelerator: searchKeys(),
    click: () => {
      if (urlPath) shellBridge.invokeIpcCommand('openWindow', { type: 'tools', urlPath }).catch(captureException);
    },
  };
}
