/** One view of a sheet. Interactive, it has the selection and the tools; otherwise it renders off-screen for pictures and measuring. */
import { connectionPoints, connectionStrategies, dia, routers } from '@joint/core';
import { tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { HiddenMeasureDiv } from '../../common/page/hidden-measure-div.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { DrawingTextStyles } from '../cells/drawing-fonts.ts';
import { DrawingLink, FigureLabelElement, type BaseElementModel } from '../cells/graph-models.ts';
import type { PageMetrics } from '../cells/page-metrics.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';
import { ElementView, FigureLabelView } from './element-view.ts';
import { defaultConnectionPoint, DrawingLinkView, legacyBoundary, oneSideRightAngle } from './link-view.ts';
import type { SheetCanvas, SheetData } from './sheet-canvas.ts';
import { SheetEditing } from './sheet-editing.ts';
import { StackedPaper } from './stacking.ts';
import { setAttributes, svgNode } from './svg-nodes.ts';
import { moverOf } from './widgets/move-elements.ts';

export type Direction = 'north' | 'south' | 'west' | 'east';

export interface SheetPaperEvents {
  /** Not when a selected cell was removed. */
  onSelectedCellsChange: [];
  /** Before a press selects a cell. `cancel` leaves the selection alone. */
  willSelectCell: [press: { readonly cell: Cell; readonly isMultiSelect: boolean; readonly cancel: () => void }];
  /** Listeners may replace `cells` before they are selected. */
  onDragSelect: [selection: { cells: readonly ElementCell[] }];
  doubleClickElement: [view: dia.ElementView];
  editEquation: [element: ElementCell];
  deleteFigure: [];
  /** A step is wanted beside this one. */
  addLinkedFlowchartElement: [element: ElementCell, direction: Direction];
}

export interface SheetPaperOptions {
  readonly interactive?: boolean;
  readonly stickySettings?: StickySettings | undefined;
}

/** Words and numbers of an element; links don't end on them. */
const wordAttributes = new Set(['partNumber', 'partName', 'label', 'textStylePrefs']);

/** Either elements or one link are selected. Made by the canvas's `createPaper` only. */
export class SheetPaper extends EventEmitter<SheetPaperEvents> {
  readonly canvas: SheetCanvas;
  /** The diagram paper inside. Its own operations convert points, find views and render what is pending. */
  readonly paper: dia.Paper;
  stickySettings: StickySettings | undefined;
  @tracked zoomValue = 1;
  @tracked gridSize = 1;
  @tracked private elements: readonly ElementCell[] = [];
  @tracked private link: LinkCell | undefined;
  private readonly container = new HiddenMeasureDiv();
  private readonly sheetNumber = svgNode('text', { class: 'sheet-number', fill: 'black', 'text-anchor': 'middle' });
  private editing: SheetEditing | undefined;
  @tracked private metrics: PageMetrics;
  private data: SheetData | undefined;

  constructor(canvas: SheetCanvas, { interactive = false, stickySettings }: SheetPaperOptions) {
    super();
    this.canvas = canvas;
    this.stickySettings = stickySettings;
    this.metrics = canvas.pageMetrics;
    const el = document.createElement('div');
    this.container.el.append(el); // in the page, or an element could not tell which of its lines are visible
    this.paper = new StackedPaper({
      el,
      model: canvas.graph,
      async: true,
      gridSize: 1,
      sorting: dia.Paper.sorting.APPROX,
      preventDefaultBlankAction: false,
      preventContextMenu: false,
      interactive: false,
      highlighting: { connecting: { name: 'addClass', options: { className: 'element-highlighted' } } },
      elementView: viewClassForModel as any,
      linkView: viewClassForModel as any,
      defaultLink: ((view?: dia.ElementView) => this.newLink(view?.model as BaseElementModel | undefined)) as any,
      defaultConnectionPoint: defaultConnectionPoint as any,
      connectionPointNamespace: { ...connectionPoints, legacyBoundary } as any,
      connectionStrategy: connectionStrategies.pinRelative,
      routerNamespace: { ...routers, oneSideRightAngle } as any,
      validateConnection: validateConnection as any,
      onViewUpdate: updateConnectedLinks,
      getMediaUrl: (hash: string) => canvas.getMediaUrl(hash),
    } as object);
    const showNumber = () => this.paper.cells.prepend(this.sheetNumber);
    showNumber();
    this.paper.listenTo(canvas.graph, 'reset', showNumber); // all that is on the sheet is drawn anew then
    this.setDrawingTextStyles(canvas.drawingTextStyles);
    this.sheetData = canvas.sheetData;
    this.pageMetrics = canvas.pageMetrics;
    this.interactive = interactive;
  }

  get graph(): dia.Graph {
    return this.canvas.graph;
  }

  get interactive(): boolean {
    return this.editing !== undefined;
  }
  /** Switching off clears the selection without an event. */
  set interactive(isOn: boolean) {
    if (isOn === this.interactive) return;
    if (isOn) {
      this.editing = new SheetEditing(this);
      this.editing.tools.show(this.selectedCells); // undo selects before the sheet is shown
    } else {
      this.clearSelection({ triggerEvent: false });
      this.editing?.destroy();
      this.editing = undefined;
    }
    this.paper.setInteractivity(isOn ? this.editing!.interactions : false);
  }

  // Page

  get sheetData(): SheetData | undefined {
    return this.data;
  }
  set sheetData(data: SheetData | undefined) {
    this.data = data;
    const text = data ? `${data.sheetNumber}/${data.totalSheets}` : '';
    // thumbnails follow every change
    if (this.sheetNumber.textContent !== text) this.sheetNumber.textContent = text;
  }

  get pageMetrics(): PageMetrics {
    return this.metrics;
  }
  set pageMetrics(metrics: PageMetrics) {
    this.metrics = metrics;
    this.fitToPage();
    const { width, height } = metrics.clientSize;
    const [x, y] = height > width ? [width / 2, 0] : [width, height / 2];
    const place = { x, y, 'dominant-baseline': 'text-before-edge', transform: height > width ? undefined : `rotate(90 ${x} ${y})` };
    setAttributes(this.sheetNumber, place);
  }

  setDrawingTextStyles({ sheetNumber: { fontFamily, fontSize } }: DrawingTextStyles): void {
    setAttributes(this.sheetNumber, { 'font-family': fontFamily, 'font-size': fontSize });
  }

  /** Shown into the parent; `remove` takes it off the screen and it goes on rendering. */
  appendTo(parent: Element): void {
    parent.append(this.paper.el);
  }
  remove(): void {
    this.container.el.append(this.paper.el);
  }

  /** The caller keeps the zoom above 0. */
  zoomTo = (zoom: number): void => {
    this.paper.scale(zoom);
    this.fitToPage(zoom);
    this.zoomValue = zoom;
  };
  zoomBy(difference: number): void {
    this.zoomTo(this.zoomValue + difference);
  }

  setGridSize(size: number): void {
    this.paper.setGridSize(size);
    this.paper.el.style.setProperty('--grid', `${size}px`);
    this.gridSize = size;
  }

  setSnaplines(isOn: boolean): void {
    this.editing?.setSnapLines(isOn);
  }

  /** Until `destroy`. */
  get isInUse(): boolean {
    return this.canvas.papers.includes(this);
  }

  destroy(): void {
    const { papers } = this.canvas;
    if (!this.isInUse) return;
    this.interactive = false;
    papers.splice(papers.indexOf(this), 1);
    this.paper.remove();
    this.container.destroy();
  }

  // Selection

  get selectedElements(): readonly ElementCell[] {
    return this.elements;
  }
  get selectedLink(): LinkCell | undefined {
    return this.link;
  }
  /** The link alone, or the elements. */
  get selectedCells(): readonly Cell[] {
    return this.link ? [this.link] : this.elements;
  }

  /** Cells that this paper doesn't show are left out. */
  selectElements(cells: readonly ElementCell[]): void {
    this.paper.updateViews(); // a cell that was just added has no view yet
    this.select([...new Set(cells)].filter(({ model }) => this.paper.findViewByModel(model)));
  }

  selectLink(cell?: LinkCell): void {
    if (cell !== this.link) this.select(cell ? [cell] : []);
  }

  clearSelection({ triggerEvent = true }: { readonly triggerEvent?: boolean } = {}): void {
    this.select([], triggerEvent);
  }

  /** Not beyond the page. */
  translateSelection(dx: number, dy: number): void {
    const free = this.elements.filter(({ isLocked }) => !isLocked).map(({ model }) => model);
    if (!free.length) return;
    const { bounds, moveTo } = moverOf(free, this.paper);
    this.graph.startBatch('translate');
    moveTo(bounds.x + dx, bounds.y + dy);
    this.graph.stopBatch('translate');
  }

  /** For a press beside the sheet. On it, every press that meets nothing draws one. */
  drawRubberBand(press: PointerEvent): void {
    this.editing?.drawBand(press);
  }

  /** When exactly one element is selected and it can be edited so. */
  /** Whether exactly one element is selected, with points that can be moved. */
  get canEditPath(): boolean {
    return this.editing?.tools.canEditPath ?? false;
  }
  showPathEditor(): void {
    this.editing?.tools.showPathEditor();
  }

  /** Elements, or one link. For the tools: others name what they select. */
  select(cells: readonly Cell[], triggerEvent = true): void {
    this.link = cells.find((cell) => cell.isLink);
    this.elements = this.link ? [] : (cells as readonly ElementCell[]);
    this.editing?.tools.show(cells);
    if (triggerEvent) this.fire('onSelectedCellsChange');
  }

  private fitToPage(zoom = this.paper.scale().sx) {
    const { width, height } = this.metrics.clientSize;
    this.paper.setDimensions(width * zoom, height * zoom);
  }

  private newLink(source?: BaseElementModel): DrawingLink {
    const ends = source?.drawn.shape === 'numberElement' ? { linkStart: 'none', linkEnd: 'none' } : {};
    return new DrawingLink({ ...this.stickySettings?.links.toObject(), ...ends, figureId: source?.drawn.figureId } as object);
  }
}

function viewClassForModel(model: dia.Cell) {
  if (model.isLink()) return DrawingLinkView;
  return model instanceof FigureLabelElement ? FigureLabelView : ElementView;
}

/** Whole elements of one figure whose shapes take links. */
function validateConnection(
  source: dia.CellView | undefined,
  sourceMagnet: SVGElement | undefined,
  target: dia.CellView | undefined,
  targetMagnet: SVGElement | undefined,
  end: 'source' | 'target',
  link: dia.LinkView,
): boolean {
  const { figureId } = (link.model as DrawingLink).drawn;
  const canJoin = (view?: dia.CellView) => {
    if (!view) return true;
    const model = view.model as BaseElementModel;
    return model.isElement() && model.getShape().canConnectLinks && model.drawn.figureId === figureId;
  };
  return canJoin(source) && canJoin(target) && !(end === 'source' ? sourceMagnet : targetMagnet);
}

/** Renumbering the parts of a full sheet must not reroute its links. */
function updateConnectedLinks(view: Partial<dia.CellView>, flag: number, priority: number, options: object, paper: dia.Paper): void {
  const changed = Object.keys(view.model?.changed ?? {}); // highlights have no model
  if (changed.length && changed.every((name) => wordAttributes.has(name))) return;
  dia.Paper.prototype.options.onViewUpdate!.call(paper, view as dia.CellView, flag, priority, options, paper);
}
