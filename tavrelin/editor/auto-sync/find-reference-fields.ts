/** Turns plain text that reads like a term's definition, a sequence's listing and so on into a copy of it. */
import { ModelLivePosition, type Editor, type ModelDocumentFragment, type ModelPosition, type ModelRange } from 'ckeditor5';
import type { ReferenceFieldSource } from '../auto-sync.ts';
import { insideBlocks } from '../collab/insert-flowing.ts';
import { autoSyncMarkerName, markerGroups } from '../marker-names.ts';
import { isStruck } from '../tagging/struck-text.ts';
import { addSyncMarker } from './insert-synced-content.ts';
import { matchSyncedContent } from './match-synced-content.ts';
import { isTextBlock } from '../fields/model-text.ts';

interface Wanted extends ReferenceFieldSource {
  readonly content: ModelDocumentFragment;
}

/** Looks wherever a text of its own begins: at the start of blocks, at objects, and where the format changes. */
export function findAndSyncReferenceFields(editor: Editor, range: ModelRange, sources: readonly ReferenceFieldSource[]): ModelRange[] {
  const { model, plugins } = editor;
  const wanted = sources.flatMap((source): Wanted[] => {
    const { contentType, targetId, extra } = source;
    const content = plugins.get('ReferenceFieldsEditing').getReferenceField(contentType, targetId, extra);
    // an empty text would be found everywhere
    return content && model.hasContent(content, { ignoreWhitespaces: true }) ? [{ ...source, content }] : [];
  });
  const found: ModelRange[] = [];
  if (!wanted.length) return found;
  model.change(() => {
    const end = ModelLivePosition.fromPosition(range.end, 'toNext');
    let at: ModelPosition | undefined = range.start;
    while (at?.isBefore(end)) {
      const field: ModelRange | undefined = isTextBlock(model, at.nodeAfter) ? undefined : syncAt(editor, at, end, wanted);
      if (field) found.push(field);
      at = field?.end ?? nextBoundary(editor, at);
    }
    end.detach();
  });
  return found;
}

function syncAt(editor: Editor, at: ModelPosition, end: ModelPosition, wanted: readonly Wanted[]): ModelRange | undefined {
  const { model, plugins } = editor;
  for (const { content, contentType, targetId, extra } of wanted) {
    const match = matchSyncedContent(content, model, at, true);
    if (!match || (match.end.isAfter(end) && !match.end.isTouching(end))) continue;
    // found behind the end of this block: the next place will have it
    if (isTextBlock(model, at.parent) && match.start.parent !== at.parent && match.start.nodeAfter !== at.parent) continue;
    const stretch = insideBlocks(model, model.createRange(at, match.end));
    const taken = Array.from(model.markers.getMarkersGroup(markerGroups.autoSync));
    if (taken.some((marker) => marker.getRange().isIntersecting(stretch)) || isStruck(model, stretch)) continue;
    if (!matchSyncedContent(content, model, at)?.isEqual(match))
      return plugins.get('ReferenceFieldsEditing').insertReferenceField(stretch, contentType, targetId, extra);
    model.change((writer) => addSyncMarker(writer, autoSyncMarkerName(contentType, targetId, { extra }), stretch));
    return stretch;
  }
  return undefined;
}

function nextBoundary({ model }: Editor, at: ModelPosition): ModelPosition | undefined {
  const node = at.textNode ?? at.nodeAfter;
  if (node) return node.is('element') ? model.createPositionAt(node, 0) : model.createPositionAfter(node);
  return at.parent.parent ? model.createPositionAfter(at.parent as never) : undefined;
}
