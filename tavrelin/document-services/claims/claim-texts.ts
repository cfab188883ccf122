/** Makes the texts of claims, and says which objects may be tagged in each. */
import type { EditorConfig } from 'ckeditor5';
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import { isForClaims, partWordingOnPaste } from '../../drawings/figures/part-wordings.ts';
import type { TaggingConfig } from '../../editor/editor-config.ts';
import { editorFeatureConfigs } from '../../editor/feature-sets.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { SleepingTexts } from '../base/sleeping-texts.ts';
import type { TaggingService } from '../base/tagging-service.ts';
import { claimPath } from '../storage/entry-paths.ts';
import type { ClaimIndex } from './claim-index.ts';

interface Claims {
  readonly tagging: Pick<TaggingService, 'tagRenderings'>;
  readonly index: ClaimIndex;
}

export class ClaimTexts {
  private readonly claims: Claims;
  private readonly editorsManager: Pick<EditorsManager, 'createSleepingTexts'>;
  private plain: SleepingTexts | undefined;
  /** In a claim whose changes are tracked, a reference that gets another number is a change too, also while the claim sleeps. */
  private tracked: SleepingTexts | undefined;
  private preparing: Promise<void> | undefined;
  private preparingTracked: Promise<void> | undefined;

  constructor(claims: Claims, editorsManager: ClaimTexts['editorsManager']) {
    this.claims = claims;
    this.editorsManager = editorsManager;
  }

  /** Before claims with these earlier statuses are created, and so before any claim. */
  async prepare(statuses: readonly (ClaimStatus | null | undefined)[]): Promise<void> {
    if (statuses.length) await (this.preparing ??= this.createPlainTexts());
    if (statuses.some(isTracked)) await (this.preparingTracked ??= this.createTrackedTexts());
  }

  create(id: string, html: string | undefined, previousStatus: ClaimStatus | null | undefined): SleepingText {
    const texts = isTracked(previousStatus) ? this.tracked : this.plain;
    return texts!.create(claimPath(id), html, { tagging: this.taggingFor(id) });
  }

  /** Hundreds at once. */
  fillTogether(run: () => void): void {
    const fillTracked = () => (this.tracked ? this.tracked.fillTogether(run) : run());
    if (this.plain) this.plain.fillTogether(fillTracked);
    else fillTracked();
  }

  private async createPlainTexts(): Promise<void> {
    this.plain = await this.createTexts();
  }
  private async createTrackedTexts(): Promise<void> {
    this.tracked = await this.createTexts();
    const { hidden } = this.tracked;
    if (!hidden.commands.get('trackChanges')!.value) hidden.execute('trackChanges');
  }

  private createTexts(): Promise<SleepingTexts> {
    const canTag = (containerId: string, { tagType, tagValue }: Taggable) =>
      tagType !== 'claim' || !tagValue.split(',').includes(this.claims.index.inContainer(containerId)?.id ?? '');
    const config: EditorConfig = {
      tagging: this.taggingFor(),
      tagProcessing: { canTag },
      pageDimensions: { updateWidth: false }, // the number stands beside the text, on the same page
    };
    return this.editorsManager.createSleepingTexts(editorFeatureConfigs.claim, config);
  }

  private taggingFor(claimId?: string): TaggingConfig {
    return { getTaggables: this.taggablesFor(claimId), renderingConversionOnPaste: partWordingOnPaste.claims };
  }

  /** Gives the same list while nothing in it changes. No claim refers to itself, to a canceled claim, a figure or prior art. */
  private taggablesFor(claimId?: string): () => readonly Taggable[] {
    let from: readonly unknown[] = [];
    let offered: readonly Taggable[] = [];
    return () => {
      const { tagRenderings } = this.claims.tagging;
      const { lapsed } = this.claims.index;
      if (from[0] === tagRenderings && from[1] === lapsed) return offered;
      from = [tagRenderings, lapsed];
      return (offered = tagRenderings.filter((taggable) => {
        if (['figure', 'citedArt'].includes(taggable.tagType) || !isForClaims(taggable)) return false;
        return taggable.tagType !== 'claim' || (!lapsed.has(taggable.tagValue) && !taggable.tagValue.split(',').includes(claimId!));
      }));
    };
  }
}

const isTracked = (previousStatus: ClaimStatus | null | undefined): boolean => !!previousStatus && previousStatus !== 'new';
