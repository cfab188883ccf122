/**
 * A sheet to draw on: the diagram paper with the selection and its tools. Screens read its tracked fields; what they change goes
 * through `change`, which is one step for whoever records them.
 */
import { dia, g, linkTools, routers, shapes, V } from '@joint/core';
import { tracked } from '@glimmer/tracking';
import type { Size } from '../cells/cell-attributes.ts';
import { drawingTextStyles } from '../cells/drawing-fonts.ts';
import { canRotate, DrawnElement, ElementDrawing, isLooseNumber } from '../cells/element-drawing.ts';
import { connectionPoint, DrawnLink } from '../cells/link-drawing.ts';
import { boundsOf, unite, type Box } from './widgets/box-geometry.ts';
import { drawLink } from './widgets/draw-link.ts';
import { FreeTransform } from './widgets/free-transform.ts';
import { moveElements } from './widgets/move-elements.ts';
import { NumberHandle } from './widgets/number-handle.ts';
import { resizeElements } from './widgets/resize-elements.ts';
import { drawRubberBand } from './widgets/rubber-band.ts';
import { boxOf, SnapLines } from './widgets/snap-lines.ts';
import { ToolLayer } from './widgets/tool-layer.ts';

class FigureLabel extends DrawnElement {}

/**
 * A cell's type is a path into this object, such as `qv.Link`. Graph and paper share it, so a type
 * added here is known to both.
 */
const cellNamespace = { ...shapes, qv: { Element: DrawnElement, Link: DrawnLink, FigureLabelElement: FigureLabel } };

export const createGraph = (): dia.Graph => new dia.Graph({}, { cellNamespace });

/** Ends of a link look like the handles of an element. */
const handle = { tagName: 'circle', attributes: { r: 5, class: 'link-end', cursor: 'move' } };
/**
 * The library runs `preinitialize` before it creates the tool's element, so the tag name and
 * attributes are in place in time. Class fields would be set only after the base constructor had
 * finished.
 */
class SourceHandle extends linkTools.SourceArrowhead {
  override preinitialize(): void {
    Object.assign(this, handle);
  }
}
class TargetHandle extends linkTools.TargetArrowhead {
  override preinitialize(): void {
    Object.assign(this, handle);
  }
}

/** Around both ends, on one side. */
const oneSide = (
  vertices: g.Point[],
  { side, padding }: { side: 'left' | 'right' | 'top' | 'bottom'; padding: number },
  view: dia.LinkView,
) => {
  // With side `left`, padding 20, a source at x 100 and a target at x 40, `farthest` is 20. The
  // route leaves the source anchor level to x 20, passes the link's own vertices, and comes back
  // level with the target anchor.
  const [from, to] = [view.sourceBBox, view.targetBBox];
  const [start, end] = [view.sourceAnchor, view.targetAnchor];
  const farthest = {
    left: Math.min(from.x, to.x) - padding,
    right: Math.max(from.corner().x, to.corner().x) + padding,
    top: Math.min(from.y, to.y) - padding,
    bottom: Math.max(from.corner().y, to.corner().y) + padding,
  }[side];
  const at = (point: g.Point) => (side === 'left' || side === 'right' ? new g.Point(farthest, point.y) : new g.Point(point.x, farthest));
  return [at(start), ...vertices, at(end)];
};

/** "2/5", top centre. */
export function writeSheetNumber(paper: dia.Paper, text: string): void {
  const { fontFamily, fontSize } = drawingTextStyles.sheetNumber;
  // The y of an SVG text is its baseline, so it lies nearly one font size down to keep the digits
  // below the top edge.
  const number = V('text', { class: 'sheet-number', x: paper.getArea().width / 2, y: fontSize * 0.95, 'text-anchor': 'middle' });
  number.attr({ 'font-family': fontFamily, 'font-size': fontSize, fill: '#000' }).node.textContent = text;
  // Put first among the cells, so that cells drawn later lie over the number.
  paper.cells.prepend(number.node);
}

/** Also for pictures of sheets that nobody edits. */
export function createPaper(graph: dia.Graph, { width, height }: Size, options: dia.Paper.Options = {}): dia.Paper {
  return new dia.Paper({
    el: document.createElement('div'),
    model: graph,
    width,
    height,
    async: true,
    cellViewNamespace: cellNamespace,
    elementView: () => ElementDrawing as any,
    routerNamespace: { ...routers, oneSide } as any,
    defaultConnectionPoint: connectionPoint as any,
    sorting: dia.Paper.sorting.APPROX,
    ...options,
  });
}

