/** What all actions over the selected claims have in common. */
import { renderSettled } from '@ember/renderer';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import { bringCaret } from '../../common/page/caret-on-its-way.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { isPlaceholderField, type ClaimEntry } from '../../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { undoAdding } from '../undo-adding.ts';

export interface ClaimActionHost {
  readonly services: Pick<ServicesManager, 'claims' | 'spec' | 'drawings'>;
  readonly getSelectedClaimFields: () => readonly ClaimEntry[];
  /** Makes it the only selected one. */
  readonly selectClaim: (claim: Claim) => unknown;
  readonly editorService: EditorService;
  readonly messageService: Pick<SystemMessages, 'success' | 'error'>;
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

  /** Nobody sees there which claims are selected. */
  protected override get worksBehindDialog(): boolean {
    return false;
  }

  /** Behind the claim and all that depends on it. Claims that were filed keep their numbers: a new one comes after all of them. */
  protected addClaim(html: string, near?: Claim): Promise<void> {
    const { claims } = this.host.services;
    const last = near?.descendants.at(-1) ?? near;
    const index = !last || near!.amendingState.isFrozen ? claims.claims.length : last.number;
    const isAmending = (near ?? claims.claims[0])?.isAmending; // all claims answer an office action, or none
    const options = { html, index, previousStatus: isAmending ? 'new' : null } as const;
    return bringCaret(async () => this.showAdded([await claims.addClaim(options)], near));
  }

  /** `source` is the claim from which they were made. */
  protected async showAdded(added: readonly Claim[], source: Claim | undefined): Promise<void> {
    const [first] = added;
    if (!first) return;
    await this.show(first);
    undoAdding(this.host.services.claims, added, source);
  }

  /** With the caret at its end. */
  protected show(claim: Claim): Promise<void> {
    return bringCaret(async () => {
      this.host.selectClaim(claim);
      await claim.body.wake();
      await renderSettled(); // only now its editor is on the page
      this.host.editorService.focusEditor(claim.locator, {
        selection: 'end',
        scrollIntoView: true,
        scrollIntoViewOptions: { block: 'nearest' },
      });
    });
  }
}
