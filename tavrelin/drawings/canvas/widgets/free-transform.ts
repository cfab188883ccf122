/** The frame around one selected element: eight resize handles and one that turns it. */
import type { dia } from '@joint/core';
import type { Point } from '../../cells/cell-attributes.ts';
import { boundsOf, handleSides, resizeBox, turn, type Box, type ResizeHandle } from '../../cells/box-geometry.ts';
import { trackDrag } from './pointer-drag.ts';
import type { MovingSides } from './snap-guides.ts';
import { boxOf, type SnapLines } from './snap-lines.ts';
import type { ToolLayer } from './tool-layer.ts';

export interface FreeTransformOptions {
  readonly element: dia.Element;
  readonly snapLines: SnapLines;
  readonly canRotate: boolean;
  /** False for locked elements and for shapes that can't be resized. */
  readonly canResize: boolean;
  /** A double click on a handle. */
  readonly onAutosize: (handle: ResizeHandle) => void;
}

const BATCH = 'free-transform';
/**
 * Indexed by eighths of a turn, clockwise from straight up. Four are enough, as opposite handles
 * share a cursor.
 */
const cursors = ['ns', 'nesw', 'ew', 'nwse'];

export class FreeTransform {
  readonly el = document.createElement('div');
  private readonly layer: ToolLayer;
  private readonly options: FreeTransformOptions;

  constructor(layer: ToolLayer, options: FreeTransformOptions) {
    this.layer = layer;
    this.options = options;
    this.el.className = 'free-transform';
    for (const name of options.canResize ? (Object.keys(handleSides) as ResizeHandle[]) : []) {
      const handle = this.addHandle('resize-handle', (press) => this.resize(press, name));
      const [side, end] = handleSides[name];
      // The sides count from the middle of the frame: -1 lands at 0%, 0 at 50% and 1 at 100%, so
      // the handles follow the frame's size without being placed again.
      Object.assign(handle.style, { left: `${50 + 50 * side}%`, top: `${50 + 50 * end}%` });
      handle.dataset.handle = name;
      handle.addEventListener('dblclick', () => options.onAutosize(name));
    }
    if (options.canRotate) this.addHandle('rotate-handle', (press) => this.rotate(press));
    // `update` is an arrow function kept in a field, so that `remove` can take off the very same
    // listener. The first call comes after the handles are added, because it sets their cursors.
    options.element.on('change:position change:size change:angle', this.update);
    this.update();
  }

  get keepsRatio(): boolean {
    return this.el.classList.contains('keeps-ratio');
  }
  /**
   * The class on the frame is the only place where this is kept. `resize` reads it at every move,
   * so a change during a drag takes effect at the next one.
   */
  set keepsRatio(on: boolean) {
    this.el.classList.toggle('keeps-ratio', on);
  }

  remove(): void {
    this.options.element.off('change:position change:size change:angle', this.update);
    this.el.remove();
  }

  private readonly update = () => {
    const box = boxOf(this.options.element);
    this.layer.place(this.el, box);
    for (const handle of this.el.querySelectorAll<HTMLElement>('[data-handle]')) {
      const [side, end] = handleSides[handle.dataset.handle as ResizeHandle];
      // The handle's own direction plus the turn of the element. Side 1, end 0 points to 90
      // degrees; on an element turned by 45 that makes 135, or 3 eighths, which is `nwse`.
      // Directions can be negative: -90 gives -2, and adding 4 before the second remainder makes
      // it 2, `ew`.
      const direction = (Math.atan2(side, -end) * 180) / Math.PI + (box.angle ?? 0);
      handle.style.cursor = `${cursors[((Math.round(direction / 45) % 4) + 4) % 4]}-resize`;
    }
  };

  private addHandle(className: string, onPress: (press: PointerEvent) => void) {
    const handle = Object.assign(document.createElement('div'), { className });
    handle.addEventListener('pointerdown', (press) => {
      press.stopPropagation(); // the paper below would start a rubber band
      onPress(press);
    });
    this.el.append(handle);
    return handle;
  }

  /**
   * Each move is worked out from the box and the pointer at the press, not from the move before,
   * so rounding to the grid doesn't add up over a drag.
   */
  private resize(press: PointerEvent, handle: ResizeHandle) {
    const { element, snapLines } = this.options;
    const from = this.layer.pointOf(press);
    const start = boxOf(element);
    const sides = uprightSides(handle, start.angle);
    snapLines.start([element]);
    this.change(press, (event) => {
      const point = this.layer.pointOf(event);
      const options = { keepRatio: this.keepsRatio || event.shiftKey, grid: this.layer.paper.options.gridSize };
      const box = resizeBox(start, handle, { x: point.x - from.x, y: point.y - from.y }, options);
      // Snapping shifts single sides, which would spoil a kept ratio, and a slanted element has no
      // sides to line up. Both keep the box as the grid left it.
      if (!sides || options.keepRatio) return box;
      const { dx, dy } = snapLines.snap(boundsOf(box), sides);
      return resizeBox(box, handle, { x: dx, y: dy }); // exactly, off the grid
    });
  }

  /**
   * Only the difference between two pointer directions counts, so the element doesn't jump when
   * the handle is grabbed off its centre. Adding 720 keeps the sum positive before the remainder:
   * from 10 degrees, a turn by -30 gives 700 % 360 = 340.
   */
  private rotate(press: PointerEvent) {
    const start = boxOf(this.options.element);
    const centre = { x: start.x + start.width / 2, y: start.y + start.height / 2 };
    const from = directionOf(centre, this.layer.pointOf(press));
    this.change(press, (event) => {
      const turned = directionOf(centre, this.layer.pointOf(event)) - from;
      return { ...start, angle: (Math.round((start.angle ?? 0) + turned) + 720) % 360 };
    });
  }

  /** One drag is one batch, and so one undo step; Escape puts the element back, and nothing is left to undo. */
  private change(press: PointerEvent, boxAt: (event: PointerEvent) => Box) {
    const { element, snapLines } = this.options;
    const start = boxOf(element);
    // A box without an angle sets 0, so no earlier angle survives. Position, size and angle go in
    // one call.
    const set = ({ x, y, width, height, angle = 0 }: Box) =>
      element.set({ position: { x, y }, size: { width, height }, angle }, { ui: true });
    trackDrag(press, {
      start: () => element.startBatch(BATCH, { ui: true }),
      move: (event) => set(boxAt(event)),
      // The start is put back while the batch is still open, so that the way there and back belong
      // together. `rotate` ends here as well, although it starts no snap lines.
      end: (cancelled) => {
        if (cancelled) set(start);
        element.stopBatch(BATCH, { ui: true });
        snapLines.end();
      },
    });
  }
}

/** Degrees, clockwise from straight up. */
const directionOf = (centre: Point, { x, y }: Point) => (Math.atan2(x - centre.x, centre.y - y) * 180) / Math.PI;

/** Which upright sides the handle moves; undefined when the element stands at a slant, where nothing lines up. */
function uprightSides(handle: ResizeHandle, angle = 0): MovingSides | undefined {
  // Any multiple of 90 has no remainder and passes, negative ones too. The handle's direction is
  // then turned with the element, since after a quarter turn its left and right sides lie above
  // and below. Rounding takes away what floating point leaves of a turn.
  if (angle % 90) return undefined;
  const [side, end] = handleSides[handle];
  const { x, y } = turn({ x: side, y: end }, angle);
  return [Math.round(x), Math.round(y)];
}