export interface SheetEditorOptions {
  readonly graph: dia.Graph;
  readonly size: Size;
  /** "2/5" */
  readonly sheetNumber: string;
  readonly newLink: () => dia.Link;
  readonly onOpen: (cell: dia.Cell) => void;
}

export class SheetEditor {
  /** Either elements or one link. */
  @tracked selected: readonly dia.Cell[] = [];
  /** The same, unseen by rendering: a screen shows the sheet while it is being drawn. */
  private withTools: readonly dia.Cell[] = [];
  @tracked zoomValue = 1;
  /**
   * A counter whose value means nothing: `renew` raises it, and whatever has called `read` while
   * rendering renders again.
   */
  @tracked private drawing = 0;
  readonly graph: dia.Graph;
  readonly paper: dia.Paper;
  readonly layer: ToolLayer;
  private readonly size: Size;
  private readonly snapLines: SnapLines;
  private frame: FreeTransform | undefined;
  private numberHandle: NumberHandle | undefined;
  /**
   * Each frame keeps a function instead of fixed boxes, so that `placeFrames` can ask anew where
   * the elements are.
   */
  private frames: { readonly el: HTMLElement; readonly boxes: () => readonly Box[] }[] = [];
  private isRenewing = false;
  private isChanged = false;

  constructor({ graph, size, sheetNumber, newLink, onOpen }: SheetEditorOptions) {
    this.graph = graph;
    this.size = size;
    // Starts frozen: nothing is drawn, and `showTools` puts up no tools, until `appendTo` has put
    // the paper into the page.
    this.paper = createPaper(graph, size, {
      frozen: true,
      gridSize: 5,
      defaultLink: newLink,
      linkPinning: true,
      snapLinks: { radius: 20 },
      preventDefaultBlankAction: false,
      interactive: { elementMove: false, addLinkFromMagnet: false, labelMove: true },
    });
    writeSheetNumber(this.paper, sheetNumber);
    this.layer = new ToolLayer(this.paper);
    this.snapLines = new SnapLines(this.layer, (element) => !isLooseNumber(element.get('shape')));
    this.paper.el.addEventListener('pointerdown', this.onPress);
    // Link presses come through the library, which also drags link ends and vertices. `onPress`
    // sees them too but does nothing for a link.
    this.paper.on('link:pointerdown', (view: dia.LinkView) => this.select([view.model]));
    this.paper.on('cell:pointerdblclick', (view: dia.CellView) => onOpen(view.model));
    // The paper draws asynchronously, so frames are placed again after each drawing, when the
    // views have their new measures.
    this.paper.on('render:done', this.placeFrames);
    graph.on('change', this.renew);
    graph.on('remove reset', this.keepExisting);
  }

  /** Draws the sheet only now: an element that is not in the page cannot tell which of its lines are visible. */
  appendTo(parent: Element): void {
    parent.append(this.paper.el);
    this.paper.unfreeze();
    this.paper.updateViews();
    // Cells selected while the paper was frozen get their tools here.
    this.showTools();
  }

  destroy(): void {
    // Comes first, because taking the tools down still needs the layer and the paper. The graph
    // was handed in and may outlive the editor, so its listeners are taken off one by one.
    this.select([]);
    this.graph.off('change', this.renew);
    this.graph.off('remove reset', this.keepExisting);
    this.layer.destroy();
    this.paper.remove();
  }

  get elements(): readonly DrawnElement[] {
    return this.selected.filter((cell) => cell.isElement()) as unknown as DrawnElement[];
  }

  get link(): DrawnLink | undefined {
    return this.selected.find((cell) => cell.isLink()) as DrawnLink | undefined;
  }

  /** For screens: read again after every change of the drawing. */
  read<Value>(cell: dia.Cell, name: string): Value {
    // `cell.get` is not tracked by itself; touching the counter is what ties the reader to later
    // changes.
    void this.drawing;
    return cell.get(name);
  }

  change(action: () => void): void {
    this.graph.startBatch('inspector', { ui: true });
    action();
    this.graph.stopBatch('inspector', { ui: true });
  }

  select(cells: readonly dia.Cell[]): void {
    // Order does not count. Without this return, selecting the same cells again would tear down
    // and rebuild their tools and make screens render for nothing.
    const isSame = cells.length === this.selected.length && cells.every((cell) => this.selected.includes(cell));
    if (isSame) return;
    this.selected = this.withTools = cells;
    this.showTools();
  }

