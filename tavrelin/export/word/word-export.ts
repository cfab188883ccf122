/** What all texts of one exported Word file share. */
import type { ContentErrors, ContentHooks } from '../content-block.ts';
import type { ResolvedDocumentStyles } from '../document-styles.ts';
import type { DocxSerializeOptions } from '../serialize-docx.ts';
import type { WordLinks } from '../word-package.ts';

export interface WordExport extends Pick<DocxSerializeOptions, 'chemDataLinking' | 'getChemDrawEditor' | 'styleOverride'> {
  /** Lists of texts are added to its numbering. */
  readonly styles: Pick<ResolvedDocumentStyles, 'stylesDOM' | 'numberingDOM' | 'margins'>;
  readonly links: WordLinks;
  /** Numbered paragraphs keep their numbers. */
  readonly paragraphNumbering: boolean;
  /** Numbers of labels, by their ids. */
  readonly labelMap: ReadonlyMap<string, number>;
  /** What could not be written. */
  readonly errors: ContentErrors;
  readonly hooks: ContentHooks;
}
