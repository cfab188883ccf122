/**
 * Holds the function that builds a window's menu. The window gives the wrapper, which adds its own menus; each screen installs its factory
 * with `{{(this.appMenuBuilder.setFactoryHelper this.menuFactory)}}`, and the window's template sends the result with
 * `{{(this.appMenuBuilder.setAppMenuResource)}}`, again whenever something it read changes.
 */
import Helper from '@ember/component/helper';
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import type { AppMenu, AppMenuFactory, AppMenuWrapper, MenuItem } from './menu-item.ts';

interface AppMenuSender {
  setAppMenu(items: readonly MenuItem[], overrides?: readonly MenuItem[]): void;
}

export class AppMenuFactoryResource {
  readonly wrapper: AppMenuWrapper;
  /** The handle only tells installations apart. */
  @tracked factoryState: { readonly factory: AppMenuFactory; readonly handle: object } | undefined;
  private readonly owner: Owner;

  constructor(owner: Owner, wrapper: AppMenuWrapper) {
    this.owner = owner;
    this.wrapper = wrapper;
  }

  setFactory(factory: AppMenuFactory): object {
    const handle = {};
    this.factoryState = { factory, handle };
    return handle;
  }

  /** Does nothing when another factory has taken the place. */
  clearFactory(handle: object): void {
    if (this.factoryState?.handle === handle) this.factoryState = undefined;
  }

  get appMenu(): AppMenu {
    return this.wrapper(this.factoryState?.factory());
  }

  readonly setAppMenuResource = (): void => {
    const { appMenu = [], overrides } = this.appMenu ?? {};
    (this.owner.lookup('service:app-menu') as unknown as AppMenuSender).setAppMenu(appMenu, overrides);
  };

  readonly setFactoryHelper = factoryHelper(this);
}

function factoryHelper(resource: AppMenuFactoryResource) {
  return class SetFactory extends Helper<{ Args: { Positional: [factory: AppMenuFactory] }; Return: void }> {
    private handle: object | undefined;

    override compute([factory]: [AppMenuFactory]): void {
      // tracked state must not change while the page renders
      queueMicrotask(() => {
        if (!this.isDestroying) this.handle = resource.setFactory(factory);
      });
    }

    override willDestroy(): void {
      super.willDestroy();
      if (this.handle) resource.clearFactory(this.handle);
    }
  };
}