  /** By keyboard, in reading order. */
  selectNext(step: 1 | -1): void {
    const all = this.graph.getElements().sort((a, b) => a.position().y - b.position().y || a.position().x - b.position().x);
    // Going forward starts from the last selected element, going back from the first, in the order
    // of selection.
    const at = all.indexOf(this.elements.at(step > 0 ? -1 : 0)!);
    // Adding the length wraps around both ends: of five elements, forward from index 4 gives 10 %
    // 5 = 0, and back from index 0 gives 4. On a sheet without elements the index is NaN and
    // nothing is selected.
    const next = all[(at + step + all.length) % all.length];
    if (next) this.select([next]);
  }

  zoomTo = (zoom: number): void => {
    this.zoomValue = zoom;
    this.paper.scale(zoom);
    // Computed from the unzoomed size, so repeated calls do not add up: a sheet 600 wide is 900 at
    // zoom 1.5 and 600 again at zoom 1.
    this.paper.setDimensions(this.size.width * zoom, this.size.height * zoom);
  };

  /** The place of a pointer on the sheet, on its grid. */
  pointAt({ clientX, clientY }: { readonly clientX: number; readonly clientY: number }): dia.Point {
    // With the grid of 5 set in the constructor, a pointer at (13, 22) on the sheet gives (15,
    // 20), at any zoom.
    return this.paper.clientToLocalPoint(clientX, clientY).snapToGrid(this.paper.options.gridSize!);
  }

  /** What a cell covers, with its number: for frames around numbers, and for bringing a part into view. */
  boxesOf(cell: dia.Cell): readonly Box[] {
    if (cell.isLink()) return [cell.getBBox()];
    const element = cell as unknown as DrawnElement;
    // Needs the view to exist, so a cell just added must have been through `updateViews` first.
    const { numberBox } = element.findView(this.paper) as ElementDrawing;
    const { x, y } = element.position();
    // The view gives the number's box relative to its element: with the element at (100, 50), a
    // box at (-20, 10) lies at (80, 60) on the sheet.
    const number = numberBox && { ...numberBox, x: numberBox.x + x, y: numberBox.y + y };
    if (isLooseNumber(element.drawn.shape) && number) return [number];
    // The number comes last, and `showBoxes` counts on that when it takes the last box.
    return number ? [boundsOf(boxOf(element)), number] : [boundsOf(boxOf(element))];
  }

  private onPress = (press: PointerEvent) => {
    if (press.button) return;
    const view = this.paper.findView(press.target as Element) as dia.CellView | undefined;
    const isAdding = press.shiftKey || press.ctrlKey || press.metaKey;
    if (!view) {
      if (!isAdding) this.select([]);
      // The current elements are read when the band delivers its own, and the set drops those that
      // are in both. A selected link is left out, since a selection does not mix links with
      // elements.
      drawRubberBand(press, this.layer, (elements) => this.select(isAdding ? [...new Set([...this.elements, ...elements])] : elements));
    } else if (view.model.isElement()) {
      const element = view.model as unknown as DrawnElement;
      const mates = this.matesOf(element);
      const isSelected = this.selected.includes(element);
      // A group goes in or out as a whole. A plain press on something already selected changes
      // nothing, so that a drag can move all of the selection.
      if (isAdding) this.select(isSelected ? this.elements.filter((other) => !mates.includes(other)) : [...this.elements, ...mates]);
      else if (!isSelected) this.select(mates);
      // Reads the selection after the lines above have changed it, so one press both selects and
      // drags.
      moveElements(press, this.elements, this.layer, this.snapLines);
    }
  };

  private matesOf(element: DrawnElement): readonly DrawnElement[] {
    const { groupID } = element.drawn;
    // An element without a group, or with an empty group id, is its own only mate.
    return groupID ? (this.graph.getElements() as DrawnElement[]).filter((other) => other.drawn.groupID === groupID) : [element];
  }

