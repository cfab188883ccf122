/** Lies over the number of an element. Dragged, it shows the twelve places for the number, which jumps to the nearest. */
import type { dia } from '@joint/core';
import type { Point } from '../../cells/cell-attributes.ts';
import { connectionAngles } from '../../cells/cell-styles.ts';
import type { DrawnElement, ElementDrawing } from '../../cells/element-drawing.ts';
import { trackDrag } from './pointer-drag.ts';
import type { ToolLayer } from './tool-layer.ts';

export class NumberHandle {
  private readonly el = document.createElement('div');
  private readonly layer: ToolLayer;
  private readonly element: DrawnElement;

  constructor(layer: ToolLayer, element: DrawnElement) {
    this.layer = layer;
    this.element = element;
    this.el.className = 'number-handle';
    this.el.addEventListener('pointerdown', this.drag);
    // The number's box comes from the view, so it is read again after each rendering.
    layer.paper.on('render:done', this.update);
    this.update();
  }

  remove(): void {
    this.layer.paper.off('render:done', this.update);
    this.el.remove();
  }

  private get view() {
    return this.element.findView(this.layer.paper) as ElementDrawing;
  }

  private readonly update = () => {
    const { numberBox } = this.view;
    const { x, y } = this.element.position();
    this.el.hidden = !numberBox;
    // The box is relative to the element: with the element at x 100, a box at x -20 is placed at
    // 80. An element without a number hides the handle but keeps it, as a later rendering may
    // bring a number.
    if (numberBox) this.layer.place(this.el, { ...numberBox, x: numberBox.x + x, y: numberBox.y + y });
  };

  private readonly drag = (press: PointerEvent) => {
    press.stopPropagation(); // the paper below would start a rubber band
    const { element, layer } = this;
    const graph: dia.Graph = layer.paper.model;
    // Kept for a cancelled drag. It may be undefined, and setting that again takes the chosen
    // place away.
    const before = element.drawn.numberPosition;
    const { x: left, y: top } = element.position();
    // Worked out once, at the press, and moved from the element's coordinates to the sheet's. They
    // hold for the whole drag, which changes the number's place but not the element's position.
    const places = connectionAngles.map((angle) => {
      const { x, y } = this.view.leadLineStart(angle);
      return { angle, x: x + left, y: y + top };
    });
    const marks = places.map(() => Object.assign(document.createElement('div'), { className: 'number-place' }));
    trackDrag(press, {
      start: () => {
        graph.startBatch('pointer', { cell: element, ui: true });
        layer.el.classList.add('shows-places');
        for (const [index, { x, y }] of places.entries()) layer.place(marks[index]!, { x, y, width: 0, height: 0 });
      },
      move: (event) => {
        const { x, y } = layer.pointOf(event);
        const distance = (place: Point) => Math.hypot(place.x - x, place.y - y);
        // The comparison is strict, so between two places equally far away the earlier one in
        // `connectionAngles` wins.
        const { angle } = places.reduce((best, place) => (distance(place) < distance(best) ? place : best));
        // The pointer moves far more often than the nearest place changes; without this each move
        // would set a new object and so change the element.
        if (angle === element.drawn.numberPosition?.connectionAngle) return;
        // Both angles are set alike, so the line leaves the element in the direction of its place.
        // Other properties of the position are kept from before the drag.
        element.set('numberPosition', { ...before, connectionAngle: angle, leadLineAngle: angle }, { ui: true });
      },
      end: (cancelled) => {
        // Put back before the batch closes, so that the cancelled drag and its reversal fall into
        // one batch.
        if (cancelled) element.set('numberPosition', before, { ui: true });
        graph.stopBatch('pointer', { cell: element, ui: true });
        layer.el.classList.remove('shows-places');
        for (const mark of marks) mark.remove();
      },
    });
  };
}
