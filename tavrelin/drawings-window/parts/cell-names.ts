/** Part and label of the selected cells: of one, or of many at once. Each change is one undo step. */
import type { Cell } from '../../drawings/cells/cell.ts';
import { ChangeCellsOperation, SetPartNameViaCellOperation, trackCellChangeOperation } from '../../drawings/changes/cell-operations.ts';
import { detachCell, trackAddCellToPartOperation } from '../../drawings/changes/cell-part-operations.ts';
import { growToLabel } from '../../drawings/changes/fit-to-labels.ts';
import { CellChange } from '../../drawings/changes/object-changes.ts';
import { trackPartChangeOperation } from '../../drawings/changes/part-operations.ts';
import { getAggregateValue } from '../../drawings/changes/property-host.ts';
import { DeferredOperationEditor, type Operation, type UndoStack } from '../../drawings/changes/undo-stack.ts';
import type { DrawingDocument } from '../../drawings/drawing-document.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';

export interface CellNamesHost {
  readonly services: DrawingDocument;
  readonly undoStack: UndoStack;
  readonly figure: Figure;
}

type TextEdit = DeferredOperationEditor<DocumentPart, 'name'> | DeferredOperationEditor<Cell, 'label'>;

/** A step of a flowchart grows with what is typed, and shrinks again with what is deleted at the same go. */
class LabelEdit extends DeferredOperationEditor<Cell, 'label'> {
  private grown: readonly CellChange[] = [];
  private readonly services: DrawingDocument;

  constructor({ figure, services, undoStack }: CellNamesHost, cell: Cell) {
    super(cell, 'label', undoStack, (_, oldLabel, label) => {
      if (cell.isElement) this.grown = growToLabel(figure, cell);
      return new ChangeCellsOperation(figure, [new CellChange(cell, { label: oldLabel }, { label }), ...this.grown], [cell]);
    });
    this.services = services;
  }

  override onChange(label: Cell['label']): void {
    for (const change of this.grown.toReversed()) change.getUndoer(this.services)?.operator();
    this.grown = [];
    super.onChange(label);
  }
}

/** What was typed onto a cell. Its field, which gets the focus then, goes on with it. */
let begun: { readonly cell: Cell; readonly edit: TextEdit } | undefined;

export class CellNames {
  readonly cells: readonly Cell[];
  private readonly host: CellNamesHost;

  constructor(host: CellNamesHost, cells: readonly Cell[]) {
    [this.host, this.cells] = [host, cells];
  }

  get isBatch(): boolean {
    return this.cells.length > 1;
  }
  get labelCells(): readonly Cell[] {
    return this.cells.filter(({ supportsLabel }) => supportsLabel);
  }
  /** Each once. */
  get selectedParts(): readonly DocumentPart[] {
    return [...new Set(this.cells.flatMap((cell) => this.partOf(cell) ?? []))];
  }
  private get allCellsHaveParts(): boolean {
    return this.cells.length > 0 && this.cells.every((cell) => this.partOf(cell));
  }
  private partOf(cell: Cell): DocumentPart | undefined {
    return this.host.services.drawings.partForCell(cell);
  }

  /** "" where they differ. */
  get partName(): string {
    return getAggregateValue(this.selectedParts.map(({ name }) => name)) ?? '';
  }
  get partNumber(): string {
    return this.canEditPartName ? (getAggregateValue(this.selectedParts.map(({ fullNumber }) => fullNumber)) ?? '') : '';
  }
  get label(): string {
    return getAggregateValue(this.labelCells.map(({ label = '' }) => label)) ?? '';
  }
  get canEditPartName(): boolean {
    return this.allCellsHaveParts && new Set(this.selectedParts.map(({ name }) => name)).size === 1;
  }
  get hasLabel(): boolean {
    return this.labelCells.some(({ hasLabel }) => hasLabel);
  }
  get usesPartName(): boolean {
    return this.allCellsHaveParts && !this.hasLabel;
  }

  setPartName = (name: string): void => {
    if (!this.canEditPartName) return;
    const { selectedParts } = this;
    this.add(trackPartChangeOperation(selectedParts, ['name'], () => selectedParts.forEach((part) => (part.name = name))));
  };

  /** All that is typed at one go is one step. */
  startNameEdit = (): { onChange(html: string): void } => (this.isBatch ? { onChange: this.setPartName } : this.takeEdit(false));
  startLabelEdit = (): { onChange(html: string): void } => (this.isBatch ? { onChange: this.setLabel } : this.takeEdit(true));

  /** What is typed onto a cell changes the words that it shows: the steps of a flowchart have a label beside the name of their part. */
  get showsLabel(): boolean {
    const [cell] = this.cells;
    return !this.selectedParts.length || (cell!.hasLabel && cell!.supportsLabel);
  }

  type(html: string): void {
    begun = { cell: this.cells[0]!, edit: this.takeEdit(this.showsLabel) };
    begun.edit.onChange(html);
  }

  private takeEdit(isLabel: boolean): TextEdit {
    const { figure, undoStack } = this.host;
    const [cell] = this.cells;
    const [part] = this.selectedParts;
    const known = begun;
    begun = undefined;
    if (known?.cell === cell && known!.edit.isLatest && isLabel === this.showsLabel) return known!.edit;
    if (isLabel) return new LabelEdit(this.host, cell!);
    return new DeferredOperationEditor<DocumentPart, 'name'>(
      part!,
      'name',
      undoStack,
      (_, oldName, newName) => new SetPartNameViaCellOperation(figure, part!, cell!, oldName, newName),
    );
  }

  setLabel = (label: string): void => this.change(this.labelCells, (cell) => (cell.label = label));

  /** Otherwise each begins with the name that it showed. */
  setUsesPartName = (isOn: boolean): void => {
    const numbered = this.labelCells.filter((cell) => this.partOf(cell));
    this.change(numbered, (cell) => (cell.label = isOn ? undefined : this.partOf(cell)!.name));
  };

  /** When there are many, only elements are numbered together. */
  private get numbered(): readonly Cell[] {
    return this.isBatch ? this.cells.filter(({ isElement }) => isElement) : this.cells;
  }

  /** One undo step for each. */
  addParts = (): void => {
    for (const cell of this.numbered) if (!this.partOf(cell)) this.add(trackAddCellToPartOperation(this.host.figure, cell));
  };

  /** The cells go on showing their text. */
  removeParts = (): void =>
    this.change(
      this.cells.filter((cell) => this.partOf(cell)),
      (cell) => detachCell(cell, this.partOf(cell)!),
    );

  pickPart = ({ id }: DocumentPart): void => this.change(this.numbered, (cell) => (cell.partId = id));

  private change(cells: readonly Cell[], change: (cell: Cell) => unknown): void {
    this.add(trackCellChangeOperation(this.host.figure, cells, ['partId', 'label'], () => cells.forEach(change)));
  }
  private add(operation: Operation | undefined): void {
    if (operation) this.host.undoStack.add(operation);
  }
}
