/**
 * Pages say where their items belong in a menu that the shell fills too. A group is what stands between two separators.
 * An item moves beside the named one, a group before or after the group that holds the named one; unknown ids change nothing.
 */
import type { MenuItem } from '../runtime/dialog-options.ts';

/** Lists of ids; the first that the menu knows counts. */
export interface PlacedMenuItem extends MenuItem {
  readonly before?: readonly string[];
  readonly after?: readonly string[];
  readonly beforeGroupContaining?: readonly string[];
  readonly afterGroupContaining?: readonly string[];
  readonly submenu?: readonly PlacedMenuItem[];
}
type Group = PlacedMenuItem[];

export function placeMenuItems(items: readonly PlacedMenuItem[]): PlacedMenuItem[] {
  const groups: Group[] = [[]];
  for (const item of items) {
    if (item.type === 'separator') groups.push([]);
    else groups.at(-1)!.push(item.submenu ? { ...item, submenu: placeMenuItems(item.submenu) } : item);
  }
  for (const item of groups.flat()) {
    if (item.before) moveItem(groups, item, item.before, 0);
    if (item.after) moveItem(groups, item, item.after, 1);
  }
  // several groups that want the same place keep their order
  for (const group of groups.filter((own) => own.some((item) => item.beforeGroupContaining)))
    moveGroup(groups, group, 'beforeGroupContaining');
  for (const group of groups.filter((own) => own.some((item) => item.afterGroupContaining)).reverse())
    moveGroup(groups, group, 'afterGroupContaining');
  return groups.filter((group) => group.length).flatMap((group, index) => (index ? [{ type: 'separator' }, ...group] : group));
}

function moveItem(groups: Group[], item: PlacedMenuItem, ids: readonly string[], offset: 0 | 1): void {
  const target = find(groups, ids);
  if (!target || target.item === item) return;
  const home = groups.find((group) => group.includes(item))!;
  home.splice(home.indexOf(item), 1);
  target.group.splice(target.group.indexOf(target.item) + offset, 0, item);
}

function moveGroup(groups: Group[], group: Group, hint: 'beforeGroupContaining' | 'afterGroupContaining'): void {
  const target = find(
    groups,
    group.flatMap((item) => item[hint] ?? []),
  )?.group;
  if (!target || target === group) return;
  groups.splice(groups.indexOf(group), 1);
  groups.splice(groups.indexOf(target) + (hint === 'afterGroupContaining' ? 1 : 0), 0, group);
}

function find(groups: Group[], ids: readonly string[]): { group: Group; item: PlacedMenuItem } | undefined {
  for (const id of ids)
    for (const group of groups) {
      const item = group.find((candidate) => candidate.id === id);
      if (item) return { group, item };
    }
  return undefined;
}
