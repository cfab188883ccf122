/**
 * New paragraphs and new claims of a reviewed document. They are copied as they stand there, with the comments and changes in them,
 * behind the paragraph or claim that they follow.
 */
import type { StoredCommentThread, StoredSuggestion } from '../document-services/base/stored-annotations.ts';
import { entryFolders } from '../document-services/storage/entry-paths.ts';
import type { DocxAnnotationImporter, PlacedAnnotation } from './docx-annotation-importer.ts';
import { blockText, listBlocks } from './html-blocks.ts';
import { keepEdges } from './join-changes.ts';
import { divideParagraphs, type Insertion, type NewInsertions } from './new-insertions.ts';
import type { QvZip } from './qv-zip.ts';
import type { RevisionMapper } from './revision-mapper.ts';
import { TagElement } from './tag-element.ts';

interface Place {
  readonly path: string;
  readonly add: (copy: Element) => void;
}

/** The new blocks of an entry, with their indexes. */
type Added = ReadonlyMap<Element, number>;

/** One beside the new paragraphs can hold an end of their change; a table cannot. */
const TEXTS = 'p, h2, h3, h4, li';

/** The claim or figure that an entry belongs to. */
const idOf = (path: string): string => /^(?:claims|drawings)\/([^/.]+)/.exec(path)?.[1] ?? path;
const isClaim = (path: string): boolean => path.startsWith(`${entryFolders.claims}/`);

export class AddedTexts {
  private readonly annotator: DocxAnnotationImporter;
  private readonly target: QvZip;
  private readonly reviewed: QvZip;
  private readonly found: NewInsertions;
  private readonly suggestions: ReadonlyMap<string, StoredSuggestion>;
  private readonly threads: ReadonlyMap<string, StoredCommentThread>;
  /** Ids of authors, claims and figures in the target, by those in the reviewed document. */
  private readonly ids = new Map<string, string>();
  /** In the target, by what they were made from. */
  private readonly copies = new Map<Element, { readonly path: string; readonly element: Element }>();
  private readonly places = new Set<string>();
  private divided: ReadonlySet<Insertion> = new Set();

  private constructor(
    annotator: DocxAnnotationImporter,
    reviewed: QvZip,
    found: NewInsertions,
    records: { readonly suggestions: readonly StoredSuggestion[]; readonly threads: readonly StoredCommentThread[] },
  ) {
    this.annotator = annotator;
    this.target = annotator.qvZip;
    this.reviewed = reviewed;
    this.found = found;
    this.suggestions = new Map(records.suggestions.map((suggestion) => [suggestion.guid, suggestion]));
    this.threads = new Map(records.threads.map((thread) => [thread.guid, thread]));
  }
  static async new(annotator: DocxAnnotationImporter, reviewed: QvZip, found: NewInsertions): Promise<AddedTexts> {
    const records = { suggestions: await reviewed.getSuggestions(), threads: await reviewed.getCommentThreads() };
    return new AddedTexts(annotator, reviewed, found, records);
  }

  /** Run it before places are looked for: it makes two paragraphs of one. */
  async divide(): Promise<void> {
    this.divided = await divideParagraphs(this.target, this.found, (marker, path) => this.copyElement(marker, path));
  }

  /** Whether it has come with its paragraph, or as the break of one. */
  has({ locator: { path, index }, guid }: PlacedAnnotation): boolean {
    return this.places.has(`${path} ${index}`) || [...this.divided].some((insertion) => insertion.guid === guid);
  }

  /** Run it when no other change is to be placed any more. */
  async copy(mapper: RevisionMapper): Promise<void> {
    const texts: { readonly path: string; readonly added: Added; readonly end: string | undefined; readonly isNewClaim: boolean }[] = [];
    let [lastClaim, lastText]: (string | undefined)[] = [];
    for (const { path } of await this.reviewed.getDocumentMap()) {
      const blocks = [...listBlocks((await this.reviewed.loadHtml(path)).body).entries()];
      const added = new Map(
        blocks.flatMap(([index, block]) => (blockText(block).trim() && !mapper.isOld({ path, index }) ? [[block, index]] : [])),
      );
      const known = mapper.mapEntry(path);
      const isNewClaim = !known && isClaim(path) && added.size > 0;
      const own: string | undefined = isNewClaim ? await this.addClaim(lastClaim) : known;
      if (own) this.ids.set(idOf(path), idOf(own));
      if (own && isClaim(path)) lastClaim = own;
      else if (own) lastText = own;
      if (added.size) texts.push({ path, added, isNewClaim, end: isNewClaim ? own : lastText });
    }
    for (const { path, added, end, isNewClaim } of texts) {
      const atEnd = end === undefined ? undefined : await this.findEnd(end);
      await this.copyParagraphs(path, added, (element) => (isNewClaim ? undefined : this.findPlace(element, path, mapper)) ?? atEnd);
    }
  }

