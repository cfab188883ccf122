/**
 * Two versions of one document have comments, suggestions and labels with the same ids, and so has a copied sheet. Merged as they
 * are, a mark would reach from its place in one text to its place in the other, and a reference would name the wrong equation.
 */
import type { Filesystem } from '../storage/filesystem.ts';
import type { ServicesManager } from './services-manager.ts';

/** Ids are long enough to occur nowhere else. */
const ID = /[\w-]{20,}/g;

/** Changes the entries that are to be merged. */
export async function renewMergedIds(
  filesystem: Filesystem,
  { comments, suggestions, labelsManager }: Pick<ServicesManager, 'comments' | 'suggestions' | 'labelsManager'>,
): Promise<void> {
  const files = filesystem.getFiles().filter(({ extension }) => extension === 'html' || extension === 'json');
  const texts = await Promise.all(files.map((file) => file.getText()));
  // a reference without its label goes on naming the label that is here
  const labels = labelsManager.labels.filter(({ id }) => texts.some((text) => text.includes(` value="${id}"`)));
  const annotations = [...comments.threads, ...comments.threads.flatMap((thread) => thread.comments), ...suggestions.suggestions];
  const ids = [...annotations.map(({ guid }) => guid), ...labels.map(({ id }) => id)];
  const newIds = new Map(ids.map((id) => [id, crypto.randomUUID()]));
  for (const [index, text] of texts.entries()) {
    const renewed = text.replaceAll(ID, (id) => newIds.get(id) ?? id);
    if (renewed !== text) files[index]!.setText(renewed);
  }
}
