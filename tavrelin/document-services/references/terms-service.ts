/** The document's defined terms. */
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { ReferenceTextService } from './reference-text-service.ts';
import type { Term } from './term.ts';

export interface TermsService extends ReferenceTextService<Term> {
  readonly terms: readonly Term[];
  readonly sortedTerms: readonly Term[];
  readonly definedTerms: readonly Term[];
  readonly singularsEditor: RichTextEditor;
  readonly pluralsEditor: RichTextEditor;
  readonly definitionsEditor: RichTextEditor;

  /** Case, outer blanks and formats other than subscript and superscript do not matter. */
  getTerm(html: string): Term | undefined;
  /** Fails with "Term already exists". Any plural given, even an empty one, counts as set by hand. */
  addTerm(html: string, options?: NewTermOptions): Term;
  /** `overrideDef` becomes the kept term's definition. */
  mergeObjects(from: Term, into: Term, options?: { readonly overrideDef?: string }): void;
}

export interface NewTermOptions {
  readonly definition?: string;
  readonly plural?: string;
  readonly flagKeys?: readonly FlagKey[];
}
