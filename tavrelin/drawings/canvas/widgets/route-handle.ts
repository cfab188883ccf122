/** Drags the long segment of a link that runs past one side of its ends, to the other side too. */
import type { dia } from '@joint/core';
import type { Point, Size } from '../../cells/cell-attributes.ts';
import { defaultRouterPadding, type LinkRouting } from '../../cells/cell-styles.ts';
import type { DrawingLink } from '../../cells/graph-models.ts';
import type { RouteSide } from '../link-view.ts';
import { trackDrag } from './pointer-drag.ts';
import type { ToolLayer } from './tool-layer.ts';

/**
 * Signs follow sheet coordinates: outwards is -1 towards smaller x or y and 1 towards greater
 * ones.
 */
const sides = {
  top: { axis: 'y', opposite: 'bottom', outwards: -1 },
  bottom: { axis: 'y', opposite: 'top', outwards: 1 },
  left: { axis: 'x', opposite: 'right', outwards: -1 },
  right: { axis: 'x', opposite: 'left', outwards: 1 },
} as const;

const BATCH = 'segment-move';

/** What has the link run past `side`, where the pointer is. The ends are boxes of elements or points. */
export function routeAt(side: RouteSide, ends: readonly (Point & Partial<Size>)[], page: Size, pointer: number) {
  const { axis, opposite, outwards } = sides[side];
  // Finds the ends' extreme edge in one direction: the greatest far edge for 1, the smallest near
  // edge for -1. Multiplying by `direction` turns that minimum into a maximum, and a bare point
  // counts with size 0.
  const outermost = (direction: number) =>
    Math.max(...ends.map((end) => direction * (direction > 0 ? end[axis] + ((axis === 'x' ? end.width : end.height) ?? 0) : end[axis]))) *
    direction;
  const [near, far] = [outermost(outwards), outermost(-outwards)];
  const edge = outwards < 0 ? 0 : axis === 'x' ? page.width : page.height;
  const nearLimit = near + outwards * defaultRouterPadding;
  const farLimit = far - outwards * defaultRouterPadding;
  // The sign of `outwards` lets one comparison serve all four sides; a pointer exactly on a place
  // is not beyond it.
  const isBeyond = (place: number) => (pointer - place) * outwards > 0;
  const route = (to: RouteSide, padding: number) => ({
    routing: `oneSide${to[0]!.toUpperCase()}${to.slice(1)}` as LinkRouting,
    routerArgs: { padding: Math.abs(Math.round(padding)) },
  });
  // Tested from the outside inwards, so the first match decides. With side bottom, ends spanning y
  // 100 to 260 and a page 1000 high, pointer 1200 gives padding 740 and pointer 400, if past
  // `nearLimit`, gives 140.
  if (isBeyond(edge)) return route(side, near - edge);
  if (isBeyond(nearLimit)) return route(side, near - pointer);
  if (isBeyond((nearLimit + farLimit) / 2)) return route(side, defaultRouterPadding);
  // Behind the middle of the ends (180 in that example) the link changes sides: pointer 20, if
  // past `farLimit`, gives oneSideTop with padding 80.
  return route(opposite, isBeyond(farLimit) ? defaultRouterPadding : far - pointer);
}

/**
 * Listens to the paper from construction until `remove`, which must be called to drop that
 * listener along with the element.
 */
export class RouteHandle {
  private readonly el = Object.assign(document.createElement('div'), { className: 'route-handle' });
  private readonly layer: ToolLayer;
  private readonly link: DrawingLink;

  constructor(layer: ToolLayer, link: DrawingLink) {
    this.layer = layer;
    this.link = link;
    this.el.addEventListener('pointerdown', this.drag);
    layer.paper.on('render:done', this.update);
    this.update();
  }

  remove(): void {
    this.layer.paper.off('render:done', this.update);
    this.el.remove();
  }

  private get side(): RouteSide | undefined {
    // Reads back the names that `routeAt` writes, so "oneSideTop" gives "top". Vertices or another
    // routing give undefined, which hides the handle.
    return this.link.vertices().length ? undefined : (/^oneSide(.*)/.exec(this.link.drawn.routing ?? '')?.[1]!.toLowerCase() as RouteSide);
  }

  private readonly update = () => {
    const { side } = this;
    this.el.hidden = !side;
    if (!side) return;
    // The route exists only once the link is drawn, hence the update on "render:done". Halfway
    // between its first and last points lies the middle of the long segment.
    const { route } = this.link.findView(this.layer.paper) as dia.LinkView;
    const [first, last] = [route[0]!, route.at(-1)!];
    this.el.classList.toggle('is-upright', sides[side].axis === 'x');
    this.layer.place(this.el, { x: (first.x + last.x) / 2, y: (first.y + last.y) / 2, width: 0, height: 0 });
  };

  private readonly drag = (press: PointerEvent) => {
    press.stopPropagation(); // the paper below would start a rubber band
    const { link, layer } = this;
    const { paper } = layer;
    const before = { routing: link.drawn.routing, routerArgs: link.drawn.routerArgs };
    // Side and ends are taken once, at the press. `this.side` flips as soon as the link changes
    // sides, and the pointer must still be measured from the side where the drag began.
    const side = this.side!;
    const ends = [link.getSourceCell()?.getBBox() ?? link.getSourcePoint(), link.getTargetCell()?.getBBox() ?? link.getTargetPoint()];
    trackDrag(press, {
      start: () => link.startBatch(BATCH, { ui: true }),
      move: (event) => {
        const point = paper.snapToGrid(event.clientX, event.clientY);
        link.set(routeAt(side, ends, paper.getArea(), point[sides[side].axis]) as object, { ui: true });
      },
      end: (cancelled) => {
        // Restored before the batch closes, so a cancelled drag leaves its changes and their
        // reversal in the same batch.
        if (cancelled) link.set(before as object, { ui: true });
        link.stopBatch(BATCH, { ui: true });
      },
    });
  };
}
