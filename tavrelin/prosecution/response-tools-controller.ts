/** What the pages of the tools window of a response work on, and the way from page to page. US and EP extend it. */
import Controller from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { SettingsPage } from '../drafting/tools/settings/settings-frame.gts';
import type { ToolsPage } from '../drafting/tools/tools-frame.gts';
import type { ProsecutionController } from './prosecution-controller.ts';

export abstract class ResponseToolsController extends Controller {
  @service declare readonly router: RouterService;
  protected abstract readonly window: ProsecutionController;
  /** Leads to the tools window. */
  protected abstract readonly route: string;
  abstract readonly pages: readonly ToolsPage[];
  abstract readonly settings: Readonly<Record<'ofDocument' | 'ofUser', readonly SettingsPage[]>>;

  get services() {
    return this.window.services;
  }
  private childOf(parent: string): string {
    const { currentRouteName } = this.router;
    return currentRouteName?.startsWith(parent) ? currentRouteName.slice(parent.length + 1).split('.')[0]! : '';
  }
  get shownPage(): string {
    return this.childOf(this.route);
  }
  get shownSettings(): string {
    return this.childOf(`${this.route}.settings`);
  }
  showPage = (id: string): void => void this.router.transitionTo(`${this.route}.${id}`);
  showSettings = (id: string): void => void this.router.transitionTo(`${this.route}.settings.${id}`);
}
