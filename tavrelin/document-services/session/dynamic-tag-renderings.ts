/**
 * Renderings of references to several claims ("any one of claims 1 to 3") and of those with a wording of their own. No object
 * offers them: they are found in the document's own texts.
 */
import { cached } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { TagProvider } from '../base/tagging-service.ts';
import { ClaimTagRendering } from '../claims/claim-tag-rendering.ts';
import type { ServicesManager } from './services-manager.ts';

export class DynamicTagRenderingProvider extends EventEmitter<{ taggablesDirty: [] }> implements TagProvider {
  private readonly services: Pick<ServicesManager, 'claims' | 'domContainers'>;
  private known = new Map<string, Taggable>();
  private list: readonly Taggable[] = [];

  constructor(services: DynamicTagRenderingProvider['services']) {
    super();
    this.services = services;
  }

  getTaggables(): readonly Taggable[] {
    return this.current;
  }

  /** The same objects in the same list while the texts refer to the same claims. */
  @cached
  private get current(): readonly Taggable[] {
    const { claims, domContainers } = this.services;
    const found = new Map<string, Taggable>();
    for (const { tags } of domContainers)
      for (const { tagData } of tags) {
        const { type, value, rendering = 'default' } = tagData;
        if (type !== 'claim' || (rendering === 'default' && !value.includes(','))) continue;
        const key = `${value} ${rendering}`;
        const isKnown = rendering in claims.claimTagTemplateData.templates && value.split(',').some((id) => claims.index.get(id));
        if (isKnown && !found.has(key)) found.set(key, this.known.get(key) ?? new ClaimTagRendering(value, claims.claims, rendering));
      }
    const isSame = found.size === this.known.size && [...found.keys()].every((key) => this.known.has(key));
    if (!isSame) this.list = [...found.values()];
    this.known = found;
    return this.list;
  }
}
