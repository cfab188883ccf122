/**
 * Labels and clauses of cells as rich texts, so that names in them are tagged and follow. All are hidden fields of one editor.
 * A cell and its texts stay the same, whichever changes.
 */
import { captureException } from '../../common/report.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { fillTogether } from '../../editor/tagging/tag-processing.ts';
import type { SheetCanvas } from '../canvas/sheet-canvas.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';

/** An attribute that holds texts. */
interface CellProperty<C extends Cell> {
  /**
   * Also the end of the model's event name, as in "change:label", so it has to match the attribute
   * exactly.
   */
  readonly name: 'label' | 'descriptiveClauses';
  read(cell: C): readonly { readonly id: string; readonly html: string }[];
  write(cell: C, id: string, html: string): void;
}

const labelProperty: CellProperty<Cell> = {
  name: 'label',
  // There is at most one label per cell, so a fixed id is enough. A cell without a label gives no
  // texts, which makes its container go.
  read: (cell) => (cell.hasLabel ? [{ id: 'label', html: cell.label! }] : []),
  write: (cell, _, html) => (cell.label = html),
};

const clausesProperty: CellProperty<ElementCell> = {
  name: 'descriptiveClauses',
  read: ({ descriptiveClauses = [] }) => descriptiveClauses,
  write: (cell, id, html) => {
    // A new array with a new object for the changed clause is assigned, so the setter is called
    // and the old clauses stay as they were. An id that isn't in the list changes nothing.
    cell.descriptiveClauses = cell.descriptiveClauses!.map((clause) => (clause.id === id ? { ...clause, html } : clause));
  },
};

/**
 * Keeps one attribute of one cell and its rich texts equal, in both directions. Changes of the
 * cell arrive through the model's event, changes of a text through its "change" event; `isWriting`
 * and the `fromCell` flag each stop one direction from answering the other.
 */
class CellPropertyDomContainers<C extends Cell> {
  private readonly editor: RichTextEditor;
  private readonly cell: C;
  private readonly property: CellProperty<C>;
  private readonly containers = new Map<string, RichTextContainer>();
  private isWriting = false;

  constructor(editor: RichTextEditor, cell: C, property: CellProperty<C>) {
    [this.editor, this.cell, this.property] = [editor, cell, property];
    // The handler is an arrow function held in a field, so `destroy` can pass the very same
    // function to `off`.
    cell.model.on(`change:${property.name}`, this.updateDomContainersFromCell);
    this.updateDomContainersFromCell();
  }

  get domContainers(): readonly RichText[] {
    return [...this.containers.values()];
  }
  find(id: string): RichText | undefined {
    return this.containers.get(id);
  }

  destroy(): void {
    this.cell.model.off(`change:${this.property.name}`, this.updateDomContainersFromCell);
    for (const id of this.containers.keys()) this.destroyDomContainer(id);
  }

  private updateDomContainersFromCell = (): void => {
    // The cell is just being given what the text already holds. Reading it back would set the text
    // again while it is being edited.
    if (this.isWriting) return;
    const texts = this.property.read(this.cell);
    // Ids that the cell no longer has go first; the others keep their container, so whoever holds
    // one can go on using it. From "a" and "b" to "b", only "a" is destroyed. A Map allows
    // deleting entries while its keys are walked.
    for (const id of this.containers.keys()) if (!texts.some((text) => text.id === id)) this.destroyDomContainer(id);
    for (const { id, html } of texts) this.ensureDomContainer(id, html);
  };

  private ensureDomContainer(id: string, html: string) {
    const existing = this.containers.get(id);
    // `fromCell` makes the listener added below return early, so the value isn't written back to
    // the cell it came from.
    if (existing) return existing.withChangeFlags({ noDirty: true, fromCell: true }, () => (existing.html = html));
    const container = new RichTextContainer(this.editor, html);
    this.containers.set(id, container);
    // Listening starts after the container has been given its first HTML, so filling it doesn't
    // write to the cell.
    container.on('change', (flags) => this.updateCellFromDomContainer(id, flags));
    return undefined;
  }

