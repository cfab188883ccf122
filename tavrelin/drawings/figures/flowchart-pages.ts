/**
 * A flowchart that is longer than its sheet goes on on others, whose figures are one group (1A, 1B). An arrow to a step of another sheet
 * ends at a connector with a letter, and the same letter stands at that step.
 */
import type { ElementCell } from '../cells/cell.ts';
import type { FlowchartItem } from './diagram-text.ts';
import { subNumberLetter } from './figure-numbers.ts';
import type { Figure } from './figure.ts';
import type { FlowchartPage } from './flowchart-connectors.ts';
import { placeSteps } from './flowchart-layout.ts';

export function layOutPages(
  figure: Figure,
  items: readonly FlowchartItem[],
  steps: readonly ElementCell[],
  routine?: ElementCell,
): readonly FlowchartPage[] {
  const pages: FlowchartPage[] = [];
  let [page, from] = [figure, 0];
  for (;;) {
    const [left, cells] = [items.slice(from), steps.slice(from)];
    const count = page.canvas.withPaper(() => placeSteps(page, left, cells, from ? { isContinued: true } : { routine }));
    pages.push({ figure: page, items: left.slice(0, count), steps: cells.slice(0, count) });
    from += count;
    if (from >= steps.length) return pages;
    page = continueOnNewSheet(page, cells.slice(count));
  }
}

function continueOnNewSheet({ sheet, canvas, service }: Figure, steps: readonly ElementCell[]): Figure {
  const [next] = service.addSheet({ index: sheet.index + 1, landscape: sheet.isLandscape }).figures;
  if (next!.groupIndex === 0) next!.groupWithPrevious();
  const models = steps.map(({ model }) => model);
  canvas.graph.removeCells(models);
  for (const step of steps) step.figureId = next!.id;
  next!.canvas.graph.addCells(models);
  return next!;
}

/** Letters of the steps that arrows of other pages lead to, by their ids. */
export function lettersOf(pages: readonly FlowchartPage[]): ReadonlyMap<string, string> {
  const pageOf = new Map(pages.flatMap((page) => page.items.map(({ id }) => [id, page] as const)));
  const ends = pages.flatMap((page) =>
    page.items.flatMap(({ outgoing = [] }) => outgoing.flatMap(({ end }) => ((pageOf.get(end) ?? page) === page ? [] : end))),
  );
  return new Map([...new Set(ends)].map((end, index) => [end, subNumberLetter(index)]));
}
