/** What terms, R-groups, sequences and compounds have in common: a name that text can tag, flags and a stored record. */
import type { RichText, RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { FlagKey, ObservableFlagSet } from '../base/flag-set.ts';
import type { ReferenceTextService } from './reference-text-service.ts';
import type { TaggableObject } from '../base/tagging-service.ts';

export interface ReferenceText extends TaggableObject {
  readonly id: string;
  readonly service: ReferenceTextService;
  /** The name. What is written is cleaned: one paragraph is unwrapped, tags of other kinds and of itself go. */
  html: string;
  readonly flags: ObservableFlagSet;
  readonly dateCreated: Date;
  /** Holds the name. */
  readonly domContainer: RichTextContainer;
  readonly domContainers: readonly RichText[];
  /** Entry path of its record. */
  readonly contentFilePath: string;

  getJson(): ReferenceRecord;
  /** Takes away tags whose object or rendering is gone. */
  cleanTags(): void;
  /** Loads and reloads write inside this. */
  withoutDirty<Result>(action: () => Result): Result;
  delete(): void;
  destroy(): void;
}

/** The fields that every stored record has. The id is the name of its file. */
export interface ReferenceRecord {
  readonly flagKeys: readonly FlagKey[];
  /** ISO 8601. */
  readonly dateCreated: string;
}
