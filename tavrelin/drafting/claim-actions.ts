/** What can be done with the selected claims, in every window that has claims. */
import type { OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import { Action, type ActionClass, type ActionInit } from '../../tolvenic/action.ts';
import { formatList } from '../claim-language/format-list.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { isPlaceholderField, type ClaimEntry } from '../document-services/prosecution/claim-groups.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ClaimsService } from '../document-services/claims/claims-service.ts';
import { deleteRevocably } from '../document-services/claims/deleted-claims.ts';
import type { EditorService } from '../editor/editor-service.ts';
import { getRangeText } from '../editor/fields/model-text.ts';
import { openChildClaim, openLike } from './claim-opening.ts';
import { elaborate, readPhrase } from './elaborated-phrase.ts';

export interface ClaimActionHost {
  readonly services: { readonly claims: ClaimsService };
  readonly getSelectedClaimFields: () => readonly ClaimEntry[];
  /** Makes it the only selected one. */
  readonly selectClaim: (claim: Claim) => unknown;
  readonly editorService: EditorService;
  readonly messageService: Pick<SystemMessages, 'success'>;
  readonly openWindow: (options: OpenWindowOptions) => unknown;
  /** Address of the page where the wordings of new claims are set. */
  readonly getTemplatesPath: () => string;
}

export abstract class ClaimAction extends Action {
  protected readonly host: ClaimActionHost;

  constructor(init: ActionInit & ClaimActionHost) {
    super(init);
    this.host = init;
  }

  /** Without imported claims that the document no longer has. */
  protected get selectedClaims(): readonly Claim[] {
    return this.host.getSelectedClaimFields().flatMap((entry) => (isPlaceholderField(entry) ? [] : [entry.claim]));
  }

  override get isEnabled(): boolean {
    return this.selectedClaims.length > 0;
  }

  /** Behind the claim and all that depends on it. Claims that were filed keep their numbers: a new one comes after all of them. */
  protected async addClaim(html: string, near?: Claim): Promise<void> {
    const { claims } = this.host.services;
    const last = near?.descendants.at(-1) ?? near;
    const index = !last || near!.amendingState.isFrozen ? claims.claims.length : last.number;
    const claim = await claims.addClaim({ html, index, previousStatus: near?.isAmending ? 'new' : null });
    this.host.selectClaim(claim);
    await claim.body.wake();
    this.host.editorService.focusEditor(claim.locator, {
      selection: 'end',
      scrollIntoView: true,
      scrollIntoViewOptions: { block: 'nearest' },
    });
  }
}

const onSelected = (actionId: string, run: (service: ClaimsService, claims: readonly Claim[]) => unknown): ActionClass<ClaimActionHost> =>
  class extends ClaimAction {
    static readonly actionId = actionId;

    exec(): unknown {
      return run(this.host.services.claims, this.selectedClaims);
    }
  };

/** One after another, so that the new claims keep the order of their sources. */
const transformEach = (kind: 'crm-short' | 'apparatus-short') => async (service: ClaimsService, claims: readonly Claim[]) => {
  for (const claim of claims) await service.transformToDependentClaim(claim, kind);
};

class DefineClaimTemplate extends ClaimAction {
  static readonly actionId = 'defineClaimTemplate';

  override get isEnabled(): boolean {
    return true;
  }
  exec(): unknown {
    return this.host.openWindow({ type: 'tools', urlPath: this.host.getTemplatesPath() });
  }
}

export const generateClaimActions: readonly ActionClass<ClaimActionHost>[] = [
  onSelected('crmClaims', (service, claims) => service.transformClaimFamily(claims, 'family-crm')),
  onSelected('apparatusClaims', (service, claims) => service.transformClaimFamily(claims, 'family-apparatus')),
  onSelected('dependentCrmClaims', transformEach('crm-short')),
  onSelected('dependentApparatusClaims', transformEach('apparatus-short')),
];

/** One click takes away the work of a day, so the message brings it back. */
class DeleteClaims extends ClaimAction {
  static readonly actionId = 'deleteClaims';

  exec(): void {
    const { selectedClaims, host } = this;
    const numbers = selectedClaims.map(({ number }) => number);
    const undo = deleteRevocably(host.services.claims, selectedClaims);
    const body = numbers.length === 1 ? `Claim ${numbers[0]} has been deleted.` : `Claims ${formatList(numbers)} have been deleted.`;
    host.messageService.success({ body, action: { text: 'Undo', fn: () => void undo().catch(captureException) } });
  }
}

class NewIndependentClaim extends ClaimAction {
  static readonly actionId = 'newIndependentClaim';

  override get isEnabled(): boolean {
    return true;
  }
  exec(): unknown {
    const claim = this.selectedClaims.at(-1);
    return this.addClaim('<p></p>', claim?.independentAncestor ?? claim);
  }
}

/** Depends on what the selected claim depends on. */
class NewSiblingClaim extends ClaimAction {
  static readonly actionId = 'newSiblingClaim';

  exec(): unknown {
    const claim = this.selectedClaims.at(-1)!;
    return this.addClaim(`<p>${withComma(openLike(claim))}</p>`, claim);
  }
}

class NewChildClaim extends ClaimAction {
  static readonly actionId = 'newChildClaim';

  exec(): unknown {
    const claim = this.selectedClaims.at(-1)!;
    return this.addClaim(`<p>${withComma(openChildClaim(claim))}</p>`, claim);
  }
}

const withComma = (opening: HTMLElement | undefined): string => (opening ? `${opening.innerHTML},&nbsp;` : '');

/** "the widget" in claim 1 gives "The system of claim 1, wherein the widget comprises ". */
class ElaborateAction extends ClaimAction {
  static readonly actionId = 'elaborate';

  /** Nothing without a selection. */
  get selectedText(): string | undefined {
    const { focusedEditor, selectionRange } = this.host.editorService;
    return focusedEditor && selectionRange ? getRangeText(focusedEditor.editor.model, selectionRange) : undefined;
  }
  override get isEnabled(): boolean {
    return this.selectedClaims.length === 1 && !!this.selectedText;
  }
  exec(): unknown {
    const [parent] = this.selectedClaims as [Claim];
    const { focusedEditor, selectionRange } = this.host.editorService;
    const phrase = readPhrase(focusedEditor!.editor, selectionRange!);
    if (!phrase.text) return this.addClaim('<p></p>', parent);
    const opening = openChildClaim(parent);
    opening.append(elaborate(phrase, parent));
    return this.addClaim(opening.outerHTML, parent);
  }
}

export const claimActions: readonly ActionClass<ClaimActionHost>[] = [
  NewIndependentClaim,
  NewSiblingClaim,
  NewChildClaim,
  ElaborateAction,
  DefineClaimTemplate,
  DeleteClaims,
  onSelected('duplicateClaims', (service, claims) => service.duplicateClaims(claims)),
  onSelected('autoIndentClaims', (_service, claims) => {
    for (const { domContainer } of claims) domContainer.execute('autoIndentClaim', domContainer.modelRoot);
  }),
];
