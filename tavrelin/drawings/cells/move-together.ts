/** Moves elements as one: links between them keep their course, their bends come along. Locked ones stay. */
import type { dia } from '@joint/core';
import { wrapCell, type ElementCell, type LinkCell } from './cell.ts';
import type { CellModel } from './graph-models.ts';

export function moveTogether(elements: readonly ElementCell[], dx: number, dy: number): void {
  if (!dx && !dy) return;
  const free = elements.filter(({ isLocked }) => !isLocked);
  for (const link of linksBetween(free)) link.vertices = link.vertices?.map(({ x, y }) => ({ x: x + dx, y: y + dy }));
  for (const element of free) element.translate(dx, dy);
}

/** Both ends on these elements. */
export function linksBetween(elements: readonly ElementCell[]): readonly LinkCell[] {
  const graph = elements[0]?.graph;
  const ids = new Set<unknown>(elements.map(({ id }) => id));
  const links = elements.flatMap(({ model }) => graph?.getConnectedLinks(model as dia.Cell, { outbound: true }) ?? []);
  return links.filter((link) => ids.has(link.target().id)).map((link) => wrapCell(link as CellModel) as LinkCell);
}
