/** Lays a method out as a column of numbered steps, with the descriptions of the figure. Records no undo steps. */
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { textParagraph } from '../../common/html-text.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import { flowchartPlaceholders, type FlowchartItem, type FlowchartSpec } from './diagram-text.ts';
import type { Figure } from './figure.ts';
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
    const steps = addSteps(figure, items);
    addArrows(figure, items, steps);
    if (routine) describe(figure, routine, items, steps, purpose);
  });
}

/** Its number is that of the figure. */
function addRoutine(figure: Figure): DocumentPart {
  const { canvas, partSeries, service } = figure;
  if (partSeries) partSeries.hasFigurePart = true;
  const label = createElementForShape('numberLabel', { position: { x: canvas.width, y: 0 } });
  const cell = figure.addCell(label, { partName: 'routine' });
  canvas.snapToCanvas(cell, { margin: 20 });
  return service.partForCell(cell)!;
}

function addSteps(figure: Figure, items: readonly FlowchartItem[]): ReadonlyMap<string, ElementCell> {
  const { canvas } = figure;
  const width = flowchartColumnWidth(items.map(({ $label }) => $label.textContent)) * pixelsPerCm;
  const x = (canvas.width - width) / 2;
  let y = pixelsPerCm;
  const steps = items.map(({ id, $label, shape = 'flowchartRectangle', partName = 'block' }) => {
    const model = createElementForShape(shape, { label: '', position: { x, y }, size: { width: 100, height: 10 } });
    const step = figure.addCell(model, { partName }) as ElementCell;
    step.label = $label.outerHTML;
    step.resize(width, 10);
    canvas.autosizeElement(step, 'vertical');
    step.resize(width, Math.max(step.size.height, MINIMUM_HEIGHT * pixelsPerCm));
    y += step.size.height + Math.round(GAP * pixelsPerCm);
    return [id, step] as const;
  });
  return new Map(steps);
}

function addArrows(figure: Figure, items: readonly FlowchartItem[], steps: ReadonlyMap<string, ElementCell>): void {
  for (const { id, outgoing = [] } of items)
    for (const { end, text = '', stroke = 'solid', linkStart = 'none', linkEnd = 'arrow' } of outgoing) {
      const target = steps.get(end);
      figure.addLink(
        {
          source: { id: steps.get(id)!.id },
          ...(target && { target: { id: target.id } }),
          label: textParagraph(text),
          strokeStyle: stroke,
          linkStart,
          linkEnd,
        },
        { addToPart: false },
      );
    }
}

function describe(
  figure: Figure,
  routine: DocumentPart,
  items: readonly FlowchartItem[],
  steps: ReadonlyMap<string, ElementCell>,
  purpose: string | undefined,
): void {
  const by = purpose ? `<span> ${purpose}</span>` : '';
  figure.briefDescription = `<p>${tagHtml(figure).outerHTML} illustrates a ${tagHtml(routine).outerHTML}${by} in accordance with one embodiment.</p>`;
  const sentences = items.flatMap(({ id, $desc }) => {
    if (!$desc) return [];
    const text = $desc.cloneNode(true) as Element;
    const step = figure.service.partForCell(steps.get(id)!);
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
