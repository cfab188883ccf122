/** Turns the menus that a page describes into menus whose items report their clicks to it. */
import type { MenuItem } from '../runtime/dialog-options.ts';
import type { PageSender } from '../runtime/page-services.ts';
import { reportError } from './crash-reports.ts';
import { addWordList } from './integrations/word-lists.ts';
import type { SpellChecker } from '../runtime/desktop.ts';
import type { ContextMenuRequest, MenuItemTemplate } from './ipc/menu-template.ts';

export function pageMenu(
  items: readonly MenuItemTemplate[],
  sender: PageSender,
  channel: 'app-menu:click' | 'context-menu:click',
): MenuItem[] {
  // The template's `click` is taken out of the copy and comes back as a function only for an item
  // with an id, since the id is all that the page gets to tell its items apart. Submenus report on
  // the same channel.
  return items.map(({ click, submenu, ...item }) => ({
    ...item,
    ...(submenu && { submenu: pageMenu(submenu, sender, channel) }),
    ...(click && item.id !== undefined && { click: () => sender.send(channel, item.id) }),
  }));
}

/** What the spell checker offers comes first. */
export function contextMenu(
  items: readonly MenuItemTemplate[],
  { dictionarySuggestions, misspelledWord }: ContextMenuRequest,
  sender: PageSender,
  spelling: SpellChecker,
): MenuItem[] {
  const suggestions = dictionarySuggestions.map((word): MenuItem => ({ label: word, click: () => sender.window.replaceMisspelling(word) }));
  const addWord: MenuItem = {
    id: 'addToDictionary',
    label: 'Add to Dictionary',
    // A click has nobody who waits for it, so a failure must be caught here.
    click: () => void addWordList(spelling, [misspelledWord]).catch(reportError),
  };
  return joinGroups(suggestions, misspelledWord ? [addWord] : [], pageMenu(items, sender, 'context-menu:click'));
}

/**
 * Empty groups go first, so that `index` counts only what is shown and no separator stands at an
 * end or beside another. Groups of 2, 0 and 3 items make 2 + 1 + 3 = 6.
 */
function joinGroups(...groups: MenuItem[][]): MenuItem[] {
  return groups.filter((group) => group.length).flatMap((group, index) => (index ? [{ type: 'separator' }, ...group] : group));
}
