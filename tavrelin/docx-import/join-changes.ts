/**
 * Word marks the end of each paragraph and each row of a table as inserted or deleted by itself. Here one change goes on over all of them,
 * and takes in the text between.
 */
import { textNodes } from '../common/text/text-nodes.ts';
import type { StoredSuggestion } from '../document-services/base/stored-annotations.ts';
import { hasWords, type DocxAnnotationImporter, type PlacedAnnotation } from './docx-annotation-importer.ts';
import type { ChangedRow } from './word/word-tables.ts';

const TEXTS = 'p, h2, h3, h4';

interface Change {
  readonly suggestion: StoredSuggestion;
  /** Elements where its text begins and ends. */
  start?: Element;
  end?: Element;
  /** Those that come or go as a whole, one below the other. */
  readonly rows: HTMLTableRowElement[];
  /** What it has become a part of. */
  whole?: Change;
}

/** Run it when no paragraph moves any more. */
export async function joinChanges(importer: DocxAnnotationImporter): Promise<void> {
  const { annotations, changedRows, qvZip } = importer;
  for (const { type, locator } of annotations) if (type !== 'comment') keepBlanks(textNodes(locator.block!));
  if (!changedRows.length && !annotations.some(({ takesBreak }) => takesBreak)) return;
  const joiner = new ChangeJoiner(importer, await qvZip.getSuggestions());
  for (const { path } of await qvZip.getDocumentMap()) {
    const { body } = await qvZip.loadHtml(path);
    joiner.findMarkers(body);
    for (const row of changedRows) if (body.contains(row.row)) joiner.addRow(row, path);
  }
  joiner.joinTextsInRows();
  for (const annotation of annotations) if (annotation.takesBreak) joiner.joinOverBreak(annotation);
  joiner.finish();
}

class ChangeJoiner {
  private readonly importer: DocxAnnotationImporter;
  private readonly suggestions: StoredSuggestion[];
  /** Those of the Word file, by guid. */
  private readonly changes: ReadonlyMap<string, Change>;
  private readonly byStart = new Map<Node, Change>();
  /** One author may have inserted the row, and another deleted it. */
  private readonly byRow = new Map<Element | null, readonly Change[]>();
  private readonly gone = new Set<StoredSuggestion>();

  constructor(importer: DocxAnnotationImporter, suggestions: StoredSuggestion[]) {
    this.importer = importer;
    this.suggestions = suggestions;
    const imported = new Set(importer.annotations.map(({ guid }) => guid));
    const changes = suggestions.filter(({ guid }) => imported.has(guid)).map((suggestion): Change => ({ suggestion, rows: [] }));
    this.changes = new Map(changes.map((change) => [change.suggestion.guid, change]));
  }

  findMarkers(body: Element): void {
    const { insertionsManager: markers } = this.importer; // those of both kinds look alike
    for (const marker of body.querySelectorAll(markers.makeSelector())) {
      const change = this.changes.get(markers.getId(marker).split(':')[0]!);
      if (!change) continue;
      if (markers.isStartMarker(marker)) this.byStart.set((change.start = marker), change);
      else change.end = marker;
    }
  }

  addRow({ row, change }: ChangedRow, path: string): void {
    const { author, timestamp } = this.importer.prepOoxAnnotation(change, { path });
    const guid = this.importer.insertionsManager.makeGUID();
    const suggestion = { guid, locator: { path }, author, timestamp, type: change.type, hasComments: false, attributes: {} };
    const added: Change = { suggestion, rows: [] };
    const whole = this.findRows(row.previousElementSibling, added) ?? added;
    if (whole === added) this.suggestions.push(suggestion);
    whole.rows.push(row);
    this.byRow.set(row, [...(this.byRow.get(row) ?? []), whole]);
  }
  private findRows(row: Element | null | undefined, like: Change): Change | undefined {
    return this.byRow.get(row ?? null)?.find((change) => isSameKind(change, like));
  }

  joinTextsInRows(): void {
    for (const change of this.byStart.values()) {
      const rows = this.findRows(change.start!.closest('tr'), change);
      if (!rows) continue;
      this.remove(change);
      change.whole = rows;
    }
  }