  private updateCellFromDomContainer(id: string, { fromCell }: ChangeFlags) {
    if (fromCell) return;
    // Setting the cell's attribute can fire the model's change event before `write` returns, so
    // the guard has to be up around the call.
    this.isWriting = true;
    this.property.write(this.cell, id, this.containers.get(id)!.html);
    this.isWriting = false;
  }

  private destroyDomContainer(id: string) {
    this.containers.get(id)!.destroy();
    this.containers.delete(id);
  }
}

export class CellDomContainers {
  private readonly label: CellPropertyDomContainers<Cell>;
  private readonly descriptiveClauses: CellPropertyDomContainers<ElementCell> | undefined;

  constructor(editor: RichTextEditor, cell: Cell) {
    this.label = new CellPropertyDomContainers(editor, cell, labelProperty);
    // Only elements have clauses; for links this stays undefined, and the getters below treat that
    // as no texts.
    this.descriptiveClauses = cell.isElement ? new CellPropertyDomContainers(editor, cell, clausesProperty) : undefined;
  }

  get domContainers(): readonly RichText[] {
    return [...this.label.domContainers, ...(this.descriptiveClauses?.domContainers ?? [])];
  }
  find(id: string): RichText | undefined {
    // The label is asked first, under its fixed id "label"; other ids fall through to the clauses.
    return this.label.find(id) ?? this.descriptiveClauses?.find(id);
  }

  destroy(): void {
    this.label.destroy();
    this.descriptiveClauses?.destroy();
  }
}

/** Those of a sheet; they come and go with its cells. Figure labels have none. */
export class SheetDomContainers {
  private readonly canvas: SheetCanvas;
  private readonly editor: RichTextEditor;
  /**
   * By cell id. An entry lasts from `add` to `remove`, or until all are removed together.
   */
  private readonly byCell = new Map<string, CellDomContainers>();

  /** The editor is the drawings service's `cellLabelEditor`. */
  constructor(canvas: SheetCanvas, editor: RichTextEditor) {
    [this.canvas, this.editor] = [canvas, editor];
    canvas.on('cellAdded', this.add);
    canvas.on('cellRemoved', this.remove);
    this.addAll();
  }

  get domContainers(): readonly RichText[] {
    return [...this.byCell.values()].flatMap(({ domContainers }) => domContainers);
  }

  domContainersForCell(cell: Cell): readonly RichText[] {
    return this.byCell.get(cell.id)?.domContainers ?? [];
  }
  /** Its "label", or the clause with this id. */
  domContainerForCell(cell: Cell, id: string): RichText | undefined {
    return this.byCell.get(cell.id)?.find(id);
  }

  /** Around a change that gives the sheet other cells. */
  renewAround(change: () => void): void {
    // While `change` runs no cell is registered, so a "cellRemoved" event for an old cell would be
    // reported as an error, and so would a cell that is added by event and then again by `addAll`.
    this.removeAll();
    change();
    this.addAll();
  }

  destroy(): void {
    this.canvas.off('cellAdded', this.add);
    this.canvas.off('cellRemoved', this.remove);
    this.removeAll();
  }

  private addAll() {
    fillTogether(this.editor, () => this.canvas.nonFigureCells.forEach(this.add));
  }

  private removeAll() {
    // Destroying a cell's containers doesn't touch this map, so it is emptied separately
    // afterwards.
    fillTogether(this.editor, () => this.byCell.forEach((containers) => containers.destroy()));
    this.byCell.clear();
  }

  private add = (cell: Cell): void => {
    // `remove` makes the same check. If the two differed, taking away a figure label would be
    // reported as a missing registration.
    if (cell.isElement && cell.isFigure) return;
    // The first registration stays. Replacing it would leave the old containers listening to the
    // cell with nobody to destroy them.
    if (this.byCell.has(cell.id)) return captureException('Cell already has DomContainers manager', describe(cell));
    this.byCell.set(cell.id, new CellDomContainers(this.editor, cell));
  };

  private remove = (cell: Cell): void => {
    if (cell.isElement && cell.isFigure) return;
    const containers = this.byCell.get(cell.id);
    if (!containers) return captureException('DomContainers manager not registered for cell', describe(cell));
    containers.destroy();
    this.byCell.delete(cell.id);
  };
}

const describe = (cell: Cell) => ({ id: cell.id, shape: cell.isElement ? cell.shape : undefined });
