/** Actions that open a dialog of their screen by its name. */
import { Action, type ActionClass, type ActionInit } from '../../../tolvenic/action.ts';

export interface ModalHost {
  readonly openModal: (name: string, context?: unknown) => void;
}

export abstract class BaseModalAction extends Action {
  protected readonly openModal: ModalHost['openModal'];

  constructor(init: ActionInit & ModalHost) {
    super(init);
    this.openModal = init.openModal;
  }
}

export abstract class ModalAction extends BaseModalAction {
  abstract readonly modalName: string;

  exec(): void {
    this.openModal(this.modalName);
  }
}

/** For a dialog that needs no more than its name. */
export const modalAction = (modalName: string, actionId = modalName): ActionClass<ModalHost> =>
  class extends ModalAction {
    static readonly actionId = actionId;
    readonly modalName = modalName;
  };
