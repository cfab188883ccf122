/** Actions that are no more than a function over what their screen lends: `hostAction('newSheet', ({ drawings }) => drawings.addSheet())`. */
import { Action, type ActionClass, type ActionInit } from './action.ts';
import type { Vorlane, VorlaneComponent } from './page-services.ts';

export const hostAction = <Host extends object>(
  actionId: string,
  exec: (host: Host) => unknown,
  isEnabled: (host: Host) => boolean = () => true,
): ActionClass<Host> =>
  class extends Action {
    static readonly actionId = actionId;
    private readonly host: Host;

    constructor(init: Host & ActionInit) {
      super(init);
      this.host = init;
    }
    override get isEnabled(): boolean {
      return isEnabled(this.host);
    }
    exec(): unknown {
      return exec(this.host);
    }
  };

/** Shows a dialog about the document. */
export const dialogAction = <Services extends object>(actionId: string, Dialog: VorlaneComponent<{ readonly services: Services }>) =>
  hostAction(actionId, ({ vorlane, services }: { readonly vorlane: Vorlane; readonly services: Services }) =>
    vorlane.render(Dialog, { services }),
  );
