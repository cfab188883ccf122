/** Frames and handles of whatever is selected on a sheet. */
import { dia, linkTools } from '@joint/core';
import { boundsOf, unite, type Box, type ResizeHandle } from '../cells/box-geometry.ts';
import { defaultLeadLineLength, type NumberPosition } from '../cells/cell-styles.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { ElementView } from './element-view.ts';
import { elementActions, lockSign } from './element-actions.ts';
import type { SheetPaper } from './sheet-paper.ts';
import { FreeTransform } from './widgets/free-transform.ts';
import { NumberHandles } from './widgets/number-handles.ts';
import { PathEditor } from './widgets/path-editor.ts';
import { resizeElements } from './widgets/resize-elements.ts';
import { RouteHandle } from './widgets/route-handle.ts';
import { boxOf, type SnapLines } from './widgets/snap-lines.ts';
import type { ToolLayer } from './widgets/tool-layer.ts';

/** Ends of a link look like the handles of an element. */
const handle = { tagName: 'circle', attributes: { r: 5, class: 'link-end', cursor: 'move' } };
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
const anchorLooks = { r: 4, class: 'link-anchor' };
const anchorOptions = { restrictArea: false, customAnchorAttributes: anchorLooks, defaultAnchorAttributes: anchorLooks };

/** An anchor lies over the middle of what the link joins, which is meant by a click; a drag moves the anchor. */
function onStillClick(el: Element, act: () => void): void {
  let from: MouseEvent | undefined;
  el.addEventListener('pointerdown', (press) => (from = press as MouseEvent));
  el.addEventListener('click', (event) => {
    const { clientX, clientY } = event as MouseEvent;
    if (from && Math.hypot(clientX - from.clientX, clientY - from.clientY) < 3) act();
  });
}

const autosizeDirections = (handle: ResizeHandle): readonly ('horizontal' | 'vertical')[] => {
  if (handle.includes('-')) return ['horizontal', 'vertical'];
  return [handle === 'top' || handle === 'bottom' ? 'vertical' : 'horizontal'];
};

export class SelectionTools {
  private readonly host: SheetPaper;
  private readonly layer: ToolLayer;
  private readonly snapLines: SnapLines;
  private shown: readonly { remove(): void }[] = [];
  private boxes: readonly { readonly el: HTMLElement; readonly cover: () => Box }[] = [];
  private frame: FreeTransform | undefined;
  private pathEditor: { readonly editor: PathEditor; readonly path: SVGPathElement; readonly element: ElementCell } | undefined;

  constructor(host: SheetPaper, layer: ToolLayer, snapLines: SnapLines) {
    [this.host, this.layer, this.snapLines] = [host, layer, snapLines];
    host.paper.on('render:done', this.follow);
  }

  destroy(): void {
    this.host.paper.off('render:done', this.follow);
    this.clear();
  }

  get isEditingPath(): boolean {
    return this.pathEditor !== undefined;
  }

  show(cells: readonly Cell[]): void {
    this.clear();
    const [first] = cells;
    if (!first) return;
    this.host.paper.updateViews();
    if (first.isLink) this.showLinkTools(first);
    else if (cells.length > 1) this.showBoxes(cells as readonly ElementCell[]);
    else this.showElementTools(first);
  }

  refreshAspectLocked(): void {
    const [element] = this.host.selectedElements;
    if (this.frame && element) this.frame.keepsRatio = element.lockAspectRatio === true;
  }

  get canEditPath(): boolean {
    const [element, ...others] = this.host.selectedElements;
    return !!element && !others.length && !element.isLocked && !!this.viewOf(element).shape.editablePath;
  }
  showPathEditor(): void {
    const [element] = this.host.selectedElements;
    if (!element || !this.canEditPath) return;
    const { shape } = this.viewOf(element);
    const path = shape.editablePath!;
    this.clear();
    this.pathEditor = { element, path, editor: new PathEditor(this.layer, this.viewOf(element), path, () => shape.pathEditUpdate()) };
  }

  private clear() {
    for (const tool of this.shown) tool.remove();
    for (const { el } of this.boxes) el.remove();
    this.pathEditor?.editor.remove();
    [this.shown, this.boxes, this.frame, this.pathEditor] = [[], [], undefined, undefined];
  }

  private viewOf({ model }: ElementCell) {
    return model.findView(this.host.paper) as ElementView;
  }

