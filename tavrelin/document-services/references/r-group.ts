/** A named substituent of a formula (R1) with its alternative descriptions (methyl, ethyl). */
import type { RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { FlagKey, ObservableFlagSet } from '../base/flag-set.ts';
import type { ReferenceRecord, ReferenceText } from './reference-text.ts';

/** An empty name is refused with "Cannot set html to empty". */
export interface RGroup extends ReferenceText {
  readonly tagType: 'r-group';
  name: string;
  readonly nameRichText: string;
  readonly descriptions: readonly RGroupDescription[];
  readonly descriptionsHtml: readonly string[];
  /** HTML of the descriptions with any flag. */
  readonly flaggedDescriptions: readonly string[];

  getDescription(id: string): RGroupDescription | undefined;
  getDescriptionByHtml(html: string): RGroupDescription | undefined;
  addDescription(html?: string, flagKeys?: readonly FlagKey[]): RGroupDescription;
  deleteDescription(description: RGroupDescription): void;
  /** Without a description to follow, it becomes the first. */
  reorderDescription(description: RGroupDescription, after?: RGroupDescription | null): void;
  getJson(): RGroupRecord;
}

export interface RGroupDescription {
  readonly group: RGroup;
  readonly id: string;
  html: string;
  readonly richText: string;
  readonly flags: ObservableFlagSet;
  readonly domContainer: RichTextContainer;
  delete(): void;
  destroy(): void;
}

/** Stored as `r-group/<id>.json`. */
export interface RGroupRecord extends ReferenceRecord {
  readonly html: string;
  readonly descriptions: readonly { readonly id: string; readonly html: string; readonly flagKeys: readonly FlagKey[] }[];
}
