/**
 * Turns the markers of suggestions into Word's tracked changes, paragraph by paragraph. A change may go on over many paragraphs, and
 * changes of two authors may overlap in any way: what both touched is an insertion that holds a deletion.
 */
import { renameText } from '../../docx-library/annotations/accept-changes.ts';
import type { TrackChangesAnnotator } from '../../docx-library/annotations/track-changes-annotator.ts';
import { findChildByTag, findDescendantByTags, isProperties, ooxmlEl } from '../../docx-library/ooxml-functions.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import type { SuggestionRecord } from '../../editor/annotations/annotation-records.ts';
import { markerGroups } from '../../editor/marker-names.ts';
import { isMarkerElement, KELVO_MARKER, readMarkerAttributes } from '../kelvo-marker.ts';

interface Change {
  readonly name: string;
  readonly type: 'ins' | 'del';
  /** The paragraph whose break stays. */
  readonly kept: Element | undefined;
  /** A new element or mark of this change. */
  make(): Element;
}

const holdsChanges = /^(?:hyperlink|fldSimple|ins)$/;
const hasOwnMarkers = (item: Element): boolean => holdsChanges.test(item.localName) && !!item.querySelector(KELVO_MARKER);

export class TrackedChangesWriter {
  private readonly suggestions: ReadonlyMap<string, SuggestionRecord>;
  private readonly annotators: ReadonlyMap<string, TrackChangesAnnotator>;
  /** In the order in which they began. */
  private open: readonly Change[] = [];
  /** Takes in the next runs, too. */
  private current: { readonly outer: Element; readonly inner: Element } | undefined;
  /** All that take in the break, by paragraph. */
  private readonly changedBreaks = new Map<Element, readonly Change[]>();
  /** The paragraph before a table. Its break is changed only by what reaches into the text behind the table. */
  private beforeTable: Element | undefined;

  /** Suggestions by id, annotators by the id of their author. */
  constructor(suggestions: ReadonlyMap<string, SuggestionRecord>, annotators: ReadonlyMap<string, TrackChangesAnnotator>) {
    this.suggestions = suggestions;
    this.annotators = annotators;
  }

  /** For all paragraphs in the order of the document. */
  trackChangesIn(paragraph: Element): void {
    const container = findDescendantByTags(paragraph, 'w:sdt', 'w:sdtContent') ?? paragraph;
    if (this.beforeTable && this.beforeTable.closest('*|tbl') === paragraph.closest('*|tbl')) {
      const reaching = new Set([...this.open.map(({ type }) => type), ...this.typesBegunBefore(container)]);
      const changes = this.changedBreaks.get(this.beforeTable)!;
      this.markBreak(
        this.beforeTable,
        changes.filter(({ type }) => reaching.has(type)),
      );
      this.beforeTable = undefined;
    }
    this.current = undefined;
    const closing = this.track(container);
    // the last paragraph of a Word section holds its page format, and must stay
    if (this.open.length && !findDescendantByTags(paragraph, 'w:pPr', 'w:sectPr')) {
      const isBeforeTable = paragraph.nextElementSibling?.localName === 'tbl';
      const changes = isBeforeTable ? this.open : this.open.filter(({ kept }) => kept !== container);
      this.changedBreaks.set(paragraph, changes);
      if (isBeforeTable) this.beforeTable = paragraph;
      else this.markBreak(paragraph, changes);
    }
    for (const name of closing) this.close(name);
  }

  /** After all paragraphs: of which a change takes every break, that row or cell comes or goes as a whole. */
  trackTableLines(): void {
    const tables = new Set([...this.changedBreaks.keys()].flatMap((paragraph) => paragraph.closest('*|tbl') ?? []));
    for (const table of tables) {
      /** By grid column. */
      const above = new Map<number, readonly Change[]>();
      for (const row of table.querySelectorAll(':scope > *|tr')) {
        const changes = this.changesOf(row);
        if (changes.length) ensureFirst(row, 'trPr').append(...changes.map((change) => change.make()));
        let column = 0;
        for (const cell of row.querySelectorAll(':scope > *|tc')) {
          const ofThisCell = isCovered(cell) ? (above.get(column) ?? []) : this.changesOf(cell);
          above.set(column, ofThisCell);
          column += Number(findDescendantByTags(cell, 'w:tcPr', 'w:gridSpan')?.getAttribute('w:val') ?? 1);
          if (!changes.length) for (const change of ofThisCell) ensureFirst(cell, 'tcPr').append(ofCell(change.make()));
        }
      }
    }
  }
  private changesOf(line: Element): Change[] {
    const paragraphs = [...line.querySelectorAll('*|p')].filter((paragraph) => !isCovered(paragraph.closest('*|tc')!));
    const [first = [], ...others] = paragraphs.map((paragraph) => this.changedBreaks.get(paragraph) ?? []);
    return effective(first.filter((change) => others.every((changes) => changes.includes(change))));
  }