  private showElementTools(element: ElementCell) {
    const { model, shapeData: shape, isLocked = false } = element;
    const isLooseNumber = element.shape === 'numberElementLeadLine';
    if (isLooseNumber) this.addBoxes([['selection-box', () => this.viewOf(element).covers]]);
    else {
      const options = { canRotate: !isLocked && shape.canRotate, canResize: !isLocked && shape.canResize };
      this.frame = new FreeTransform(this.layer, {
        ...options,
        element: model,
        snapLines: this.snapLines,
        onAutosize: (handle) => this.autosize(element, handle),
      });
      this.frame.el.append(...elementActions(element, this.viewOf(element), this.host, () => this.showPathEditor()));
      this.refreshAspectLocked();
      this.shown = [this.frame];
    }
    if (isLocked || element.isFigure) return;
    const onPlaced = ({ connectionAngle, leadLineAngle }: NumberPosition) => {
      const numberPosition = { connectionAngle, leadLineAngle, leadLineLength: defaultLeadLineLength } as NumberPosition;
      this.host.stickySettings?.elements.setAll({ outsideNumbers: true, numberPosition });
    };
    this.shown = [...this.shown, new NumberHandles(this.layer, { element: model, onPlaced })];
  }

  private autosize(element: ElementCell, handle: ResizeHandle) {
    const options = { ui: true };
    element.model.startBatch('free-transform', options);
    const directions = element.lockAspectRatio ? (['vertical'] as const) : autosizeDirections(handle);
    for (const direction of directions) this.host.canvas.autosizeElement(element, direction);
    element.model.stopBatch('free-transform', options);
  }

  /** A box for each element, one around every group and one around all, with the handle that resizes them together. */
  private showBoxes(elements: readonly ElementCell[]) {
    const covers = (cells: readonly ElementCell[]) => () => unite(cells.map((cell) => boundsOf(boxOf(cell.model))));
    const groups = Map.groupBy(elements, ({ groupID }) => groupID);
    groups.delete(undefined);
    const groupBoxes = [...groups].map(([groupID, selected]): [string, () => Box] => {
      const all = this.host.canvas.elements.filter((element) => element.groupID === groupID);
      return [`group-selection-box${selected.length < all.length ? ' partial-group' : ''}`, covers(all)];
    });
    const boxes = elements.map((element): [string, () => Box] => {
      const isLoose = element.shape === 'numberElementLeadLine';
      return [`selection-box${element.isLocked ? ' locked' : ''}`, isLoose ? () => this.viewOf(element).covers : covers([element])];
    });
    this.addBoxes([...boxes, ...groupBoxes, ['selection-frame', covers(elements)]]);
    elements.forEach((element, index) => element.isLocked && this.boxes[index]!.el.append(lockSign()));
    const resize = Object.assign(document.createElement('div'), { className: 'resize-handle' });
    resize.addEventListener('pointerdown', (press) => {
      press.stopPropagation();
      const free = elements.filter(({ isLocked }) => !isLocked).map(({ model }) => model);
      if (free.length) resizeElements(press, free, this.layer, press.shiftKey);
    });
    this.boxes.at(-1)!.el.append(resize);
  }

  private addBoxes(boxes: readonly (readonly [className: string, cover: () => Box])[]) {
    this.boxes = boxes.map(([className, cover]) => ({ el: Object.assign(document.createElement('div'), { className }), cover }));
    this.placeBoxes();
  }

  private placeBoxes() {
    for (const { el, cover } of this.boxes) this.layer.place(el, cover());
  }

  private showLinkTools(link: LinkCell) {
    const view = link.model.findView(this.host.paper) as dia.LinkView;
    view.el.classList.add('is-selected');
    const remove = () => {
      view.el.classList.remove('is-selected');
      view.removeTools();
    };
    if (link.isLocked) {
      const markup = [{ tagName: 'circle', selector: 'link-locked-indicator', attributes: { r: 3, fill: '#999999' } }];
      view.addTools(new dia.ToolsView({ tools: ['10%', '90%'].map((distance) => new linkTools.Button({ markup, distance })) }));
      this.shown = [{ remove }];
      return;
    }
    const anchors = [new linkTools.SourceAnchor(anchorOptions), new linkTools.TargetAnchor(anchorOptions)];
    for (const [index, end] of [link.source, link.target].entries()) {
      const joined = end?.id && this.host.canvas.getCell(end.id);
      if (joined && joined.isElement) onStillClick(anchors[index]!.el, () => this.host.selectElements([joined]));
    }
    const tools = [new linkTools.Vertices({ snapRadius: 0 }), new TargetHandle(), new SourceHandle(), ...anchors];
    view.addTools(new dia.ToolsView({ tools }));
    this.shown = [{ remove }, new RouteHandle(this.layer, link.model)];
  }

  /** After each rendering: what is drawn may have another place, or the edited path another node. */
  private follow = () => {
    this.placeBoxes();
    if (!this.pathEditor) return;
    const { element, path } = this.pathEditor;
    const view = this.viewOf(element) as ElementView | undefined;
    if (view?.shape.editablePath !== path) this.show(this.host.selectedCells);
  };
}
