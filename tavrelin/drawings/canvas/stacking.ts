/**
 * What lies on top of what. Cells with the same `z` are common: moving one up or down by a step gives it the `z` of its neighbour.
 * It passes that neighbour then, and lies where it was when undo gives it its old `z` back.
 */
import { dia } from '@joint/core';

const zOf = (cell: dia.Cell): number => cell.get('z') || 0;

/** The order in which the cells of a graph lie on each other, and in which they are stored. */
export class StackingOrder {
  /** By `z` and cell: among equals, higher ones lie on top. */
  private readonly ranks = new Map<string, number>();
  private highest = 0;
  private lowest = 0;

  constructor(graph: dia.Graph) {
    const collection = graph.get('cells')! as unknown as { comparator: (a: dia.Cell, b: dia.Cell) => number };
    const rankOf = (cell: dia.Cell) => this.ranks.get(keyOf(cell));
    collection.comparator = (a, b) => zOf(a) - zOf(b) || rankOf(a)! - rankOf(b)! || 0; // new ones stay where they were put
    graph.on('reset', () => graph.getCells().forEach((cell) => this.place(cell)));
    graph.on('add', (cell: dia.Cell) => this.place(cell));
    graph.on('change:z', (cell: dia.Cell) => this.place(cell, zOf(cell) < (cell.previous('z') || 0)));
  }

  /** Before the graph gets other cells: theirs is the order of their file. */
  clear(): void {
    this.ranks.clear();
  }

  private place(cell: dia.Cell, isBelow = false) {
    if (!this.ranks.has(keyOf(cell))) this.ranks.set(keyOf(cell), isBelow ? --this.lowest : ++this.highest);
  }
}

const keyOf = (cell: dia.Cell): string => `${zOf(cell)} ${cell.id}`;

/** Shows cells with the same `z` in the order of the graph; the library shows them in the order in which they were drawn. */
export class StackedPaper extends dia.Paper {
  protected override insertView(view: dia.CellView, isInitialInsert: boolean): void {
    super.insertView(view, isInitialInsert);
    const { model, el } = view;
    const cells = this.model.getCells();
    const place = cells.indexOf(model);
    const shownFrom = (index: number, way: 1 | -1): Element | undefined => {
      for (let at = index; cells[at] && zOf(cells[at]!) === zOf(model); at += way) {
        const shown = this.findViewByModel(cells[at]!)?.el;
        if (shown?.parentNode === el.parentNode) return shown;
      }
      return undefined;
    };
    const below = shownFrom(place - 1, -1); // found at once while a sheet opens
    if (below) below.after(el);
    else shownFrom(place + 1, 1)?.before(el);
  }
}
