/**
 * Two versions of one document have comments and suggestions with the same ids. Merged as they are, a mark would reach
 * from its place in one version to its place in the other.
 */
import { readCommentThreads, readSuggestions } from '../../document-services/base/stored-annotations.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';

type Annotations = Pick<ServicesManager, 'comments' | 'suggestions'>;

/** Ids are long enough to occur nowhere else. */
const ID = /[\w-]{20,}/g;

/** Changes the entries that are to be merged. */
export async function renewAnnotationIds(filesystem: Filesystem, { comments, suggestions }: Annotations): Promise<void> {
  const known = new Set([...listIds(comments.threads), ...suggestions.suggestions.map(({ guid }) => guid)]);
  const merged = [...listIds(await readCommentThreads(filesystem)), ...(await readSuggestions(filesystem)).map(({ guid }) => guid)];
  const newIds = new Map(merged.filter((id) => known.has(id)).map((id) => [id, crypto.randomUUID()]));
  if (!newIds.size) return;
  for (const file of filesystem.getFiles()) {
    if (!/^(html|json)$/.test(file.extension)) continue;
    const text = await file.getText();
    const renewed = text.replaceAll(ID, (id) => newIds.get(id) ?? id);
    if (renewed !== text) file.setText(renewed);
  }
}

const listIds = (threads: readonly { readonly guid: string; readonly comments: readonly { readonly guid: string }[] }[]): string[] =>
  threads.flatMap(({ guid, comments }) => [guid, ...comments.map((comment) => comment.guid)]);
