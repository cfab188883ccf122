/**
 * Word takes dates away together with names, as law firms like it. Then only the text and the order of the changes
 * tell which of them a document has already.
 */
import { findDifferences } from '../common/text/differences.ts';
import type { QvZip } from './qv-zip.ts';
import { InsertionMarkerManager } from './suggestion-markers.ts';

/** Ids of the changes in the reviewed document that the target has too. */
export async function findSameChanges(target: QvZip, reviewed: QvZip): Promise<ReadonlySet<string>> {
  const [known, found] = [await listChanges(target), await listChanges(reviewed)];
  const textOf = ({ text }: { readonly text: string }) => text;
  const differences = findDifferences(known.map(textOf), found.map(textOf));
  const added = new Set(differences.flatMap(({ start, end }) => found.slice(start, end)));
  return new Set(found.flatMap((change) => (added.has(change) ? [] : change.guid)));
}

async function listChanges(zip: QvZip): Promise<{ readonly guid: string; readonly text: string }[]> {
  const markers = new InsertionMarkerManager(zip); // both kinds look alike
  const records = new Map((await zip.getSuggestions()).map((suggestion) => [suggestion.guid, suggestion]));
  const changes: { guid: string; text: string }[] = [];
  for (const { path } of await zip.getDocumentMap()) {
    const { body } = await zip.loadHtml(path);
    const range = body.ownerDocument.createRange();
    const starts = new Map<string, Element>();
    for (const marker of body.querySelectorAll(markers.makeSelector())) {
      const id = markers.getId(marker);
      const start = starts.get(id);
      const record = records.get(id.split(':')[0]!);
      if (markers.isStartMarker(marker)) starts.set(id, marker);
      if (!start || !record) continue;
      range.setStartAfter(start);
      range.setEndBefore(marker);
      changes.push({ guid: record.guid, text: `${record.type} ${record.author.name} ${range.toString()}` });
    }
  }
  return changes;
}