  private typesBegunBefore(container: Element): Change['type'][] {
    const starts = Array.from(container.children).filter(isMarkerElement).map(readMarkerAttributes);
    return starts.flatMap(({ startOrEnd, takesBreak, guid }) =>
      startOrEnd === 'start' && takesBreak ? (typeOf(this.suggestions.get(guid)) ?? []) : [],
    );
  }

  /** Gives the changes that end behind the paragraph's break. */
  private track(container: Element): string[] {
    const closing: string[] = [];
    for (const item of [...container.children]) {
      if (isMarkerElement(item)) {
        const { type, name, guid, startOrEnd, takesBreak, keepsBreak } = readMarkerAttributes(item);
        if (type !== markerGroups.suggestion) continue;
        item.remove();
        if (startOrEnd === 'start') this.begin(name, guid, keepsBreak ? container : undefined);
        else if (takesBreak) closing.push(name);
        else this.close(name);
      } else if (!isProperties(item) && (this.open.length || hasOwnMarkers(item))) this.wrap(item);
    }
    return closing;
  }

  private begin(name: string, guid: string, kept: Element | undefined): void {
    const suggestion = this.suggestions.get(guid);
    const annotator = suggestion && this.annotators.get(suggestion.author.uuid);
    if (!annotator) return;
    const type = typeOf(suggestion)!;
    this.setOpen([...this.open, { name, type, kept, make: () => annotator.makeAnnotation(type, suggestion.timestamp) }]);
  }
  private close(name: string): void {
    this.setOpen(this.open.filter((change) => change.name !== name));
  }
  private setOpen(open: readonly Change[]): void {
    this.open = open;
    this.current = undefined;
  }

  private wrap(item: Element): void {
    const { localName } = item;
    if (localName === 'del' || localName === 'moveFrom') return; // gone already
    if (holdsChanges.test(localName)) {
      // these hold changes, and never stand in one
      this.current = undefined;
      this.track(item);
      this.current = undefined;
      return;
    }
    if (!this.current) {
      const [outer, inner = outer] = effective(this.open).map((change) => change.make()) as [Element, Element?];
      if (inner !== outer) outer.append(inner);
      item.before(outer);
      this.current = { outer, inner };
    }
    const { inner } = this.current;
    inner.append(item);
    if (inner.localName !== 'del') return;
    for (const text of item.querySelectorAll('*|t')) if (text.tagName === 'w:t') text.replaceWith(renameText(text, 'delText'));
  }

  private markBreak(paragraph: Element, changes: readonly Change[]): void {
    if (!changes.length) return;
    const format = ensureFirst(paragraph, 'pPr');
    const mark = findChildByTag(format, 'w:rPr') ?? ooxmlEl('rPr');
    if (!mark.parentElement) insertInOrder(format, mark);
    for (const change of effective(changes)) if (!findChildByTag(mark, `w:${change.type}`)) insertInOrder(mark, change.make());
  }
}

const typeOf = (suggestion: SuggestionRecord | undefined): Change['type'] | undefined =>
  suggestion && (suggestion.type === 'insertion' ? 'ins' : 'del');

/** Word knows one insertion at a place, and one deletion in it. Of several within each other, the innermost counts. */
const effective = (open: readonly Change[]): Change[] =>
  (['ins', 'del'] as const).flatMap((type) => open.findLast((change) => change.type === type) ?? []);

/** By the cell above. */
function isCovered(cell: Element): boolean {
  const merge = findDescendantByTags(cell, 'w:tcPr', 'w:vMerge');
  return !!merge && merge.getAttribute('w:val') !== 'restart';
}

function ofCell(mark: Element): Element {
  const element = ooxmlEl(mark.localName === 'ins' ? 'cellIns' : 'cellDel');
  for (const attribute of mark.attributes) element.setAttributeNode(attribute.cloneNode() as Attr);
  return element;
}

function ensureFirst(parent: Element, name: string): Element {
  const known = findChildByTag(parent, `w:${name}`);
  if (known) return known;
  const added = ooxmlEl(name);
  parent.prepend(added);
  return added;
}
