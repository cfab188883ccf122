/**
 * Carries markers through copy, cut, drag and paste, and through our own copies of content.
 * Copied content holds an empty element at each end of a marker; once inserted, markers take their place.
 */
import {
  ClipboardPipeline,
  Plugin,
  priorities,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
  type ModelSelection,
  type ModelWriter,
} from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { removeTableLines, tableLineKind } from '../collab/table-lines.ts';
import { MARKER_PLACEHOLDER } from '../marker-names.ts';
import { changeCopy } from '../fields/change-copy.ts';
import { copyRange, type Sign } from './copy-range.ts';

export type MarkerBehavior = 'keep' | 'removeContent' | 'discard';

export interface MarkerConfig {
  /** Matches names that begin with it and ":". */
  readonly prefix: string;
  readonly behavior: MarkerBehavior;
  /** Gives the pasted marker's name, or null to drop it. */
  readonly onRestoreMarker?: (oldName: string) => string | null;
}

const VIEW_NAME = 'markerplaceholder';

type GetAction = (markerName: string) => MarkerBehavior;

export class MarkerPlaceholders extends Plugin {
  static get pluginName() {
    return 'MarkerPlaceholders' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  readonly markerConfigs: MarkerConfig[] = [];

  init(): void {
    const { conversion, model } = this.editor;
    model.schema.register(MARKER_PLACEHOLDER, {
      allowIn: ['$root', '$block', '$container'],
      allowAttributes: ['whichEnd', 'markerName'],
      isInline: true,
    });
    conversion.for('upcast').elementToElement({
      view: VIEW_NAME,
      model: (view, { writer }) =>
        writer.createElement(MARKER_PLACEHOLDER, {
          whichEnd: view.getAttribute('data-which-end'),
          markerName: view.getAttribute('data-marker-name'),
        }),
    });
    conversion.for('downcast').elementToElement({
      model: MARKER_PLACEHOLDER,
      view: (item, { writer }) =>
        writer.createEmptyElement(VIEW_NAME, {
          'data-which-end': item.getAttribute('whichEnd'),
          'data-marker-name': item.getAttribute('markerName'),
        }),
    });
    this.carryThroughClipboard();
    model.document.registerPostFixer((writer) => this.removeStrays(writer));
  }

  addMarkerConfig(config: MarkerConfig): void {
    this.markerConfigs.push(config);
  }
  getMarkerConfig(markerName: string): MarkerConfig | undefined {
    return this.markerConfigs.find(({ prefix }) => markerName.startsWith(`${prefix}:`));
  }
  getCopyCutMarkerAction(markerName: string): MarkerBehavior {
    return this.getMarkerConfig(markerName)?.behavior ?? 'discard';
  }

  getSelectedContentWithPlaceholders(
    range: ModelRange,
    action: GetAction = (name) => this.getCopyCutMarkerAction(name),
  ): ModelDocumentFragment {
    return changeCopy((writer) => this.copy(writer, range, action));
  }

  /** The copy's own marker list holds the kept markers. */
  getSelectedContentWithMarkers(range: ModelRange, action?: GetAction): ModelDocumentFragment {
    return this.recordMarkers(this.getSelectedContentWithPlaceholders(range, action));
  }

  /** Puts markers into the copy's own list, in place of their placeholders. */
  recordMarkers(copy: ModelDocumentFragment): ModelDocumentFragment {
    changeCopy((writer) => {
      for (const [name, kept] of takeOut(writer, placeholdersIn(writer.createRangeIn(copy)))) copy.markers.set(name, kept);
    });
    return copy;
  }

  /** The other way round: a copy to be inserted, with placeholders for the markers in the fragment's list. */
  copyWithPlaceholders(fragment: ModelDocumentFragment, isKept: (markerName: string) => boolean): ModelDocumentFragment {
    return changeCopy((writer) => {
      const kept = Array.from(fragment.markers).filter(([name]) => isKept(name));
      return copyRange(
        writer,
        writer.createRangeIn(fragment),
        kept.flatMap(([name, range]) => signsOf(writer, name, range)),
      );
    });
  }

  /** A marker nobody here knows is dropped: its comment or source belongs to another document. */
  restoreMarkers(range: ModelRange): void {
    this.editor.model.change((writer) => {
      for (const [oldName, kept] of takeOut(writer, placeholdersIn(range))) {
        const config = this.getMarkerConfig(oldName);
        if (config?.behavior !== 'keep') continue;
        const name = config.onRestoreMarker ? config.onRestoreMarker(oldName) : oldName;
        if (!name || this.editor.model.markers.has(name)) continue;
        writer.addMarker(name, { range: kept, usingOperation: true, affectsData: true });
      }
    });
  }

  /** What a marker covers only in part is left out as far as it is copied; to be kept, a marker must lie inside as a whole. */
  private copy(writer: ModelWriter, range: ModelRange, action: GetAction): ModelDocumentFragment {
    const signs: Sign[] = [];
    const removed = new Set<string>();
    for (const marker of this.editor.model.markers.getMarkersIntersectingRange(range)) {
      const { name } = marker;
      const behavior = action(name);
      const covered = marker.getRange().getIntersection(range);
      if (behavior === 'removeContent') removed.add(name);
      else if (behavior !== 'keep' || !covered?.isEqual(marker.getRange())) continue;
      if (!covered) continue;
      signs.push(...signsOf(writer, name, covered));
    }
    const copy = copyRange(writer, range, signs);
    const doomed = placeholdersIn(writer.createRangeIn(copy)).filter((item) => removed.has(nameOf(item)));
    const outermost: ModelRange[] = [];
    for (const part of takeOut(writer, doomed).values()) {
      // deleted text in a cell of a deleted table goes with the table
      if (outermost.length && part.containsRange(outermost.at(-1)!, true)) outermost.pop();
      const last = outermost.at(-1);
      if (last?.containsRange(part, true)) continue;
      // what several authors deleted side by side goes as one
      if (last?.end.isEqual(part.start) && !tableLineKind(last) && !tableLineKind(part))
        outermost.splice(-1, 1, writer.createRange(last.start, part.end));
      else outermost.push(part);
    }
    for (const part of outermost.reverse())
      if (tableLineKind(part)) removeTableLines(this.editor, part);
      else removeContent(writer, part);
    return copy;
  }

  /** The engine asks for the selected content while it handles these events. */
  private carryThroughClipboard(): void {
    const { editing, model, plugins } = this.editor;
    const copy = (event: { stop(): void; return?: unknown }, [selection]: [ModelSelection]) => {
      this.stopListening(model, 'getSelectedContent', copy as never);
      const range = selection.getFirstRange();
      if (!range || range.isCollapsed) return;
      event.stop();
      event.return = this.getSelectedContentWithPlaceholders(range);
    };
    for (const name of ['copy', 'cut', 'dragstart'] as const) {
      const arm = () => this.markerConfigs.length && this.listenTo(model, 'getSelectedContent', copy as never, { priority: 'high' });
      this.listenTo(editing.view.document, name, arm, { priority: priorities.low + 1 });
      this.listenTo(editing.view.document, name, () => this.stopListening(model, 'getSelectedContent', copy as never), {
        priority: priorities.low - 1,
      });
    }
    // after the tags of the pasted content have been seen to
    this.listenTo(
      plugins.get(ClipboardPipeline),
      'contentInsertion',
      (_event, { resultRange }: { resultRange?: ModelRange }) => resultRange && this.restoreMarkers(resultRange),
      { priority: priorities.lowest - 2 },
    );
  }

  private removeStrays(writer: ModelWriter): boolean {
    const { model } = this.editor;
    const strays: ModelElement[] = [];
    for (const change of model.document.differ.getChanges())
      if (change.type === 'insert' && change.name !== '$text')
        strays.push(...placeholdersIn(writer.createRange(change.position, change.position.getShiftedBy(change.length))));
    for (const stray of strays) writer.remove(stray);
    return strays.length > 0;
  }
}

const nameOf = (placeholder: ModelElement): string => placeholder.getAttribute('markerName') as string;

function signsOf(writer: ModelWriter, markerName: string, range: ModelRange): Sign[] {
  return (['start', 'end'] as const).map((whichEnd) => ({
    position: range[whichEnd],
    createElement: () => writer.createElement(MARKER_PLACEHOLDER, { whichEnd, markerName }),
  }));
}

function placeholdersIn(range: ModelRange): ModelElement[] {
  return [...range.getItems()].filter((item): item is ModelElement => item.is('element', MARKER_PLACEHOLDER));
}

/** Removes the placeholders and gives, by marker name, the range between each two. */
function takeOut(writer: ModelWriter, placeholders: readonly ModelElement[]): Map<string, ModelRange> {
  const ends = new Map<string, Partial<Record<'start' | 'end', ModelPosition>>>();
  for (const placeholder of placeholders) {
    const position = writer.createPositionBefore(placeholder);
    writer.remove(placeholder);
    ends.set(nameOf(placeholder), { ...ends.get(nameOf(placeholder)), [placeholder.getAttribute('whichEnd') as 'start']: position });
  }
  const ranges = new Map<string, ModelRange>();
  for (const [name, { start, end }] of ends) {
    if (start && end && !end.isBefore(start)) ranges.set(name, writer.createRange(start, end));
    else captureException('Clipboard plugins cannot process unmatched marker placeholder data', { name });
  }
  return ranges;
}

function removeContent(writer: ModelWriter, range: ModelRange): void {
  const [first, last] = [range.start.parent, range.end.parent];
  writer.remove(range);
  if (first !== last && first.is('element') && first.nextSibling === last) writer.merge(writer.createPositionAfter(first));
}