  joinOverBreak(annotation: PlacedAnnotation): void {
    const change = this.findWhole(annotation);
    const block = annotation.locator.block!;
    if (!change?.end || !block.contains(change.end)) return; // in a table that is changed as a whole
    const tables: Change[] = [];
    let next = block.nextElementSibling;
    for (; next instanceof HTMLTableElement; next = next.nextElementSibling) {
      const table = this.findRows(next.rows[0], change);
      if (table?.rows.length !== next.rows.length) break;
      tables.push(table);
    }
    if (next?.matches(TEXTS)) {
      for (const table of tables) this.join(change, table);
      keepEdges(block, next);
      next.prepend(change.end);
      this.continue(change, next);
    } else if (!hasWords(annotation) && block.contains(change.start!)) this.remove(change);
    else takeBreakBefore(change);
  }

  /** With what begins before all text of the paragraph. */
  private continue(change: Change, block: Element): void {
    let node = block.firstChild;
    const isNext = (found: Change | undefined) => found && isSameKind(found, change);
    while (node && !isNext(this.byStart.get(node)))
      node = /^(?:suggestion|comment-(?:start|end))$/i.test(node.nodeName) ? node.nextSibling : null;
    const next = node && this.byStart.get(node);
    if (!next) return;
    change.end!.remove();
    next.start!.remove();
    change.end = next.end!;
    change.end.id = change.start!.id;
    this.join(change, next);
  }

  private join(change: Change, part: Change): void {
    part.whole = change;
    this.gone.add(part.suggestion);
  }
  private remove({ start, end, suggestion }: Change): void {
    start!.remove();
    end!.remove();
    this.gone.add(suggestion);
  }
  private findWhole({ guid }: PlacedAnnotation): Change | undefined {
    let change = this.changes.get(guid);
    while (change?.whole) change = change.whole;
    return change;
  }

  finish(): void {
    const { annotations, insertionsManager: markers } = this.importer;
    for (const { suggestion, rows } of new Set([...this.byRow.values()].flat())) {
      if (this.gone.has(suggestion)) continue;
      const name = `${suggestion.type}:${markers.getMarkerId(suggestion)}`;
      addName(rows[0]!, 'data-suggestion-start-before', name);
      addName(rows.at(-1)!, 'data-suggestion-end-after', name);
    }
    this.suggestions.splice(0, Infinity, ...this.suggestions.filter((suggestion) => !this.gone.has(suggestion)));
    const joined = annotations.map((annotation) => ({
      ...annotation,
      guid: this.findWhole(annotation)?.suggestion.guid ?? annotation.guid,
    }));
    const worded = new Set(joined.filter(hasWords).map(({ guid }) => guid));
    // what is inserted behind a new break stands for both
    const isPart = (each: PlacedAnnotation) => each.type === 'insertion' && !hasWords(each) && worded.has(each.guid);
    const marks = Map.groupBy(joined.filter(isPart), ({ guid }) => guid);
    const whole = joined
      .filter((each) => !isPart(each))
      .map((each) => {
        const own = marks.get(each.guid) ?? [];
        marks.delete(each.guid);
        return { ...each, selector: [each, ...own].map(({ selector }) => selector).join() };
      });
    annotations.splice(0, Infinity, ...whole);
  }
}

const isSameKind = ({ suggestion: one }: Change, { suggestion: other }: Change): boolean =>
  one.type === other.type && one.author.uuid === other.author.uuid;

/** The last paragraphs of a text come or go as a whole: of the breaks, the one before them is changed. */
function takeBreakBefore({ start, end }: Change): void {
  const first = start!.parentElement!;
  const previous = first.previousElementSibling;
  const range = first.ownerDocument.createRange();
  range.setStart(first, 0);
  range.setEndBefore(start!);
  const before = range.toString();
  range.selectNodeContents(end!.parentElement!);
  range.setStartAfter(end!);
  if (!previous?.matches(TEXTS) || before || range.toString()) return;
  keepEdges(previous, first);
  previous.append(start!);
}

function addName(row: Element, attribute: string, name: string): void {
  const others = row.getAttribute(attribute);
  row.setAttribute(attribute, others ? `${others},${name}` : name);
}

/** HTML makes one of two blanks, but a change that stands between them may go with its own. */
function keepBlanks(nodes: readonly Text[]): void {
  let before = '';
  for (const node of nodes) {
    if (before.endsWith(' ')) node.data = node.data.replace(/^ /, '\u00a0');
    before = node.data || before;
  }
}

/** HTML has no blanks at the edges of a paragraph, but what stands on both sides of the break may become one text. */
export function keepEdges(block: Element, next: Element): void {
  const last = textNodes(block).findLast(({ data }) => data);
  const first = textNodes(next).find(({ data }) => data);
  if (last) last.data = last.data.replace(/ $/, '\u00a0');
  if (first) first.data = first.data.replace(/^ /, '\u00a0');
}
