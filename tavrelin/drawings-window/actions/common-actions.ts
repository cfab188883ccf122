/** Commands of the drawings window that need no sheet. A command whose page can't run it is not there, and no menu shows it. */
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { Action, ActionManager, type ActionClass, type ActionInit } from '../../../tolvenic/action.ts';

/** Other ways to new figures. Each opens its dialog, which ends on the first one, or its window. */
export interface DrawingImports {
  /** From diagram text. */
  readonly addMarkdownDrawing?: (() => unknown) | undefined;
  /** PDF or Visio. */
  readonly importFiguresFromFile?: (() => unknown) | undefined;
  readonly importFiguresFromPatent?: (() => unknown) | undefined;
  readonly openDraftingLibrarySheets?: (() => unknown) | undefined;
}

export interface CommonActionHost extends DrawingImports {
  readonly services: ServicesManager;
  readonly addSheet: () => unknown;
}

/** Runs a function of the host record. */
const lentAction = <Host extends object>(actionId: string, name: keyof Host): ActionClass<Host> =>
  class extends Action {
    static readonly actionId = actionId;
    private readonly run: () => unknown;

    constructor(init: Host & ActionInit) {
      super(init);
      this.run = init[name] as () => unknown;
    }
    exec(): unknown {
      return this.run();
    }
  };

/** Only those that the host has. An action with another name than its function is given as a pair. */
export const lentActions = <Host extends object>(
  host: Host,
  entries: readonly ((keyof Host & string) | readonly [actionId: string, name: keyof Host])[],
): readonly ActionClass<Host>[] =>
  entries
    .map((entry) => (typeof entry === 'string' ? ([entry, entry] as const) : entry))
    .filter(([, name]) => host[name])
    .map(([actionId, name]) => lentAction(actionId, name));

export const commonActions = (host: CommonActionHost): readonly ActionClass<CommonActionHost>[] =>
  lentActions(host, ['addSheet', 'openDraftingLibrarySheets', 'addMarkdownDrawing', 'importFiguresFromFile', 'importFiguresFromPatent']);

export abstract class CommonActionManager<Host extends CommonActionHost = CommonActionHost> extends ActionManager<Host> {}

/** For the page that is shown while the document has no sheet. */
export class NoSheetsActionManager extends CommonActionManager {
  readonly actions = this.createActions(commonActions(this.host));
}
