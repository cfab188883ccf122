/**
 * Handles of a number outside its element. Dragged by itself or at the element's end of its line, it goes to the nearest of twelve
 * places around the element; at its own end the line turns.
 */
import type { dia } from '@joint/core';
import type { Point } from '../../cells/cell-attributes.ts';
import { connectionAngles, type NumberPosition } from '../../cells/cell-styles.ts';
import type { BaseElementModel } from '../../cells/graph-models.ts';
import { shouldRenderNumberOutside } from '../../cells/label-layout.ts';
import type { ElementView } from '../element-view.ts';
import { trackDrag } from './pointer-drag.ts';
import type { ToolLayer } from './tool-layer.ts';

export interface NumberHandlesOptions {
  readonly element: BaseElementModel;
  /** New elements take the same place. */
  readonly onPlaced: (place: NumberPosition) => void;
}

export class NumberHandles {
  private readonly layer: ToolLayer;
  private readonly options: NumberHandlesOptions;
  /** Over the number. */
  private readonly number = this.createHandle('number-handle', (press) => this.place(press));
  /**
   * These fields are filled before the constructor's body runs, when `layer` and `options` are not
   * set yet. That works because `createHandle` doesn't touch them and the callbacks read them only
   * at a press.
   */
  private readonly start = this.createHandle('line-handle', (press) => this.place(press));
  private readonly end = this.createHandle('line-handle', (press) => this.turn(press));

  constructor(layer: ToolLayer, options: NumberHandlesOptions) {
    this.layer = layer;
    this.options = options;
    // The handles follow what the view has drawn, so they are placed again after each rendering.
    // `remove` has to take this listener off, or the paper would go on calling it for handles that
    // are gone.
    layer.paper.on('render:done', this.update);
    this.update();
  }

  remove(): void {
    this.layer.paper.off('render:done', this.update);
    for (const handle of [this.number, this.start, this.end]) handle.remove();
  }

  private get view() {
    return this.options.element.findView(this.layer.paper) as ElementView;
  }

  /** A loose number is moved like any element: its line points at whatever it is put on. */
  private get isLoose() {
    return this.options.element.drawn.shape === 'numberElementLeadLine';
  }

  private createHandle(className: string, drag: (press: PointerEvent) => void) {
    const handle = Object.assign(document.createElement('div'), { className });
    handle.addEventListener('pointerdown', (press) => {
      press.stopPropagation(); // the paper below would start a rubber band
      drag(press);
    });
    return handle;
  }

  private readonly update = () => {
    const { number } = this.view;
    const { drawn } = this.options.element;
    const { x, y } = this.options.element.position();
    // Needs both a number that was drawn and a style that puts it outside. The path of the line is
    // asked for only after this check.
    const isShown = number.box !== undefined && shouldRenderNumberOutside(drawn);
    this.end.hidden = !isShown;
    // A loose number keeps only the handle at the end of its line.
    this.number.hidden = this.start.hidden = !isShown || this.isLoose;
    if (!isShown) return;
    const { start, end } = number.getLeadLinePath(drawn.numberPosition);
    // The path is relative to the element, so its position is added. A box of no size marks a bare
    // point, on which the style sheet can centre the handle.
    const show = (handle: HTMLElement, place: Point) => this.layer.place(handle, { x: x + place.x, y: y + place.y, width: 0, height: 0 });
    show(this.end, end);
    if (this.isLoose) return;
    show(this.start, start);
    this.layer.place(this.number, { ...number.box!, x: number.box!.x + x, y: number.box!.y + y });
  };

