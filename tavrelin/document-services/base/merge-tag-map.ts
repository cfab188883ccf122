/** What happens to ids and places while another document is merged into this one. */
import type { AnnotationLocator } from '../../editor/annotations/annotation-records.ts';
import type { LoadFlags } from './document-service.ts';
import type { ContentServiceName, MetadataServiceName } from './service-names.ts';

export interface MergeOptions {
  /** An empty list merges nothing. */
  readonly onlyServices?: readonly (MetadataServiceName | ContentServiceName)[];
  readonly skipTagging?: boolean;
}

interface Located {
  locator: AnnotationLocator;
  delete(): void;
}

/** The services that hold what stands beside the text. */
interface Annotations {
  readonly comments: { readonly threads: readonly Located[] };
  readonly suggestions: { readonly suggestions: readonly Located[] };
}

export class MergeTagMap {
  readonly options: MergeOptions;
  readonly flags: LoadFlags;
  private readonly annotations: Annotations;
  /** A revision has entries with the same paths as this document, whose own comments stay where they are. */
  private readonly before: ReadonlySet<Located>;
  private readonly moved = new Set<Located>();
  private readonly newValues: Record<string, string> = {};

  constructor(options: MergeOptions, flags: LoadFlags, annotations: Annotations) {
    this.options = options;
    this.flags = flags;
    this.annotations = annotations;
    this.before = new Set(this.located);
  }

  /** A copy: old tag value to new tag value. */
  get tagMap(): Record<string, string> {
    return { ...this.newValues };
  }

  onTaggableMerged(oldValue: string, newValue: string): void {
    this.newValues[oldValue] = newValue;
  }

  /** The merged comment threads and suggestions follow their content, which moved to another entry. */
  onAnnotationsTargetMerged(oldPath: string, newPath: string): void {
    for (const record of this.waiting)
      if (record.locator.path === oldPath) {
        record.locator = { ...record.locator, path: newPath };
        this.moved.add(record);
      }
  }

  /** Comments and suggestions of texts that were left out, such as the title, would stay with the text that this document has there. */
  deleteStrays(): void {
    for (const record of this.waiting) if (record.locator.path) record.delete();
  }

  /** Merged, and not with their text yet. */
  private get waiting(): readonly Located[] {
    return this.located.filter((record) => !this.before.has(record) && !this.moved.has(record));
  }

  private get located(): readonly Located[] {
    const { comments, suggestions } = this.annotations;
    return [...comments.threads, ...suggestions.suggestions];
  }
}
