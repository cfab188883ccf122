/** A text that is generated from another one (a plural from its singular) until the user sets it by hand. */
import type { RichTextContainer } from '../../editor/fields/rich-text.ts';

export interface AutoValue {
  readonly isCustom: boolean;
  /** HTML. */
  readonly value: string;
  readonly richText: string;
  readonly domContainer: RichTextContainer;
  /** What it is generated from. */
  readonly singularDomContainer: RichTextContainer;
  setToCustom(html: string): void;
  setToAuto(): void;
  /** Takes over a stored value without marking anything changed. */
  reload(isCustom: boolean, value: string): void;
  withoutDirty<Result>(action: () => Result): Result;
  destroy(): void;
}
