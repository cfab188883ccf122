/** A defined term: singular name, plural, definition. Renderings: "default" and "plural". */
import type { RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { AutoValue } from '../base/auto-value.ts';
import type { ReferenceRecord, ReferenceText } from './reference-text.ts';

/** An empty name is refused with "Cannot set html to empty". */
export interface Term extends ReferenceText {
  readonly tagType: 'term';
  /** The name with subscript and superscript only. */
  readonly richText: string;
  readonly plural: string;
  readonly pluralRichText: string;
  readonly isCustomPlural: boolean;
  readonly hasPlural: boolean;
  readonly pluralManager: AutoValue;
  /** Only for a plural set by hand. */
  readonly pluralDomContainer: RichTextContainer | undefined;
  definition: string;
  readonly hasDefinition: boolean;
  readonly definitionDomContainer: RichTextContainer;
  setAutoPlural(): void;
  setCustomPlural(html: string): void;
  getJson(): TermRecord;
}

/** Stored as `term/<id>.json`; all texts are HTML. */
export interface TermRecord extends ReferenceRecord {
  readonly html: string;
  readonly definition: string;
  readonly plural: string;
  readonly isCustomPlural: boolean;
}
