/**
 * Renderings of references to several claims ("any one of claims 1 to 3") or figures, of those with a wording of their own, and of what
 * responses tell of the claims.
 * No object offers them: they are found in the document's own texts.
 */
import { cached } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { FigureRefTagRendering } from '../../drawings/figures/figure-references.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { TagProvider } from '../base/tagging-service.ts';
import { CLAIM_FIELD, ClaimFieldRendering } from '../claims/claim-fields.ts';
import { ClaimTagRendering } from '../claims/claim-tag-rendering.ts';
import type { ServicesManager } from './services-manager.ts';

export class DynamicTagRenderingProvider extends EventEmitter<{ taggablesDirty: [] }> implements TagProvider {
  private readonly services: Pick<ServicesManager, 'claims' | 'drawings' | 'domContainers'>;
  private known = new Map<string, Taggable>();
  private list: readonly Taggable[] = [];

  constructor(services: DynamicTagRenderingProvider['services']) {
    super();
    this.services = services;
  }

  getTaggables(): readonly Taggable[] {
    return this.current;
  }

  /** The same objects in the same list while the texts refer to the same claims and figures. */
  @cached
  private get current(): readonly Taggable[] {
    const found = new Map<string, Taggable>();
    for (const { tags } of this.services.domContainers)
      for (const { tagData } of tags) {
        const { type, value, rendering = 'default' } = tagData;
        if (rendering === 'default' && !value.includes(',')) continue;
        const key = `${value} ${rendering}`;
        if (found.has(key)) continue;
        const taggable = this.isKnown(type, value, rendering) && (this.known.get(key) ?? this.createRendering(type, value, rendering));
        if (taggable) found.set(key, taggable);
      }
    const isSame = found.size === this.known.size && [...found.keys()].every((key) => this.known.has(key));
    if (!isSame) this.list = [...found.values()];
    this.known = found;
    return this.list;
  }
  private isKnown(type: TagType, value: string, rendering: string): boolean {
    const { claims, drawings } = this.services;
    // copied into a document without statuses, it keeps its text
    if (rendering === CLAIM_FIELD) return type === 'claim' && claims.claims.some(({ isAmending }) => isAmending);
    const ids = value.split(',');
    if (type === 'figure') return rendering === 'default' && drawings.figures.some(({ id }) => ids.includes(id));
    return type === 'claim' && rendering in claims.claimTagTemplateData.templates && ids.some((id) => claims.index.get(id));
  }

  private createRendering(type: TagType, value: string, rendering: string): Taggable {
    const { claims, drawings } = this.services;
    if (rendering === CLAIM_FIELD) return new ClaimFieldRendering(value, claims.claims);
    return type === 'figure'
      ? new FigureRefTagRendering(value, drawings.figuresList)
      : new ClaimTagRendering(value, claims.claims, rendering);
  }
}
