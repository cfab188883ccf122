/** The window's application menu: sends it to the shell and runs the items that the shell reports as clicked. */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import Service, { service } from '@ember/service';
import { AppMenuTemplate } from '../common/menus/app-menu-template.ts';
import { MENU_CHOICE, type MenuItem } from '../common/menus/menu-item.ts';
import { addBreadcrumb, captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type MetricsService from './metrics.ts';

export default class AppMenuService extends Service {
  @service declare private readonly metrics: MetricsService;

  menus: { readonly appMenu: AppMenuTemplate; readonly overrides: AppMenuTemplate } | null = null;
  private isSending = false;
  private sent = '';

  constructor(owner?: Owner) {
    super(owner);
    registerDestructor(
      this,
      shellBridge.addIpcEventListener('app-menu:click', (id) => dispatchEvent(new CustomEvent(MENU_CHOICE, { detail: id }))),
    );
    const onChoice = (event: Event) => this.click((event as CustomEvent<string>).detail);
    addEventListener(MENU_CHOICE, onChoice);
    registerDestructor(this, () => removeEventListener(MENU_CHOICE, onChoice));
  }

  /** Overrides replace items of the same id or role anywhere, the shell's own included. Several calls in one turn send once. */
  setAppMenu(items: readonly MenuItem[], overrides: readonly MenuItem[] = []): void {
    this.menus = { appMenu: new AppMenuTemplate(items), overrides: new AppMenuTemplate(overrides) };
    if (this.isSending) return;
    this.isSending = true;
    setTimeout(() => {
      this.isSending = false;
      if (!this.isDestroying) this.send();
    });
  }

  private send(): void {
    if (!this.menus) return captureException('App menu/overrides not set');
    const menus = [this.menus.appMenu.toTemplate(), this.menus.overrides.toTemplate()] as const;
    const text = JSON.stringify(menus);
    if (text === this.sent) return; // it is built again at each key that is typed
    this.sent = text;
    shellBridge.sendIpcEvent('set-app-menu', ...menus);
  }

  private click(id: string): void {
    if (!this.menus) return captureException('Got click event with no menus');
    const item = this.menus.appMenu.getItem(id) ?? this.menus.overrides.getItem(id);
    if (!item) return captureException('Cannot find app menu item', { id });
    if (!item.click) return captureException('App menu item does not have click handler', { id });
    addBreadcrumb({ category: 'ui.appMenu', message: item.label ?? '' });
    this.metrics.trackEvent({ event: 'v2.appMenuItemClicked', menuItemLabel: item.label });
    item.click();
  }
}
