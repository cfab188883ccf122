/** Lays a method out as a column of numbered steps, on further sheets if need be, with the descriptions of the figure. Records no undo steps. */
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import { flowchartPlaceholders, type FlowchartItem, type FlowchartSpec } from './diagram-text.ts';
import type { Figure } from './figure.ts';
import { addArrows } from './flowchart-arrows.ts';
import { layOutPages, lettersOf } from './flowchart-pages.ts';
import type { DocumentPart } from './parts-service.ts';

/** `addToExisting`: only steps and links, no routine and no descriptions. */
export function generateFlowchartOnFigure(figure: Figure, { items, purpose }: FlowchartSpec, addToExisting = false): void {
  // Checked before anything is added, so the figure is unchanged when this throws.
  if (!items.length) throw new Error('A flowchart needs steps');
  figure.canvas.withPaper(() => {
    const routine = addToExisting ? undefined : addRoutine(figure);
    const steps = items.map((item) => addStep(figure, item));
    // All steps start on the first figure, and paging then moves those that don't fit. Letters and
    // arrows have to wait for it, because both depend on the page each step ended up on.
    const pages = layOutPages(figure, items, steps, routine);
    const letters = lettersOf(pages);
    for (const page of pages) page.figure.canvas.withPaper(() => addArrows(page, letters));
    if (routine) describe(figure, figure.service.partForCell(routine)!, items, steps, purpose);
  });
}

/** Its number is that of the figure. */
function addRoutine(figure: Figure): ElementCell {
  const { canvas, partSeries } = figure;
  if (partSeries) partSeries.hasFigurePart = true;
  const label = createElementForShape('numberLabel', { position: { x: canvas.width, y: 0 } });
  const cell = figure.addCell(label, { partName: 'routine' }) as ElementCell;
  // Snapping takes the cell that addCell returned, so the label starts at the top right corner and
  // is moved only once it is in the figure.
  canvas.snapToCanvas(cell, { margin: 20 });
  return cell;
}

function addStep(figure: Figure, { $label, shape = 'flowchartRectangle', partName = 'block' }: FlowchartItem): ElementCell {
  const step = figure.addCell(createElementForShape(shape, { label: '' }), { partName }) as ElementCell;
  // The outer HTML keeps the label's own element around its words.
  step.label = $label.outerHTML;
  return step;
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
  // Items without a description give no sentence but still count in the index, so steps[index]
  // remains the step of this item: if only item 1 lacks one, item 2 is still paired with steps[2].
  const sentences = items.flatMap(({ $desc }, index) => {
    if (!$desc) return [];
    // The placeholders are replaced in a copy, so the item's own description keeps them.
    const text = $desc.cloneNode(true) as Element;
    const step = figure.service.partForCell(steps[index]!);
    // Each placeholder needs a tag of its own, since a node can stand in only one place and would
    // be moved out of the previous one. A step without a part leaves its placeholders in the text.
    for (const place of text.querySelectorAll(`.${flowchartPlaceholders.step}`)) if (step) place.replaceWith(tagHtml(step));
    for (const place of text.querySelectorAll(`.${flowchartPlaceholders.routine}`)) place.replaceWith(tagHtml(routine));
    return text.innerHTML;
  });
  // With no descriptions at all this still overwrites the old text, with an empty paragraph.
  figure.detailedDescription = `<p>${sentences.join(' ')}</p>`;
}