  /**
   * Serves the number and the element's end of the line alike. The pointer is compared with the
   * twelve attach points on the sheet, and the nearest sets both angles, so a line that was turned
   * before points straight out again.
   */
  private place(press: PointerEvent) {
    const { x: left, y: top } = this.options.element.position();
    const places = connectionAngles.map((angle) => {
      const { x, y } = this.view.number.leadLineAttachPoint(angle);
      return { angle, x: x + left, y: y + top };
    });
    this.change(press, places, (pointer) => {
      const distance = (place: Point) => Math.hypot(place.x - pointer.x, place.y - pointer.y);
      const { angle } = places.reduce((best, place) => (distance(place) < distance(best) ? place : best));
      return { connectionAngle: angle, leadLineAngle: angle };
    });
  }

  /**
   * Returns only the angle of the line; `change` fills in the connection from before the drag, so
   * the number's line stays attached where it was. The start of the line is read once, at the
   * press, and is the pivot for the whole drag.
   */
  private turn(press: PointerEvent) {
    const { element } = this.options;
    const { x, y } = element.position();
    const { start } = this.view.number.getLeadLinePath(element.drawn.numberPosition);
    this.change(press, [], (pointer) => ({ leadLineAngle: nearestAngle({ x: x + start.x, y: y + start.y }, pointer) }));
  }

  /**
   * The common course of both drags. `places` decides between them: with an empty list there are
   * no marks, no highlighted layer and no call of `onPlaced`.
   */
  private change(press: PointerEvent, places: readonly Point[], placeAt: (pointer: Point) => NumberPosition) {
    const { layer } = this;
    const { element, onPlaced } = this.options;
    const graph: dia.Graph = layer.paper.model;
    const before = element.drawn.numberPosition;
    const marks = places.map(() => Object.assign(document.createElement('div'), { className: 'number-place' }));
    trackDrag(press, {
      start: () => {
        graph.startBatch('pointer', { cell: element, ui: true });
        layer.el.classList.toggle('shows-places', places.length > 0);
        for (const [index, { x, y }] of places.entries()) layer.place(marks[index]!, { x, y, width: 0, height: 0 });
      },
      move: (event) => {
        // Built on the position before the drag, not on the current one, so nothing from an
        // earlier move is carried along.
        const place = { ...before, ...placeAt(layer.pointOf(event)) };
        // Compared as text, because each move builds a new object. The order of the keys doesn't
        // disturb this: a place set by an earlier move was put together in the same way.
        if (JSON.stringify(place) !== JSON.stringify(element.drawn.numberPosition)) element.set('numberPosition', place, { ui: true });
      },
      // A cancelled drag restores the old position and reports nothing. Otherwise `onPlaced` hears
      // of the place only if the connection differs from the one before, so dragging away and back
      // is no choice. Both happen before the batch closes.
      end: (cancelled) => {
        const place = element.drawn.numberPosition!;
        if (cancelled) element.set('numberPosition', before, { ui: true });
        else if (places.length && place.connectionAngle !== before?.connectionAngle) onPlaced(place);
        graph.stopBatch('pointer', { cell: element, ui: true });
        layer.el.classList.remove('shows-places');
        for (const mark of marks) mark.remove();
      },
    });
  }
}

/** One of `connectionAngles`; halfway between two, the first of them. */
export function nearestAngle(from: Point, to: Point): number {
  // Counter-clockwise from the right. The y axis of the sheet points down, hence `from.y - to.y`:
  // a pointer straight above gives 90, one straight below -90.
  const angle = (Math.atan2(from.y - to.y, to.x - from.x) * 180) / Math.PI;
  // The shorter way round between two angles, from 0 to 180. For a candidate of 330 and an angle
  // of -20, which is 340, it is (330 + 20 + 540) % 360 - 180 = -10, so a miss of 10 and not 350.
  const miss = (candidate: number) => Math.abs(((candidate - angle + 540) % 360) - 180);
  const angles: readonly number[] = connectionAngles;
  // Floating point can make one of two equal misses a trifle smaller. The margin keeps such a tie
  // with the earlier candidate, so the result doesn't depend on rounding.
  return angles.reduce((best, candidate) => (miss(candidate) < miss(best) - 1e-9 ? candidate : best));
}
