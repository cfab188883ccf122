/** Kinds of renderings on which the document's objects build theirs. */
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { DependencyKind } from '../../claim-language/claims/dependency-kind.ts';

/** Names that other subsystems look up, beside "default". */
export const renderingNames = {
  /** "(12)" */
  partNumberInParentheses: 'parenthesesNumber',
  termPlural: 'plural',
  /** Inventor and document number. */
  citedArtInFull: 'full',
  /** For cited art that matched no known document. */
  citedArtByName: 'nameonly',
} as const;

/** A rendering that knows its object. */
export interface TagRendering<TaggedObject = unknown> extends Taggable {
  readonly taggableObject: TaggedObject;
}

/** Stands for a plain text. */
export interface TextTagRendering<TaggedObject = unknown> extends TagRendering<TaggedObject> {
  readonly tagText: string;
}

/** Stands for a rich text, such as a term's name. */
export interface DomContainerTagRendering<TaggedObject = unknown> extends TagRendering<TaggedObject> {
  readonly domContainer: RichText;
}

/** One of a part's six wordings. */
export interface PartTagRendering<Part = unknown> extends TagRendering<Part> {
  readonly tagType: 'drawingObject';
  /** As this wording writes it: "12" or "(12)". */
  readonly number: string;
}

/** A reference to one or more claims. Its name is the wording set it is written with. */
export interface ClaimTagRendering extends Taggable {
  readonly tagType: 'claim';
  /** "BROKEN CLAIM REFERENCE" when all its claims are gone. */
  readonly tagText: string;
}

/** Written from the document's example phrases. */
export interface ClaimReferenceText {
  readonly parentScenario: DependencyKind;
  readonly claimRef: string;
}