  /** Behind that one; the first, when absent. */
  private async addClaim(previous: string | undefined): Promise<string> {
    const claims = await this.target.getClaimPaths();
    const isAmending = claims.some(({ previousStatus }) => previousStatus);
    const claim = await this.target.ensureClaimPath(crypto.randomUUID(), isAmending ? 'new' : '');
    claims.splice(claims.indexOf(claim), 1);
    claims.splice(claims.findIndex(({ path }) => path === previous) + 1, 0, claim);
    return claim.path;
  }
  private async findEnd(path: string): Promise<Place> {
    const { body } = await this.target.loadHtml(path);
    return { path, add: (copy) => body.append(copy) };
  }

  private async copyParagraphs(path: string, added: Added, findPlace: (element: Element) => Place | undefined): Promise<void> {
    const { body } = await this.reviewed.loadHtml(path);
    const copied: Element[] = [];
    for (const element of findWhole(body, added)) {
      const place = findPlace(element);
      if (!place) continue;
      const copy = await this.copyElement(element, place.path);
      place.add(copy);
      this.copies.set(element, { path: place.path, element: copy });
      copied.push(element);
      for (const [block, index] of added) if (element.contains(block)) this.places.add(`${path} ${index}`);
    }
    const order = new Map(Array.from(body.querySelectorAll('*'), (element, place) => [element, place]));
    const spans = copied.map((element) => {
      const first = order.get(element)!;
      return { element, first, last: first + element.querySelectorAll('*').length };
    });
    for (const insertion of this.found.insertions) {
      const [start, end] = [order.get(insertion.start), order.get(insertion.end)];
      if (start === undefined || end === undefined || this.divided.has(insertion)) continue;
      const covered = spans.filter(({ first, last }) => start <= last && first <= end);
      if (covered.length)
        await this.finishChange(
          insertion,
          covered.map(({ element }) => element),
        );
    }
  }

  /** Beside what it stands beside in the reviewed document. */
  private findPlace(element: Element, path: string, mapper: RevisionMapper): Place | undefined {
    for (const side of ['previousElementSibling', 'nextElementSibling'] as const) {
      for (let sibling = element[side]; sibling; sibling = sibling[side]) {
        const found = this.copies.get(sibling) ?? findCounterpart(sibling, path, mapper, side === 'nextElementSibling');
        if (found) return { path: found.path, add: (copy) => found.element[side === 'nextElementSibling' ? 'before' : 'after'](copy) };
      }
    }
    return undefined;
  }

  /** With new paragraphs a break is new: the change begins at the end of the one before them, or ends where the next one begins. */
  private async finishChange({ guid, start, end }: Insertion, covered: readonly Element[]): Promise<void> {
    const [first, last] = [covered[0]!, covered.at(-1)!];
    const [{ element, path }, { element: lastCopy }] = [this.copies.get(first)!, this.copies.get(last)!];
    const [previous, next] = [element.previousElementSibling, lastCopy.nextElementSibling];
    const { insertionsManager: markers } = this.annotator;
    const starts = element.querySelectorAll(markers.makeSelector({ start: true }));
    let begin = [...starts].find((marker) => markers.getId(marker).startsWith(guid));
    if (!begin || (last.contains(end) && !textBetween(first, start) && !textBetween(end, last))) {
      begin ??= await this.copyElement(start, path);
      if (previous?.matches(TEXTS)) {
        keepEdges(previous, element);
        blocksIn(previous).at(-1)!.append(begin);
      } else blocksIn(element)[0]!.prepend(begin);
    }
    if (last.contains(end)) return;
    const finish = await this.copyElement(end, path);
    if (next?.matches(TEXTS)) {
      keepEdges(lastCopy, next);
      blocksIn(next)[0]!.prepend(finish);
    } else blocksIn(lastCopy).at(-1)!.append(finish);
  }

