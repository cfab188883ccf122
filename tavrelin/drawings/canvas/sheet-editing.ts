/**
 * What presses on a sheet do: select, move, or draw a rubber band. A group is selected as a whole first, then by its members.
 * The diagram library hears no press on an element; links keep its handles.
 */
import { dia } from '@joint/core';
import { wrapCell, type Cell, type ElementCell } from '../cells/cell.ts';
import type { CellModel } from '../cells/graph-models.ts';
import { SelectionTools } from './selection-tools.ts';
import type { SheetPaper } from './sheet-paper.ts';
import { moveElements, moveLink } from './widgets/move-elements.ts';
import { drawRubberBand } from './widgets/rubber-band.ts';
import { SnapLines } from './widgets/snap-lines.ts';
import { ToolLayer } from './widgets/tool-layer.ts';

const isMultiSelect = (event: MouseEvent): boolean => event.ctrlKey || event.metaKey || event.shiftKey;
const withoutGroup = (elements: readonly ElementCell[], groupID: string): ElementCell[] =>
  elements.filter((element) => element.groupID !== groupID);

/**
 * Keeps no selection of its own: it reads the host's, asks the host to change it, and reads it
 * again afterwards. The handlers are arrow-function fields, so that `destroy` can take off the
 * very functions the constructor put on.
 */
export class SheetEditing {
  /**
   * Turns off the library's own dragging of elements, links and labels, so that a press handled by
   * `onPress` does not move something twice.
   */
  readonly interactions = { elementMove: false, linkMove: false, labelMove: false, addLinkFromMagnet: false };
  readonly tools: SelectionTools;
  private readonly host: SheetPaper;
  private readonly layer: ToolLayer;
  private readonly snapLines: SnapLines;

  constructor(host: SheetPaper) {
    this.host = host;
    const { paper, graph } = host;
    this.layer = new ToolLayer(paper);
    this.snapLines = new SnapLines(this.layer, (element) => element.get('shape') !== 'numberElementLeadLine');
    this.tools = new SelectionTools(host, this.layer, this.snapLines);
    paper.el.addEventListener('pointerdown', this.onPress);
    paper.el.addEventListener('contextmenu', this.onMenu);
    paper.on('element:pointerdblclick', this.onDoubleClick);
    // Both events are needed: a removal inside a batch is passed over while the batch runs, and
    // its end brings the handler back.
    graph.on('remove batch:stop', this.keepExisting);
    graph.on('reset', this.onReset);
    graph.on('change:isLocked change:shape', this.renewTools);
    graph.on('change:lockAspectRatio', this.refreshAspectLocked);
  }

  destroy(): void {
    const { paper, graph } = this.host;
    this.tools.destroy();
    this.layer.destroy();
    paper.el.removeEventListener('pointerdown', this.onPress);
    paper.el.removeEventListener('contextmenu', this.onMenu);
    paper.off('element:pointerdblclick', this.onDoubleClick);
    graph.off('remove batch:stop', this.keepExisting);
    graph.off('reset', this.onReset);
    graph.off('change:isLocked change:shape', this.renewTools);
    graph.off('change:lockAspectRatio', this.refreshAspectLocked);
  }

  setSnapLines(isOn: boolean): void {
    this.snapLines.isEnabled = isOn;
  }

  private onPress = (press: PointerEvent): void => {
    // Goes on with the primary button alone, whose number is 0. Tools on the sheet answer their
    // own presses.
    if (press.button || isTool(press)) return;
    const cell = this.cellAt(press);
    if (!cell) {
      this.host.clearSelection();
      // The selection is cleared even with a modifier key held, so a band begun on blank ground
      // starts from nothing.
      return this.drawBand(press);
    }
    // Has to be read before `selectPressed` changes the selection; below it tells a first press
    // from a press on something already selected.
    const wasSelected = this.host.selectedCells.includes(cell);
    if (!wasSelected) this.selectPressed(cell, isMultiSelect(press));
    else if (cell.isLocked && !isMultiSelect(press) && !(cell.isElement && cell.groupID)) this.host.clearSelection();
    if (cell.isLink) {
      // A listener may have cancelled the selection, so the link moves only if it really became
      // the selected one.
      if (!cell.isLocked && this.host.selectedLink === cell) moveLink(press, cell.model, this.layer);
    } else if (cell.isLocked) this.drawBand(press);
    else if (this.host.selectedElements.includes(cell) && !this.tools.isEditingPath) {
      // With A, B and C selected, a press on B must leave all three selected, since it may begin a
      // drag of them all. Narrowing to B therefore waits in `click` for a release without a drag.
      const isOneOfMany = wasSelected && this.host.selectedElements.length > 1;
      const click = isOneOfMany ? () => this.clickSelected(cell, isMultiSelect(press)) : undefined;
      // Taken after `selectPressed`, so that group mates selected by this very press move along.
      const models = this.host.selectedElements.map(({ model }) => model);
      moveElements(press, models, this.layer, this.snapLines, click);
    }
  };

