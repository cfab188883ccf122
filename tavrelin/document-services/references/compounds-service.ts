/** The document's chemical compounds; their order gives the numbers. Tags of deleted compounds stay in the text. */
import type { ModelDocumentFragment } from 'ckeditor5';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { Compound } from './compound.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { ReferenceTextService } from './reference-text-service.ts';

export interface CompoundsService extends ReferenceTextService<Compound> {
  readonly compounds: readonly Compound[];
  /** The word before the numbers, "compound" or "example". */
  prefix: string;
  readonly namesEditor: RichTextEditor;
  readonly structuresEditor: RichTextEditor;
  addCompound(options?: NewCompoundOptions): Compound;
  /** Without a compound to follow, it becomes the first. */
  reorderCompounds(compound: Compound, after?: Compound | null): void;
}

export interface NewCompoundOptions {
  readonly name?: string;
  readonly internalReference?: string;
  readonly weight?: string;
  /** HTML or editor content. */
  readonly structure?: string | ModelDocumentFragment;
  readonly flagKeys?: readonly FlagKey[];
}
