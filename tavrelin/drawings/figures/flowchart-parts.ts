/** Numbers the steps of a flowchart in the order in which it is read. */
import type { DrawingsService } from './drawings-service.ts';
import type { Figure } from './figure.ts';
import { FlowchartGraph, isFlowchartStep } from './flowchart-order.ts';
import type { DocumentPart, DocumentPartSeries } from './parts-service.ts';

/**
 * A tree is a list of branches and a branch a list of steps, so flattening by two levels leaves
 * plain steps whose indices are their places in reading order.
 */
const stepsInOrder = ({ elements, links }: Figure) =>
  new FlowchartGraph(elements, links).getTrees(elements.filter(isFlowchartStep)).flat(2);

/** New order of the parts of the figure's series; undefined when it follows the flowchart already. Other parts stay where they are. */
export function flowchartPartOrder(figure: Figure): readonly DocumentPart[] | undefined {
  const { partSeries } = figure;
  if (!partSeries) return undefined;
  const places = new Map<string | undefined, number>();
  // Places run on from sheet to sheet of the group. A part that several steps show keeps its first
  // place: for steps showing p, q, p, p gets 0 and q gets 1.
  for (const [place, { partId }] of figure.figureGroup.flatMap(stepsInOrder).entries()) if (!places.has(partId)) places.set(partId, place);
  const groups = partSeries.groupRoots.map(({ group }) => {
    // Groups move whole, at the smallest place among their parts. A figure part's group gets no
    // place, even if a step shows it.
    const shown = group.isFigurePartGroup ? [] : group.parts.map(({ id }) => places.get(id)).filter((place) => place !== undefined);
    return { parts: group.parts as readonly DocumentPart[], place: shown.length ? Math.min(...shown) : undefined };
  });
  const first = groups.findIndex(({ place }) => place !== undefined);
  if (first < 0) return undefined;
  const rest = groups.slice(first);
  const steps = rest.filter(({ place }) => place !== undefined).sort((a, b) => a.place! - b.place!);
  // Groups ahead of the first placed one stay in front, and unplaced ones behind it go after the
  // steps. With places none, 2, none, 0 for A, B, C, D the order becomes A, D, B, C.
  const ordered = [...groups.slice(0, first), ...steps, ...rest.filter(({ place }) => place === undefined)].flatMap(({ parts }) => parts);
  return ordered.some((part, index) => part !== partSeries.parts[index]) ? ordered : undefined;
}

export const figureGroupOfSeries = (series: DocumentPartSeries, { rootFigures }: Pick<DrawingsService, 'rootFigures'>) =>
  rootFigures.find(({ partSeries }) => partSeries === series)?.figureGroup;

/** @public */
export function isFlowchartStepPart(part: DocumentPart, drawings: Pick<DrawingsService, 'rootFigures'>): boolean {
  // A series that belongs to no root figure gives an empty list, and so false.
  const figures = figureGroupOfSeries(part.series, drawings) ?? [];
  return figures.some(({ elements }) => elements.some((element) => element.partId === part.id && isFlowchartStep(element)));
}
