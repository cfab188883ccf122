/** A claim's status while the document answers an office action. Without a previous status the claim is not amending. */
import { tracked } from '@glimmer/tracking';
import type { Editor } from 'ckeditor5';
import {
  statusPredicates,
  statusTextFromKey,
  type ClaimStatus,
  type ClaimStatusKey,
  type ClaimStatusPredicates,
} from '../../claim-language/claims/claim-status.ts';
import { captureException } from '../../common/report.ts';
import { markerGroup, markerGroups } from '../../editor/marker-names.ts';
import type { Claim } from './claim.ts';

export type ClaimStatusAction = 'cancel' | 'withdraw' | 'rejoin';

/** How status texts are written; one setting for all claims of a document. */
export type StatusCapitalization = 'title' | 'capital' | 'lower' | 'sentence';

const capitalize: Record<StatusCapitalization, (text: string) => string> = {
  title: (text) => text.replace(/\w+/g, (word) => word[0]!.toUpperCase() + word.slice(1)),
  capital: (text) => text.toUpperCase(),
  lower: (text) => text,
  sentence: (text) => text.charAt(0).toUpperCase() + text.slice(1),
};

type AmendedClaim = Pick<Claim, 'body'> & {
  readonly service: Pick<Claim['service'], 'setDirty' | 'setTaggablesDirty' | keyof StatusStyle>;
};

interface StatusStyle {
  readonly statusCapitalization: StatusCapitalization;
  readonly statusIsBold: boolean;
  readonly statusIsItalic: boolean;
}

/** Follows typing: tracked changes in the claim make it currently amended. */
export class AmendingState implements Omit<ClaimStatusPredicates, 'isUnfiled'> {
  private readonly claim: AmendedClaim;
  @tracked private storedPreviousStatus: ClaimStatus | null;
  @tracked private storedAction: ClaimStatusAction | null;
  /** Changed only when it is another, so that what follows from it is not worked out anew with every key. */
  @tracked private hasTrackedChanges = false;

  constructor(claim: AmendedClaim, previousStatus: ClaimStatus | null = null, statusAction: ClaimStatusAction | null = null) {
    this.claim = claim;
    this.storedPreviousStatus = previousStatus || null;
    this.storedAction = statusAction;
    this.lookForChanges();
    claim.body.on('change', () => this.lookForChanges() && claim.service.setTaggablesDirty()); // texts may tell which claims are amended
    claim.body.on('awake', (editor) => this.trackChanges(editor));
    this.trackChanges();
  }

  destroy(): void {
    setTracking(this.claim.body.editor, false);
  }

  get previousStatus(): ClaimStatus | null {
    return this.storedPreviousStatus;
  }
  get statusAction(): ClaimStatusAction | null {
    return this.storedAction;
  }
  set statusAction(action: ClaimStatusAction | null) {
    this.storedAction = action;
    this.claim.service.setDirty();
    this.claim.service.setTaggablesDirty(); // no claim may refer to a canceled one
  }
  get isAmending(): boolean {
    return this.previousStatus !== null;
  }

  /** Null when not amending. */
  get status(): ClaimStatus | null {
    const { previousStatus } = this;
    if (!previousStatus || previousStatus === 'not_entered') return previousStatus;
    const { statusAction, hasSuggestions } = this;
    const wasWithdrawn = statusPredicates.isWithdrawn(previousStatus);
    if (statusAction === 'cancel') return 'canceled';
    if (statusAction === 'withdraw') return hasSuggestions ? 'withdrawn_ca' : 'withdrawn';
    if (statusAction === 'rejoin') return hasSuggestions ? 'currently_amended' : wasWithdrawn ? 'previously_presented' : previousStatus;
    if (hasSuggestions) return wasWithdrawn ? 'withdrawn_ca' : 'currently_amended';
    return wasWithdrawn ? 'withdrawn' : previousStatus;
  }

