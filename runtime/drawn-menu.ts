/** A menu as the window's own page draws it: numbers in place of actions, texts and keys filled in from roles. */
import { readAccelerator, showAccelerator } from './accelerators.ts';
import type { MenuItem } from './dialog-options.ts';
import { roleOf } from './menu-roles.ts';

export interface DrawnItem {
  readonly kind: 'item' | 'separator' | 'checkbox' | 'radio' | 'submenu';
  /** Comes back when it is chosen. */
  readonly number: number;
  readonly label: string;
  readonly keys?: string;
  readonly toolTip?: string;
  readonly isEnabled: boolean;
  readonly isChecked: boolean;
  readonly items?: readonly DrawnItem[];
}
export interface DrawnMenu {
  readonly items: readonly DrawnItem[];
  /** By number. */
  readonly actions: readonly MenuItem[];
  /** Numbers of enabled items by their keys, as `readAccelerator` writes them; the first item with the same keys wins. */
  readonly keys: Readonly<Record<string, number>>;
}

export function drawMenu(menu: readonly MenuItem[]): DrawnMenu {
  const actions: MenuItem[] = [];
  const keys: Record<string, number> = {};
  const draw = (item: MenuItem, isReachable: boolean): DrawnItem[] => {
    const role = roleOf(item);
    const number = actions.push(item) - 1;
    const isEnabled = item.enabled !== false;
    const isVisible = item.visible !== false;
    const accelerator = item.accelerator ?? role?.accelerator;
    const read = accelerator && readAccelerator(accelerator);
    const works = isReachable && isEnabled && item.registerAccelerator !== false;
    // editing keys reach the page by themselves, and first
    const isNative = !!role?.editCommand && !item.click;
    if (read && works && !isNative && (isVisible || item.acceleratorWorksWhenHidden !== false)) keys[read] ??= number;
    const items = item.submenu?.flatMap((inner) => draw(inner, isReachable && isEnabled));
    if (!isVisible) return [];
    const kind = items ? 'submenu' : item.type === 'normal' || item.type === 'submenu' ? 'item' : (item.type ?? 'item');
    return [
      {
        kind,
        number,
        label: (item.label ?? role?.label ?? '').replaceAll('&&', '&'), // a single one marks a letter on some systems
        ...(read && !items && { keys: showAccelerator(read) }),
        ...(item.toolTip && { toolTip: item.toolTip }),
        isEnabled,
        isChecked: !!item.checked,
        ...(items && { items: tidy(items) }),
      },
    ];
  };
  return { items: tidy(menu.flatMap((item) => draw(item, true))), actions, keys };
}

/** No separator at an end or beside another; hidden items may leave some behind. */
function tidy(items: readonly DrawnItem[]): DrawnItem[] {
  return items.filter(
    (item, i) =>
      item.kind !== 'separator' || (i > 0 && items[i - 1]!.kind !== 'separator' && items.slice(i).some(({ kind }) => kind !== 'separator')),
  );
}
