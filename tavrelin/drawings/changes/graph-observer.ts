/**
 * Watches what the user does to a sheet with tools, and hands over each finished drag as one change: the cells with the values that
 * they had before. Attributes that a tool has set back to what they were are left out.
 */
import type { dia } from '@joint/core';
import { graphBatches, toolAttributes } from '../canvas/graph-batches.ts';
import { wrapCell, type Cell, type LinkCell } from '../cells/cell.ts';
import type { CellModel } from '../cells/graph-models.ts';
import type { Figure } from '../figures/figure.ts';
import { AddCellsOperation } from './add-delete-cells.ts';
import { ChangeCellsOperation } from './cell-operations.ts';
import { getCellChanges, type ObjectSnapshot } from './object-changes.ts';
import type { UndoStack } from './undo-stack.ts';

export interface GraphRecorder {
  /** `value` is the old one. */
  onChanged(snapshots: readonly ObjectSnapshot<Cell>[]): void;
  /** Drawn out of an element. */
  onLinkAdded(link: LinkCell): void;
}

interface Batch {
  readonly batchName?: string;
}

const attributes: ReadonlySet<string> = new Set([...toolAttributes.elements, ...toolAttributes.links]);
/** Changed by the library's own tools, not always in a batch. */
const ownOfLinks: ReadonlySet<string> = new Set(['source', 'target', 'vertices']);
const isOfTool = ({ batchName }: Batch): boolean => (graphBatches as readonly unknown[]).includes(batchName);

export class GraphObserver {
  private readonly graph: dia.Graph;
  private readonly recorder: GraphRecorder;
  private openBatches = 0;
  private openDrags = 0;
  private before = new Map<Cell, Map<string, unknown>>();
  private addedLink: LinkCell | undefined;

  /** From now on to `destroy`. */
  constructor(graph: dia.Graph, recorder: GraphRecorder) {
    [this.graph, this.recorder] = [graph, recorder];
    graph.on(this.listeners);
  }

  destroy(): void {
    for (const [name, listener] of Object.entries(this.listeners)) this.graph.off(name, listener);
  }

  private readonly listeners: Readonly<Record<string, (...args: any[]) => void>> = {
    'batch:start': (batch: Batch) => {
      this.openBatches++;
      if (isOfTool(batch)) this.openDrags++;
    },
    'batch:stop': (batch: Batch) => {
      this.openBatches--;
      if (isOfTool(batch) && --this.openDrags === 0) this.handOver();
    },
    add: (model: CellModel) => {
      if (this.openDrags && model.isLink()) this.addedLink = wrapCell(model) as LinkCell;
    },
    change: (model: CellModel, options: { readonly ui?: boolean }) => {
      const cell = wrapCell(model);
      const isLoose = !this.openBatches && options.ui === true && cell.isLink;
      if ((!this.openDrags && !isLoose) || cell === this.addedLink) return;
      const names = Object.keys(model.changed).filter((name) => (isLoose ? ownOfLinks : attributes).has(name));
      const before = this.before.get(cell) ?? new Map<string, unknown>();
      for (const name of names) if (!before.has(name)) before.set(name, (model as dia.Cell).previous(name));
      if (before.size) this.before.set(cell, before);
      if (isLoose) this.handOver();
    },
  };

  private handOver() {
    const { before, addedLink } = this;
    [this.before, this.addedLink] = [new Map(), undefined];
    if (addedLink?.graph) this.recorder.onLinkAdded(addedLink); // else the drag was taken back
    const snapshots = [...before].flatMap(([cell, values]) =>
      Array.from(values, ([name, value]) => ({ object: cell, prop: name as keyof Cell, value })),
    );
    const changed = snapshots.filter(({ object, prop, value }) => JSON.stringify(object[prop]) !== JSON.stringify(value));
    if (changed.length) this.recorder.onChanged(changed);
  }
}

/** While the figure is edited: each drag on its sheet becomes an undo step. Destroy it afterwards. */
export const recordDrags = (undoStack: UndoStack, figure: Figure): GraphObserver =>
  new GraphObserver(figure.canvas.graph, {
    onChanged: (snapshots) => undoStack.add(new ChangeCellsOperation(figure, getCellChanges(snapshots))),
    onLinkAdded: (cell) => undoStack.add(new AddCellsOperation(figure, [{ cell }])),
  });
