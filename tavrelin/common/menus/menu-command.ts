/** Commands as menu items. They report their own failures. */
import type { MenuItem } from './menu-item.ts';
import { captureException } from '../report.ts';

export const command = (label: string, run: () => unknown, extra: Omit<MenuItem, 'label' | 'click'> = {}): MenuItem => ({
  label,
  ...extra,
  click: () => {
    new Promise((done) => done(run())).catch(captureException);
  },
});

/** No line stands first, last or beside another. */
export const withoutIdleSeparators = (items: readonly MenuItem[]): readonly MenuItem[] =>
  items.filter((item, index) => {
    if (item.type !== 'separator') return true;
    const before = items.slice(0, index).findLast(({ visible }) => visible !== false);
    return before && before.type !== 'separator' && items.slice(index).some(({ type }) => type !== 'separator');
  });
