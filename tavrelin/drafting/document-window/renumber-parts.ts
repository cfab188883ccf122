/** Gives parts their numbers in the order in which the text first names them. Numbers that were typed stay. */
import { isSameList } from '../../common/is-same-list.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { flowchartPartOrder } from '../../drawings/figures/flowchart-parts.ts';

/** Gives what brings the old numbers back; nothing when they were right. */
export function renumberParts({
  spec,
  parts: { seriesList },
  drawings,
}: Pick<ServicesManager, 'spec' | 'parts' | 'drawings'>): (() => void) | undefined {
  const named = new Set(spec.fields.flatMap(({ domContainer }) => domContainer.tags.map(({ tagData }) => tagData.value)));
  const places = new Map(Array.from(named, (id, place) => [id, place]));
  const old = seriesList.map((series) => ({ series, parts: series.parts }));

  for (const { series, parts } of old) {
    if (series.numberingScheme === 'manual' || !parts.length) continue;
    const groups = series.groupRoots.map(({ group, isFigurePart }) => {
      const place = isFigurePart ? -1 : Math.min(...group.parts.map(({ id }) => places.get(id) ?? places.size));
      return { members: parts.filter((part) => group.parts.includes(part)), place };
    });
    parts[0]!.isGroupedWithPrevious = false; // it may not stay the first
    series.reorderParts(groups.sort((one, other) => one.place - other.place).flatMap(({ members }) => members));
  }
  // the drawings window numbers the steps of a flowchart as they follow each other
  for (const figure of drawings.rootFigures) {
    const order = figure.isFlowchartAutoNumberingDisabled ? undefined : flowchartPartOrder(figure);
    if (order) figure.partSeries!.reorderParts(order);
  }

  const changed = old.filter(({ series, parts }) => !isSameList(series.parts, parts));
  const restore = () => {
    for (const { series, parts } of changed) {
      const known = parts.filter((part) => series.parts.includes(part));
      series.reorderParts([...known, ...series.parts.filter((part) => !known.includes(part))]);
    }
  };
  return changed.length ? restore : undefined;
}
