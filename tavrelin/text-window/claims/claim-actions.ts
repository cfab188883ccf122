/** What can be done with the selected claims, in every window that has claims. */
import type { ActionClass } from '../../../tolvenic/action.ts';
import { formatList } from '../../claim-language/format-list.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { ClaimsService } from '../../document-services/claims/claims-service.ts';
import { deleteRevocably } from '../../document-services/claims/deleted-claims.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { ClaimAction, type ClaimActionHost } from './claim-action.ts';
import { FlowchartFromClaim } from './claim-flowchart-action.ts';
import { openChildClaim, openLike } from './claim-opening.ts';
import { SummaryFromClaims } from './claim-summary-action.ts';
import { deleteWithUndo, type Deletion } from '../delete-with-undo.ts';
import { hasText } from '../shown-document.ts';
import { elaborate, readPhrase } from './elaborated-phrase.ts';

export type { ClaimActionHost } from './claim-action.ts';

type MakeClaims = (service: ClaimsService, claims: readonly Claim[]) => Promise<readonly Claim[] | null>;

/** The new claims come behind all others, so the first of them is shown. */
const makeClaims = (actionId: string, make: MakeClaims, canUse: (claim: Claim) => boolean = () => true): ActionClass<ClaimActionHost> =>
  class extends ClaimAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      return super.isEnabled && this.selectedClaims.every(canUse);
    }
    async exec(): Promise<void> {
      const { selectedClaims } = this;
      await this.showAdded((await make(this.host.services.claims, selectedClaims)) ?? [], selectedClaims.at(-1));
    }
  };

const fromMethods = (actionId: string, make: MakeClaims) => makeClaims(actionId, make, ({ type }) => type === 'method');

/** One after another, so that the new claims keep the order of their sources. */
const transformEach =
  (kind: 'crm-short' | 'apparatus-short'): MakeClaims =>
  async (service, claims) => {
    const made: (Claim | null)[] = [];
    for (const claim of claims) made.push(await service.transformToDependentClaim(claim, kind));
    return made.filter((claim) => claim !== null);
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
  fromMethods('crmClaims', (service, claims) => service.transformClaimFamily(claims, 'family-crm')),
  fromMethods('apparatusClaims', (service, claims) => service.transformClaimFamily(claims, 'family-apparatus')),
  fromMethods('dependentCrmClaims', transformEach('crm-short')),
  fromMethods('dependentApparatusClaims', transformEach('apparatus-short')),
  FlowchartFromClaim,
  SummaryFromClaims,
];

const isFiled = ({ amendingState }: Claim): boolean => amendingState.isFrozen;

function tell(claims: readonly Claim[], deed: string): string {
  const numbers = claims.map(({ number }) => number);
  if (!numbers.length) return '';
  return numbers.length === 1 ? `Claim ${numbers[0]} has been ${deed}.` : `Claims ${formatList(numbers)} have been ${deed}.`;
}

/** Those that were filed are canceled: all claims keep the numbers by which the office knows them. */
export function deleteClaims(service: ClaimsService, claims: readonly Claim[], messages: Pick<SystemMessages, 'success'>): Deletion {
  const ids = new Set(claims.map(({ id }) => id)); // those that come back are other objects
  const others = claims.filter((claim) => !isFiled(claim));
  const body = `${tell(claims.filter(isFiled), 'canceled')} ${tell(others, 'deleted')}`.trim();
  return deleteWithUndo(messages, body, () => {
    const found = service.claims.filter(({ id }) => ids.has(id));
    const states = found.map(({ amendingState }) => amendingState).filter(({ canCancel }) => canCancel);
    const before = states.map(({ statusAction }) => statusAction);
    for (const state of states) state.cancel();
    const restore = deleteRevocably(
      service,
      found.filter((claim) => !isFiled(claim)),
    );
    return () => {
      for (const [index, state] of states.entries()) state.statusAction = before[index]!;
      return restore();
    };
  });
}

export class DeleteClaims extends ClaimAction {
  static readonly actionId: string = 'deleteClaims';

  /** The caret goes on in the claim before, so that the keyboard does not fall silent. */
  async exec(): Promise<void> {
    const { claims: service } = this.host.services;
    const index = service.claims.indexOf(this.selectedClaims[0]!);
    const deletion = deleteClaims(service, this.selectedClaims, this.host.messageService);
    const neighbour = service.claims.slice(0, index).findLast(hasText) ?? service.claims.slice(index).find(hasText);
    if (!neighbour) return;
    await this.show(neighbour);
    deletion.undoIn(neighbour.body.editor!);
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

class AutoIndentClaims extends ClaimAction {
  static readonly actionId = 'autoIndentClaims';

  exec(): void {
    for (const { domContainer } of this.selectedClaims) domContainer.execute('autoIndentClaim', domContainer.modelRoot);
  }
}

export const claimActions: readonly ActionClass<ClaimActionHost>[] = [
  NewIndependentClaim,
  NewSiblingClaim,
  NewChildClaim,
  ElaborateAction,
  DefineClaimTemplate,
  DeleteClaims,
  makeClaims('duplicateClaims', (service, claims) => service.duplicateClaims(claims)),
  AutoIndentClaims,
];
