/** Puts each context menu together from "Cut", "Copy", "Paste" and what the screens add; the shell shows it. */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import Service from '@ember/service';
import type { ContextMenuRequest } from '../../shell/ipc/menu-template.ts';
import { AppMenuTemplate } from '../common/menus/app-menu-template.ts';
import { EventEmitter } from '../common/event-emitter.ts';
import { defaultContextMenuIds, type ContextMenu, type ContextMenuEvents, type MenuItem } from '../common/menus/menu-item.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';

export default class ContextMenuService extends Service implements ContextMenu {
  /** The page's last event that no menu has used yet. */
  event: MouseEvent | undefined;
  /** Shown last. */
  menu: AppMenuTemplate | undefined;
  enableDebug = false;

  private readonly events = new EventEmitter<ContextMenuEvents>();
  readonly on: EventEmitter<ContextMenuEvents>['on'] = (name, handler) => this.events.on(name, handler);
  readonly off: EventEmitter<ContextMenuEvents>['off'] = (name, handler) => this.events.off(name, handler);

  constructor(owner?: Owner) {
    super(owner);
    const remember = (event: MouseEvent) => void (this.event = event);
    document.addEventListener('contextmenu', remember);
    registerDestructor(this, () => document.removeEventListener('contextmenu', remember));
    registerDestructor(
      this,
      shellBridge.addIpcEventListener('context-menu:open', (request) => this.open(request)),
    );
    registerDestructor(
      this,
      shellBridge.addIpcEventListener('context-menu:click', (id) => this.click(id)),
    );
    shellBridge.invokeIpcCommand('getConfig', 'enableDebug').then(
      (isEnabled) => (this.enableDebug = Boolean(isEnabled)),
      () => {},
    );
  }

  getDefaultMenuItems({ x, y, editFlags }: ContextMenuRequest): MenuItem[] {
    const { cut, copy, paste, inspect } = defaultContextMenuIds;
    return [
      ...(editFlags.canCut ? [{ label: 'Cut', id: cut, role: 'cut' } as const] : []),
      ...(editFlags.canCopy ? [{ label: 'Copy', id: copy, role: 'copy' } as const] : []),
      ...(editFlags.canPaste ? [{ label: 'Paste', id: paste, role: 'paste' } as const] : []),
      ...(this.enableDebug
        ? [
            { type: 'separator' } as const,
            { label: 'Inspect', id: inspect, click: () => shellBridge.sendIpcEvent('inspect-element', x, y) },
          ]
        : []),
    ];
  }

  private open(request: ContextMenuRequest): void {
    const { event } = this;
    this.event = undefined;
    const items = this.getDefaultMenuItems(request).map((item) => ({ item, priority: 0 }));
    if (event)
      this.events.fire('open', {
        event,
        params: request,
        addItems: (added, priority = 0) => void items.push(...added.map((item) => ({ item, priority }))),
      });
    items.sort((a, b) => b.priority - a.priority);
    this.menu = new AppMenuTemplate(items.map(({ item }) => item));
    shellBridge.sendIpcEvent('open-context-menu', this.menu.toTemplate(), request);
  }

  private click(id: string): void {
    if (!this.menu) return captureException('Got context menu click event with no menu', { id });
    const item = this.menu.getItem(id);
    if (!item) return captureException('Cannot find context menu item', { id });
    if (!item.click) return captureException('Context menu item does not have click handler', { id });
    item.click();
  }
}
