/** The terms of all files, equal ones as one. */
import { onceForEach } from '../../common/once-for-each.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import { sortTerms } from '../../document-services/references/term-order.ts';
import type { SearchResult } from '../library/search-blocks.ts';
import type { ContentRepositoryTerm, DocumentFile } from '../library/stored-contents.ts';

export interface TermEntry {
  readonly term: ContentRepositoryTerm;
  /** All that have an equal term. */
  readonly files: readonly DocumentFile[];
  readonly searchResult?: SearchResult | undefined;
}

/** Formats make no difference, except subscript and superscript. */
const keyOf = onceForEach(({ richText, definition, plural }: ContentRepositoryTerm): string =>
  [richText, stripHtmlExceptSubSup(definition), stripHtmlExceptSubSup(plural)].join('\n'),
);

export function listTerms(files: readonly DocumentFile[]): readonly TermEntry[] {
  const entries = new Map<string, { readonly term: ContentRepositoryTerm; readonly files: DocumentFile[] }>();
  for (const file of files)
    for (const term of file.contents?.termsList.terms ?? []) {
      const known = entries.get(keyOf(term));
      if (known) known.files.push(file);
      else entries.set(keyOf(term), { term, files: [file] });
    }
  const byTerm = new Map(Array.from(entries.values(), (entry) => [entry.term, entry]));
  return sortTerms([...byTerm.keys()]).map((term) => byTerm.get(term)!);
}