  private showTools() {
    // Tools are not updated but taken down and built anew for the present selection. The clearing
    // comes before the check for a frozen paper, so old tools go in either case.
    this.paper.removeTools();
    this.paper.el.querySelector('.is-selected')?.classList.remove('is-selected');
    this.frame?.remove();
    this.numberHandle?.remove();
    this.frame = this.numberHandle = undefined;
    // `splice(0)` empties the list as it hands over the old frames, so `placeFrames` cannot place
    // one that was removed.
    for (const { el } of this.frames.splice(0)) el.remove();
    if (this.paper.isFrozen()) return;
    this.paper.updateViews(); // a cell that was just added has no view yet
    const elements = this.withTools.filter((cell) => cell.isElement()) as unknown as DrawnElement[];
    const link = this.withTools.find((cell) => cell.isLink());
    // A link gets its handles and a single element the full frame. Several elements, or one loose
    // number, get plain boxes.
    if (link) this.showLinkTools(link);
    else if (elements.length === 1 && !isLooseNumber(elements[0]!.drawn.shape)) this.showFrame(elements[0]!);
    else if (elements.length) this.showBoxes(elements);
  }

  private showLinkTools(link: dia.Link) {
    const view = link.findView(this.paper);
    view.el.classList.add('is-selected');
    view.addTools(new dia.ToolsView({ tools: [new linkTools.Vertices(), new SourceHandle(), new TargetHandle()] }));
  }

  private showFrame(element: DrawnElement) {
    const isLocked = element.drawn.isLocked === true;
    const isLabel = element.drawn.shape === 'figureLabel';
    // A locked element keeps its frame but can be neither turned nor resized. A figure label
    // cannot be resized, and the return below leaves it without number and link handles.
    const options = { canRotate: !isLocked && canRotate(element.drawn.shape), canResize: !isLocked && !isLabel, onAutosize: () => {} };
    this.frame = new FreeTransform(this.layer, { element, snapLines: this.snapLines, ...options });
    this.frame.keepsRatio = element.drawn.lockAspectRatio === true;
    if (isLabel) return;
    this.numberHandle = new NumberHandle(this.layer, element);
    const handle = Object.assign(document.createElement('div'), { className: 'link-handle', title: 'Drag to draw a link' });
    handle.addEventListener('pointerdown', (press) => {
      // The handle lies inside the frame; without this the press would also reach the frame and
      // start a second action there.
      press.stopPropagation();
      // The view is looked up at the press, not when the handle is made. Selecting the finished
      // link replaces this frame with the link's handles.
      drawLink(press, element.findView(this.paper) as dia.ElementView, (link) => this.select([link]));
    });
    this.frame.el.append(handle);
  }

  private showBoxes(elements: readonly DrawnElement[]) {
    const add = (className: string, boxes: () => readonly Box[]) => {
      const el = Object.assign(document.createElement('div'), { className });
      this.frames.push({ el, boxes });
      return el;
    };
    // The last box is the number's if the element has one, otherwise the element's own.
    for (const element of elements) add('selection-box', () => [this.boxesOf(element).at(-1)!]);
    if (elements.length > 1) {
      // Spans elements and numbers alike. A single loose number gets its box but neither this
      // frame nor the handle for resizing.
      const whole = add('selection-frame', () => elements.flatMap((element) => this.boxesOf(element)));
      const handle = Object.assign(document.createElement('div'), { className: 'resize-handle' });
      handle.addEventListener('pointerdown', (press) => {
        press.stopPropagation();
        // Locked elements are sorted out at the press, so a lock set after the frame was made
        // still counts.
        resizeElements(
          press,
          elements.filter((element) => !element.drawn.isLocked),
          this.layer,
          false,
        );
      });
      whole.append(handle);
    }
    // Placed at once, because the next `render:done` may come only when something on the sheet
    // changes.
    this.placeFrames();
  }

  private placeFrames = () => {
    for (const { el, boxes } of this.frames) this.layer.place(el, unite(boxes()));
  };

  /** Once a frame, however many cells a drag changes. Screens show no positions, so a move does not concern them. */
  private renew = (cell: dia.Cell) => {
    // Has to stand before the return below, so that changes made while a frame is already awaited
    // are noted too. Ten moves and one new label within a frame raise the counter once; moves
    // alone do not raise it.
    this.isChanged ||= Object.keys(cell.changed).some((name) => name !== 'position');
    if (this.isRenewing) return;
    this.isRenewing = true;
    requestAnimationFrame(() => {
      this.isRenewing = false;
      if (this.isChanged) this.drawing++;
      this.isChanged = false;
    });
  };

  /**
   * Looks the cells up by id: after a reset it finds the new objects, and removed ones drop out.
   * `select` compares objects, so new ones get new tools, while removing an unselected cell
   * changes nothing. It also takes removed elements out of the frames, whose boxes need a view.
   */
  private keepExisting = () => this.select(this.selected.flatMap((cell) => this.graph.getCell(cell.id) ?? []));
}
