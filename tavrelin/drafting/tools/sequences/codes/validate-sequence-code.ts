/** Checks a listing while it is typed. In nucleotides, blanks vanish as they come. Nothing is ever refused. */
import { Plugin, type Marker, type ModelElement, type ModelWriter } from 'ckeditor5';
import type { MoleculeType } from '../../../../document-services/references/sequence.ts';
import { codeMarkClasses, findCodeMarks, type CodeMarkGroup, type CodeRange } from './code-marks.ts';

const groups = Object.keys(codeMarkClasses) as CodeMarkGroup[];

export class ValidateSequenceCode extends Plugin {
  static get pluginName() {
    return 'ValidateSequenceCode' as const;
  }

  /** Without one, nothing is checked. */
  mode: MoleculeType | undefined;

  init(): void {
    const { conversion, model } = this.editor;
    for (const group of groups) {
      conversion.for('upcast').dataToMarker({ view: group });
      conversion.for('editingDowncast').markerToHighlight({ model: group, view: { classes: codeMarkClasses[group] } });
    }
    model.document.registerPostFixer((writer) => {
      const isChanged = model.document.differ.getChanges().length > 0; // otherwise only the caret has moved
      return isChanged && this.fix(writer);
    });
  }

  setCodeMode(moleculeType: MoleculeType): void {
    if (moleculeType === this.mode) return;
    this.mode = moleculeType;
    this.editor.model.enqueueChange({ isUndoable: false }, (writer) => void this.fix(writer));
  }

  private fix(writer: ModelWriter): boolean {
    const { mode } = this;
    const paragraph = this.editor.model.document.getRoot()!.getChild(0);
    if (!mode || !paragraph?.is('element', 'paragraph')) return false;
    const isShorter = mode !== 'PRT' && removeBlanks(writer, paragraph);
    const { text, offsetOf } = readText(paragraph);
    const marks = findCodeMarks(text, mode);
    const isMarked = groups.map((group) => {
      const ranges = marks[group].map(([start, end]): CodeRange => [offsetOf(start), offsetOf(end - 1) + 1]);
      return this.mark(writer, paragraph, group, ranges);
    });
    return isShorter || isMarked.includes(true);
  }

  /** A mark that lies inside a wanted range stays, and takes that range. */
  private mark(writer: ModelWriter, paragraph: ModelElement, group: CodeMarkGroup, ranges: readonly CodeRange[]): boolean {
    const missing = new Map(ranges.map((range) => [range[0], range]));
    const rangeOf = ([start, end]: CodeRange) =>
      writer.createRange(writer.createPositionAt(paragraph, start), writer.createPositionAt(paragraph, end));
    let isChanged = false;
    for (const marker of [...this.editor.model.markers.getMarkersGroup(group)]) {
      const [start, end] = placeOf(marker);
      const wanted = marker.getStart().parent === paragraph && end > start ? containing(ranges, start, end) : undefined;
      if (!wanted || !missing.delete(wanted[0])) writer.removeMarker(marker);
      else if (wanted[0] !== start || wanted[1] !== end) writer.updateMarker(marker, { range: rangeOf(wanted) });
      else continue;
      isChanged = true;
    }
    // without operations: the marks follow from the text, also from one that undo has brought back
    for (const range of missing.values())
      writer.addMarker(`${group}:${crypto.randomUUID()}`, { range: rangeOf(range), usingOperation: false, affectsData: false });
    return isChanged || missing.size > 0;
  }
}

const placeOf = (marker: Marker): CodeRange => [marker.getStart().offset, marker.getEnd().offset];

/** The ranges are in order and apart. */
function containing(ranges: readonly CodeRange[], start: number, end: number): CodeRange | undefined {
  let [low, high] = [0, ranges.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (ranges[middle]![1] <= start) low = middle + 1;
    else high = middle;
  }
  const range = ranges[low];
  return range && range[0] <= start && end <= range[1] ? range : undefined;
}

function removeBlanks(writer: ModelWriter, paragraph: ModelElement): boolean {
  const { text, offsetOf } = readText(paragraph);
  const blanks = [...text.matchAll(/\s+/g)].reverse();
  for (const { 0: run, index } of blanks)
    for (let at = index + run.length - 1; at >= index; at--) {
      const start = writer.createPositionAt(paragraph, offsetOf(at));
      writer.remove(writer.createRange(start, start.getShiftedBy(1)));
    }
  return blanks.length > 0;
}

/** The paragraph's letters, and where each stands: pictures and line breaks take up places too. */
function readText(paragraph: ModelElement): { text: string; offsetOf: (index: number) => number } {
  const pieces: { index: number; offset: number }[] = [];
  let text = '';
  for (const child of paragraph.getChildren()) {
    if (!child.is('$text')) continue;
    pieces.push({ index: text.length, offset: child.startOffset! });
    text += child.data;
  }
  const offsetOf = (index: number) => {
    const piece = pieces.findLast((other) => other.index <= index);
    return piece ? piece.offset + index - piece.index : 0;
  };
  return { text, offsetOf };
}