  /** The menu is for what was pressed, or for the whole selection when that is in it. */
  private onMenu = (event: MouseEvent): void => {
    if (isTool(event)) return;
    const cell = this.cellAt(event);
    if (!cell) this.host.clearSelection();
    else if (!this.host.selectedCells.includes(cell)) this.selectPressed(cell, isMultiSelect(event));
  };

  private onDoubleClick = (view: dia.ElementView): void => this.host.fire('doubleClickElement', view);

  private cellAt({ target }: MouseEvent): Cell | undefined {
    const view = this.host.paper.findView(target as Element) as dia.CellView | undefined;
    // Selected cells are compared by identity throughout, which relies on `wrapCell` giving the
    // same object for the same model.
    return view && wrapCell(view.model as CellModel);
  }

  private selectPressed(cell: Cell, isMulti: boolean) {
    let isCancelled = false;
    // A listener has to call `cancel` before `fire` returns, because the flag is read on the next
    // line.
    this.host.fire('willSelectCell', { cell, isMultiSelect: isMulti, cancel: () => (isCancelled = true) });
    if (isCancelled) return;
    // A link is selected by itself, whatever modifier key is held.
    if (cell.isLink) return this.host.selectLink(cell);
    const { selectedElements } = this.host;
    // In a group of A and B, the first press on A selects both. Once A alone is selected, a press
    // on B finds a mate selected and takes B alone, or adds it to A with a modifier key.
    const isMateSelected = cell.groupID !== undefined && selectedElements.some(({ groupID }) => groupID === cell.groupID);
    const pressed = isMateSelected ? [cell] : this.completeGroups([cell]);
    this.host.selectElements(isMulti ? [...selectedElements, ...pressed] : pressed);
  }

  /** Released on one of several selected elements without a drag. */
  private clickSelected(cell: ElementCell, isMulti: boolean) {
    const { selectedElements: selected } = this.host;
    const { groupID } = cell;
    if (!isMulti) return this.host.selectElements([cell]);
    // With A and B of one group and C selected, a modifier click on B finds the group whole and
    // leaves C and B. If B's group is only partly selected, the click takes B out and leaves the
    // rest.
    const isWholeGroup = groupID !== undefined && this.completeGroups([cell]).every((mate) => selected.includes(mate));
    this.host.selectElements(isWholeGroup ? [...withoutGroup(selected, groupID), cell] : selected.filter((other) => other !== cell));
  }

  drawBand(press: PointerEvent): void {
    drawRubberBand(press, this.layer, (touched) => {
      // Listeners get this same object and `cells` is read after they have run, so one that
      // assigns another list decides what is selected.
      const selection = { cells: this.completeGroups(touched.map((model) => wrapCell(model as CellModel) as ElementCell)) };
      this.host.fire('onDragSelect', selection);
      this.host.selectElements(selection.cells);
    });
  }

  private completeGroups(cells: readonly ElementCell[]): readonly ElementCell[] {
    // Cells without a group leave the set empty, and the list comes back as it is. Otherwise mates
    // from the whole canvas follow the given cells, and the outer set drops those named twice.
    const groups = new Set(cells.map(({ groupID }) => groupID).filter(Boolean));
    if (!groups.size) return cells;
    return [...new Set([...cells, ...this.host.canvas.elements.filter(({ groupID }) => groups.has(groupID))])];
  }

  // Changes of the graph

  private refreshAspectLocked = (): void => this.tools.refreshAspectLocked();

  private renewTools = (model: CellModel): void => {
    // The tools depend on the lock and the shape, so they are rebuilt when the single selected
    // cell changes in either.
    const { selectedCells } = this.host;
    if (selectedCells.length === 1 && selectedCells[0]!.model === model) this.tools.show(selectedCells);
  };

  /** Once for all cells that go together: the tools of those that stay are made anew each time. */
  private keepExisting = (): void => {
    const { selectedCells, graph } = this.host;
    if (graph.hasActiveBatch('remove')) return;
    // A removed cell has no graph any more. Since the end of any batch leads here, the selection
    // is touched only if something is really gone.
    const left = selectedCells.filter((cell) => cell.graph);
    if (left.length < selectedCells.length) this.host.select(left, false);
  };

  /** After a reload the same cells are other objects. */
  private onReset = (): void => {
    const { selectedCells, canvas } = this.host;
    // Cells are found again by id; one that the new graph lacks gives an empty list, which
    // `flatMap` drops.
    if (selectedCells.length) this.host.select(selectedCells.flatMap(({ id }) => canvas.getCell(id) ?? []));
  };
}

const isTool = ({ target }: MouseEvent): boolean => (target as Element).closest('.joint-tools') !== null;
