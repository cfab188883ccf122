/** One menu as it is sent to the shell: clickable items get ids, by which their clicks come back. */
import type { MenuItemTemplate } from '../../../shell/ipc/menu-template.ts';
import type { MenuItem } from './menu-item.ts';

/** What the shell understands; anything else stays in the page. */
const FIELDS = [
  'role',
  'type',
  'label',
  'sublabel',
  'toolTip',
  'accelerator',
  'icon',
  'enabled',
  'acceleratorWorksWhenHidden',
  'visible',
  'checked',
  'registerAccelerator',
  'sharingItem',
  'id',
  'before',
  'after',
  'beforeGroupContaining',
  'afterGroupContaining',
] as const satisfies readonly (keyof MenuItemTemplate)[];

export class AppMenuTemplate {
  readonly items: readonly MenuItem[];

  constructor(items: readonly MenuItem[]) {
    this.items = withIds(items, '');
  }

  /** An item comes before those of its submenu. */
  getItem(id: string): MenuItem | undefined {
    return findItem(this.items, id);
  }

  toTemplate(): MenuItemTemplate[] {
    return this.items.map(templateOf);
  }
}

/** The same menu, built again, has the same ids. */
function withIds(items: readonly MenuItem[], menu: string): MenuItem[] {
  return items.map((item, index) => {
    const place = `${menu}/${index} ${item.label}`;
    return {
      ...item,
      ...(item.click && !item.id && { id: place }),
      ...(item.submenu && { submenu: withIds(item.submenu, place) }),
    };
  });
}

function findItem(items: readonly MenuItem[], id: string): MenuItem | undefined {
  for (const item of items) {
    const found = item.id === id ? item : findItem(item.submenu ?? [], id);
    if (found) return found;
  }
  return undefined;
}

function templateOf(item: MenuItem): MenuItemTemplate {
  const fields = FIELDS.filter((field) => item[field] !== undefined).map((field) => [field, item[field]]);
  return {
    ...Object.fromEntries(fields),
    click: Boolean(item.click),
    ...(item.submenu && { submenu: item.submenu.map(templateOf) }),
  };
}
