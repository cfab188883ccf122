/** Which dialog of a screen is open, for templates that place their dialogs themselves. At most one is. */
import { tracked } from '@glimmer/tracking';

export class Modals<Contexts extends object = Record<string, unknown>> {
  @tracked private opened: { name: keyof Contexts; context: unknown } | undefined;

  get name(): keyof Contexts | undefined {
    return this.opened?.name;
  }

  get context(): any {
    return this.opened?.context;
  }

  /** Takes the place of the dialog that is open. */
  open = <Name extends keyof Contexts>(name: Name, context?: Contexts[Name]): void => {
    this.opened = { name, context };
  };

  /** `then` runs afterwards. */
  close = (then?: unknown): void => {
    this.opened = undefined;
    if (typeof then === 'function') then();
  };
}
