/** What a reviewer has inserted: the texts, and the marks around them. They can begin in one paragraph and end in another. */
import type { PlacedAnnotation } from './docx-annotation-importer.ts';
import { blockOf, blockText, blockTextNodes, listBlocks } from './html-blocks.ts';
import { keepEdges } from './join-changes.ts';
import type { QvZip } from './qv-zip.ts';
import { InsertionMarkerManager } from './suggestion-markers.ts';

export interface Insertion {
  readonly guid: string;
  readonly start: Element;
  readonly end: Element;
}

export interface NewInsertions {
  readonly insertions: readonly Insertion[];
  readonly texts: ReadonlySet<Node>;
}

export async function findNewInsertions(reviewed: QvZip, annotations: readonly PlacedAnnotation[]): Promise<NewInsertions> {
  const wanted = new Set(annotations.flatMap(({ type, guid }) => (type === 'insertion' ? guid : [])));
  const markers = new InsertionMarkerManager(reviewed);
  const guidOf = (id: string) => id.split(':')[0]!;
  const insertions: Insertion[] = [];
  const texts = new Set<Node>();
  for (const { path } of await reviewed.getDocumentMap()) {
    const { body } = await reviewed.loadHtml(path);
    const starts = new Map<string, Element>();
    for (const marker of body.querySelectorAll(markers.makeSelector())) {
      const id = markers.getId(marker);
      const start = starts.get(id);
      if (markers.isStartMarker(marker)) starts.set(id, marker);
      else if (start && wanted.has(guidOf(id))) insertions.push({ guid: guidOf(id), start, end: marker });
    }
    for (const text of markers.findChangedTexts(body, (id) => wanted.has(guidOf(id)))) texts.add(text);
  }
  return { insertions, texts };
}

/** How much text on both sides of a new break must stand together in the open document. */
const TELLING = 40;

/**
 * A reviewer has divided paragraphs of the open document: "Oil flows.| It cools." The same breaks come into it, as changes made by `copyMarker`.
 * Answers the insertions that have found their places.
 */
export async function divideParagraphs(
  target: QvZip,
  { insertions, texts }: NewInsertions,
  copyMarker: (marker: Element, path: string) => Promise<Element>,
): Promise<Set<Insertion>> {
  const divided = new Set<Insertion>();
  for (const insertion of insertions) {
    const { start, end } = insertion;
    const [first, second] = [blockOf(start), blockOf(end)];
    if (!first || !second || first === second) continue;
    const before = readOldText(first, texts, (node) => isBefore(node, start)).slice(-TELLING);
    const after = readOldText(second, texts, (node) => isBefore(end, node)).slice(0, TELLING);
    const place = before.trim() && after.trim() ? await findText(target, before + after) : undefined;
    if (!place) continue;
    const { block, offset, path } = place;
    const marker = await copyMarker(start, path);
    new InsertionMarkerManager(target).splitsert(block, marker, offset + before.length);
    const next = block.cloneNode() as Element;
    while (marker.nextSibling) next.append(marker.nextSibling);
    block.after(next);
    keepEdges(block, next);
    next.prepend(await copyMarker(end, path));
    divided.add(insertion);
  }
  return divided;
}

const isBefore = (one: Node, other: Node): boolean => !!(one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);

const withBlanks = (text: string): string => text.replaceAll(/\s/g, ' ');

function readOldText(block: Element, added: ReadonlySet<Node>, isWanted: (node: Node) => boolean): string {
  const nodes = blockTextNodes(block).filter((node) => !added.has(node) && isWanted(node));
  return withBlanks(nodes.map(({ data }) => data).join(''));
}

/** Nothing, unless it stands there just once. */
async function findText(target: QvZip, text: string): Promise<{ path: string; block: Element; offset: number } | undefined> {
  const found = [];
  for (const { path } of await target.getDocumentMap()) {
    for (const block of listBlocks((await target.loadHtml(path)).body)) {
      const offset = withBlanks(blockText(block)).indexOf(text);
      if (offset >= 0) found.push({ path, block, offset });
    }
  }
  return found.length === 1 ? found[0] : undefined;
}