  /** The styled text, or empty. */
  get displayStatus(): string {
    return this.status ? this.getStyledStatus(this.status) : '';
  }
  get previousDisplayStatus(): string {
    return this.previousStatus ? this.getStyledStatus(this.previousStatus) : '';
  }
  getStyledStatus(status: ClaimStatus): string {
    const text = statusTextFromKey(status);
    return capitalize[this.statusCapitalization]?.(text) ?? text;
  }
  get statusIsBold(): boolean {
    return this.claim.service.statusIsBold;
  }
  get statusIsItalic(): boolean {
    return this.claim.service.statusIsItalic;
  }
  get statusCapitalization(): StatusCapitalization {
    return this.claim.service.statusCapitalization;
  }

  get hasSuggestions(): boolean {
    return this.hasTrackedChanges;
  }
  /** Amending and not new. */
  get isFrozen(): boolean {
    return this.isAmending && !this.isNew;
  }
  get isNew(): boolean {
    return this.is('isNew');
  }
  get isCanceled(): boolean {
    return this.is('isCanceled');
  }
  get isNotEntered(): boolean {
    return this.is('isNotEntered');
  }
  get isWithdrawn(): boolean {
    return this.is('isWithdrawn');
  }
  get isCurrentlyAmended(): boolean {
    return this.is('isCurrentlyAmended');
  }
  get isPending(): boolean {
    return this.is('isPending');
  }
  get isArguable(): boolean {
    return this.is('isArguable');
  }

  get canWithdraw(): boolean {
    return this.isArguable && !this.isNew;
  }
  get canRejoin(): boolean {
    return this.isPending && this.isWithdrawn;
  }
  get canCancel(): boolean {
    return this.isPending && !this.isNew && this.statusAction !== 'cancel';
  }
  get canUncancel(): boolean {
    return this.isCanceled && this.previousStatus !== 'canceled';
  }

  // Refused and reported while the matching permission is false

  withdraw(): void {
    this.act(this.canWithdraw, this.statusAction === 'rejoin' ? null : 'withdraw', 'Cannot withdraw claim');
  }
  rejoin(): void {
    this.act(this.canRejoin, this.statusAction === 'withdraw' ? null : 'rejoin', 'Cannot rejoin claim');
  }
  cancel(): void {
    this.act(this.canCancel, 'cancel', 'Cannot cancel claim');
  }
  uncancel(): void {
    this.act(this.canUncancel, null, 'Cannot uncancel claim');
  }

  resetAmendingState(previousStatus: ClaimStatus | null, action: ClaimStatusAction | null = null): void {
    if ((previousStatus || null) !== this.previousStatus) {
      this.reload(previousStatus, this.statusAction);
      this.claim.service.setDirty();
    }
    if (action !== this.statusAction) this.statusAction = action;
  }

  /** Takes over what another window has written; nothing becomes dirty. */
  reload(previousStatus: ClaimStatus | null = null, action: ClaimStatusAction | null = null): void {
    this.storedPreviousStatus = previousStatus || null;
    this.storedAction = action;
    this.lookForChanges();
    this.trackChanges();
  }

  private is(predicate: keyof ClaimStatusPredicates): boolean {
    return this.status !== null && statusPredicates[predicate](this.status satisfies ClaimStatusKey);
  }

  private act(isAllowed: boolean, action: ClaimStatusAction | null, refusal: string): void {
    if (isAllowed) this.statusAction = action;
    else captureException(refusal);
  }

  /** True when the claim was amended just now, or is no longer. */
  private lookForChanges(): boolean {
    if (!this.isAmending) return false;
    const { content } = this.claim.body;
    const hasChanges = content.mayHold('suggestion') && content.markers.some(({ name }) => markerGroup(name) === markerGroups.suggestion);
    if (hasChanges === this.hasTrackedChanges) return false;
    this.hasTrackedChanges = hasChanges;
    return true;
  }

  /** What a new claim says is all new, so its changes are not tracked. */
  private trackChanges(editor = this.claim.body.editor): void {
    if (this.isAmending) setTracking(editor, !this.isNew);
  }
}

export function setTracking(editor: Editor | undefined, isOn: boolean): void {
  const command = editor && editor.state !== 'destroyed' ? editor.commands.get('trackChanges') : undefined;
  if (command && !!command.value !== isOn) command.execute();
}
