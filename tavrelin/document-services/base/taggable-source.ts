/** The objects of some kinds that the document offers for tagging, for an editor that is not part of its text, such as one in a dialog. */
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { TaggableObject, TaggingService } from './tagging-service.ts';

export class TaggableSource {
  private readonly tagging: Pick<TaggingService, 'tagRenderings'>;
  private readonly tagTypes: readonly TagType[];
  private readonly edited: Pick<Taggable, 'tagValue'> | undefined;
  private readonly added: readonly Taggable[];
  private known: { readonly all: readonly Taggable[]; readonly offered: readonly Taggable[] } = { all: [], offered: [] };

  /** `edited` is left out: no object can be tagged in its own text. `added` come after all others. */
  constructor(
    tagging: TaggableSource['tagging'],
    tagTypes: readonly TagType[],
    edited?: TaggableSource['edited'],
    added: readonly Taggable[] = [],
  ) {
    this.tagging = tagging;
    this.tagTypes = tagTypes;
    this.edited = edited;
    this.added = added;
  }

  /** The same list while that of the document is the same. */
  get taggables(): readonly Taggable[] {
    const all = this.tagging.tagRenderings;
    if (all !== this.known.all) {
      const offered = all.filter(({ tagType, tagValue }) => this.tagTypes.includes(tagType) && tagValue !== this.edited?.tagValue);
      this.known = { all, offered: [...offered, ...this.added] };
    }
    return this.known.offered;
  }
}

/** For the text of one R-group. */
export class RGroupTaggables extends TaggableSource {
  constructor(tagging: ConstructorParameters<typeof TaggableSource>[0], rGroup?: Pick<Taggable, 'tagValue'>) {
    super(tagging, ['r-group'], rGroup);
  }
}

/** For the name of a term or, with `isPlural`, for its plural, in which the name may stand. */
export class TermTaggables extends TaggableSource {
  constructor(
    tagging: ConstructorParameters<typeof TaggableSource>[0],
    term?: Pick<TaggableObject, 'tagValue' | 'defaultRendering'>,
    isPlural = false,
  ) {
    super(tagging, ['term'], term, term && isPlural ? [term.defaultRendering] : []);
  }
}

/** For templates. @public */
export const taggablesOfTypes = ({ tagging }: { readonly tagging: TaggingService }, ...tagTypes: readonly TagType[]): TaggableSource =>
  new TaggableSource(tagging, tagTypes);
