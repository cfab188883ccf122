/** What happens to ids and places while another document is merged into this one. */
import type { LoadFlags } from './document-service.ts';
import type { ContentServiceName, MetadataServiceName } from './service-names.ts';

export interface MergeOptions {
  /** An empty list merges nothing. */
  readonly onlyServices?: readonly (MetadataServiceName | ContentServiceName)[];
  readonly skipTagging?: boolean;
}

export interface MergeTagMap {
  readonly options: MergeOptions;
  readonly flags: LoadFlags;
  /** A copy: old tag value to new tag value. */
  readonly tagMap: Record<string, string>;
  onTaggableMerged(oldValue: string, newValue: string): void;
  /** Comment threads and suggestions follow content that moved to another entry. */
  onAnnotationsTargetMerged(oldPath: string, newPath: string): void;
}