  /** With the records, pictures, claims and figures that it names. References to what is not there become plain text. */
  private async copyElement(element: Element, path: string): Promise<Element> {
    const copy = document.importNode(element, true);
    this.endComments(copy);
    for (const tag of copy.querySelectorAll(TagElement.selector)) {
      const ids = tag.getAttribute('data-value')?.split(',') ?? [];
      if (!ids.every((id) => this.ids.has(id))) tag.replaceWith(...tag.childNodes);
    }
    for (const each of [copy, ...copy.querySelectorAll('*')]) {
      for (const { name, value } of each.attributes) {
        const words = value.match(/[\w-]{16,}/g) ?? [];
        for (const word of words) await this.bringAlong(word, path);
        if (words.length)
          each.setAttribute(
            name,
            value.replace(/[\w-]{16,}/g, (word) => this.ids.get(word) ?? word),
          );
      }
    }
    return copy;
  }

  /** A comment that goes on behind the copy ends with it; one that began before is another thread. */
  private endComments(copy: Element): void {
    const { commentsManager: markers } = this.annotator;
    const find = (start: boolean) =>
      new Map(Array.from(copy.querySelectorAll(markers.makeSelector({ start })), (each) => [markers.getId(each), each]));
    const [starts, ends] = [find(true), find(false)];
    for (const [id, end] of ends) if (!starts.has(id)) end.remove();
    for (const [id] of starts) if (!ends.has(id)) markers.insertEnd(blocksIn(copy).at(-1)!, { guid: id }, Infinity);
  }

  private async bringAlong(id: string, path: string): Promise<void> {
    const { authorsManager, commentsManager } = this.annotator;
    const suggestion = this.suggestions.get(id);
    if (suggestion) {
      const author = authorsManager.ensureAuthor(suggestion.author.name);
      this.ids.set(suggestion.author.uuid, author.uuid);
      const suggestions = await this.target.getSuggestions();
      if (!suggestions.some(({ guid }) => guid === id)) suggestions.push({ ...suggestion, author, locator: { path } });
    }
    const thread = this.threads.get(id);
    if (thread && !commentsManager.findThread(id)) {
      const comments = thread.comments.map((comment) => ({ ...comment, author: authorsManager.ensureAuthor(comment.author.name) }));
      commentsManager.threads.push({ ...thread, comments, locator: { path } });
    }
    for (const name of ['index.json', 'original']) {
      const [file, known] = [this.reviewed, this.target].map(({ zipObj }) => zipObj.file(`${entryFolders.media}/${id}/${name}`));
      if (file && !known) this.target.setFile(file.path, await file.bytes());
    }
  }
}

const blocksIn = (element: Element): Element[] => {
  const blocks = listBlocks(element);
  return blocks.length ? blocks : [element];
};

/** The largest elements in which all text is new: a paragraph, an item of a list, a whole table. */
function findWhole(parent: Element, added: Added): Element[] {
  return [...parent.children].flatMap((child) => {
    const texts = blocksIn(child).filter((block) => blockText(block).trim());
    if (!texts.some((block) => added.has(block))) return [];
    return texts.every((block) => added.has(block)) ? child : findWhole(child, added);
  });
}

/** As deep in the target as the element is in the reviewed document, so that items come into lists. */
function findCounterpart(
  element: Element,
  path: string,
  mapper: RevisionMapper,
  isFirst: boolean,
): { path: string; element: Element } | undefined {
  const all = listBlocks(element.ownerDocument.body);
  const blocks = blocksIn(element);
  for (const block of isFirst ? blocks : blocks.reverse()) {
    const place = mapper.mapPath({ path, index: all.indexOf(block) });
    if (!place) continue;
    let found: Element | null = mapper.tgtContents[place.tgt]!.block;
    for (let node = block; found && node !== element; node = node.parentElement!) found = found.parentElement;
    if (found?.parentElement?.localName === element.parentElement!.localName) return { path: place.path, element: found };
  }
  return undefined;
}

/** From the beginning of an element to a place in it, or from there to its end. */
function textBetween(from: Element, to: Element): string {
  const range = from.ownerDocument.createRange();
  if (from.contains(to)) range.setStart(from, 0);
  else range.setStartAfter(from);
  if (from.contains(to)) range.setEndBefore(to);
  else range.setEnd(to, to.childNodes.length);
  return range.toString();
}
