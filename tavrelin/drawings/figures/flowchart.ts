/** Lays a method out as a column of numbered steps, with the descriptions of the figure. Records no undo steps. */
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import { flowchartPlaceholders, type FlowchartItem, type FlowchartSpec } from './diagram-text.ts';
import type { Figure } from './figure.ts';
import { addArrows, leavesSideways, roomForWords } from './flowchart-arrows.ts';
import type { DocumentPart } from './parts-service.ts';

/** Centimetres. Texts are estimated, not measured: the width is chosen before anything is drawn. */
const LETTER_WIDTH = 0.225;
const LINE_HEIGHT = 0.556;
const PADDING = 0.16;
const GAP = 0.5;
const MINIMUM_HEIGHT = 0.75;
const columnWidths = [6, 7, 8, 9, 10, 11, 12, 13];
const MOST_HEIGHT = 15;

/** `addToExisting`: only steps and links, no routine and no descriptions. */
export function generateFlowchartOnFigure(figure: Figure, { items, purpose }: FlowchartSpec, addToExisting = false): void {
  if (!items.length) throw new Error('A flowchart needs steps');
  figure.canvas.withPaper(() => {
    const routine = addToExisting ? undefined : addRoutine(figure);
    const steps = addSteps(figure, items, routine);
    addArrows(figure, items, steps);
    if (routine) describe(figure, figure.service.partForCell(routine)!, items, steps, purpose);
  });
}

/** Its number is that of the figure. */
function addRoutine(figure: Figure): ElementCell {
  const { canvas, partSeries } = figure;
  if (partSeries) partSeries.hasFigurePart = true;
  const label = createElementForShape('numberLabel', { position: { x: canvas.width, y: 0 } });
  const cell = figure.addCell(label, { partName: 'routine' }) as ElementCell;
  canvas.snapToCanvas(cell, { margin: 20 });
  return cell;
}

function addSteps(figure: Figure, items: readonly FlowchartItem[], routine: ElementCell | undefined): readonly ElementCell[] {
  const { canvas } = figure;
  const width = flowchartColumnWidth(items.map(({ $label }) => $label.textContent)) * pixelsPerCm;
  const x = (canvas.width - width) / 2;
  const gap = Math.round(GAP * pixelsPerCm);
  // the number of the routine stands at the top, on the right
  const isFree = !routine || (x + width < routine.position.x && !leavesSideways(items[0]!, items[1]));
  let y = isFree ? pixelsPerCm : routine.position.y + routine.size.height + gap;
  return items.map((item, index) => {
    const { $label, shape = 'flowchartRectangle', partName = 'block' } = item;
    const model = createElementForShape(shape, { label: '', position: { x, y }, size: { width: 100, height: 10 } });
    const step = figure.addCell(model, { partName }) as ElementCell;
    step.label = $label.outerHTML;
    step.resize(width, 10);
    canvas.autosizeElement(step, 'vertical');
    step.resize(width, Math.max(step.size.height, MINIMUM_HEIGHT * pixelsPerCm));
    y += step.size.height + Math.max(gap, roomForWords(item, items[index + 1], canvas.drawingTextStyles.cell.fontSize));
    return step;
  });
}

function describe(
  figure: Figure,
  routine: DocumentPart,
  items: readonly FlowchartItem[],
  steps: readonly ElementCell[],
  purpose: string | undefined,
): void {
  const by = purpose ? `<span> ${purpose}</span>` : '';
  figure.briefDescription = `<p>${tagHtml(figure).outerHTML} illustrates a ${tagHtml(routine).outerHTML}${by} in accordance with one embodiment.</p>`;
  const sentences = items.flatMap(({ $desc }, index) => {
    if (!$desc) return [];
    const text = $desc.cloneNode(true) as Element;
    const step = figure.service.partForCell(steps[index]!);
    for (const place of text.querySelectorAll(`.${flowchartPlaceholders.step}`)) if (step) place.replaceWith(tagHtml(step));
    for (const place of text.querySelectorAll(`.${flowchartPlaceholders.routine}`)) place.replaceWith(tagHtml(routine));
    return text.innerHTML;
  });
  figure.detailedDescription = `<p>${sentences.join(' ')}</p>`;
}

/** The narrowest with which the steps fit on a page and have few lines. In centimetres. */
export function flowchartColumnWidth(labels: readonly string[]): number {
  const scores = columnWidths.map((width) => {
    const lines = labels.map((label) => countLines(label, width));
    const height = lines.reduce((sum, count) => sum + LINE_HEIGHT * count + PADDING + GAP, 0);
    return Math.max(0, height - MOST_HEIGHT) + lines.reduce((sum, count) => sum + Math.max(0, count - 3), 0);
  });
  return columnWidths[scores.indexOf(Math.min(...scores))]!;
}

function countLines(label: string, width: number): number {
  let lines = 1;
  let used = 0;
  for (const { length } of label.trim().split(/\s+(?=.*\w)/)) {
    const needed = length * LETTER_WIDTH;
    if (used && used + needed > width) {
      lines++;
      used = 0;
    }
    used += needed + LETTER_WIDTH;
  }
  return lines;
}
