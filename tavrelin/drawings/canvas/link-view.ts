/** Links on a sheet: how their ends are dragged, where they meet an element, and the route around one side of both. */
import { connectionStrategies, dia, g } from '@joint/core';
import { ARROW_TIP } from '../cells/link-looks.ts';
import type { DrawingLink } from '../cells/graph-models.ts';
import { visibleBoundaryPoint } from './visible-boundary-point.ts';

interface EndMove {
  readonly arrowhead: 'source' | 'target';
  readonly initialEnd: dia.Link.EndJSON;
}

export class DrawingLinkView extends dia.LinkView<DrawingLink> {
  protected override dragArrowhead(event: dia.Event, x: number, y: number): void {
    const point = this.keepLevel(event, x, y);
    super.dragArrowhead(event, point.x, point.y);
  }

  protected override dragArrowheadEnd(event: dia.Event, x: number, y: number): void {
    const point = this.keepLevel(event, x, y);
    super.dragArrowheadEnd(event, point.x, point.y);
  }

  /** An end that the user joined to its anchor, or that an older drawing joined its own way, goes on so. */
  protected _afterArrowheadMove(data: EndMove): void {
    (dia.LinkView.prototype as any)._afterArrowheadMove.call(this, data);
    const { connectionPoint } = data.initialEnd;
    if (connectionPoint) this.model.set(data.arrowhead, { ...this.model.get(data.arrowhead), connectionPoint }, { ui: true });
  }

  /** With Shift the link stays level or plumb. */
  private keepLevel(event: dia.Event, x: number, y: number): dia.Point {
    if (!event.shiftKey) return { x, y };
    const { arrowhead } = this.eventData(event) as EndMove;
    const other = arrowhead === 'source' ? this.targetPoint : this.sourcePoint;
    return Math.abs(y - other.y) > Math.abs(x - other.x) ? { x: other.x, y } : { x, y: other.y };
  }
}

type ConnectionPoint = (
  line: g.Line,
  view: dia.ElementView,
  magnet: SVGElement,
  options: unknown,
  end: string,
  link: dia.LinkView,
) => g.Point;

/** On the visible outline; the tip of an arrow touches it from outside. */
const connectionPoint =
  (tolerance: number): ConnectionPoint =>
  (line, view, magnet, _options, end, link) => {
    const point = visibleBoundaryPoint(line, view, magnet, { tolerance });
    const { linkStart, linkEnd = 'arrow' } = (link.model as DrawingLink).drawn;
    const isArrow = (end === 'source' ? linkStart : linkEnd) === 'arrow';
    return isArrow && point.distance(line.start) > ARROW_TIP ? point.clone().move(line.start, -ARROW_TIP) : point;
  };

/** An end also meets an outline that it just misses. */
export const defaultConnectionPoint = connectionPoint(2);
/** As links of older drawings were drawn. */
export const legacyBoundary = connectionPoint(0);

/** Throws when that end has no element. One change of the user. */
export function moveLinkAnchorToBoundary(link: dia.LinkView, end: 'source' | 'target'): void {
  const view = link.getEndView(end);
  if (!view?.model.isElement()) throw new Error('Cannot move anchor to boundary when not connected to an element');
  const isSource = end === 'source';
  const from = (isSource ? link.route[0] : link.route.at(-1)) ?? (isSource ? link.targetAnchor : link.sourceAnchor);
  const magnet = link.getEndMagnet(end)!;
  const line = new g.Line(new g.Point(from), isSource ? link.sourceAnchor : link.targetAnchor);
  const point = visibleBoundaryPoint(line, view as dia.ElementView, magnet, { tolerance: 2 });
  const { anchor } = connectionStrategies.pinRelative.call(link.paper!, {} as never, view, magnet, point.clone(), link.model, end);
  link.model.set(end, { ...link.model.get(end), anchor }, { ui: true, rewrite: true });
}

/** Where the element's centre is, whatever its size. One change of the user. */
export function moveLinkAnchorToCenter(link: DrawingLink, end: 'source' | 'target'): void {
  const place: { anchor?: unknown } = { ...link.get(end) };
  delete place.anchor;
  link.set(end, place, { ui: true });
}

export type RouteSide = 'top' | 'bottom' | 'left' | 'right';

/** Past one side of both ends, at right angles. */
export function oneSideRightAngle(
  vertices: g.Point[],
  { side = 'bottom', padding = 40 }: { readonly side?: RouteSide; readonly padding?: number },
  { sourceBBox: from, targetBBox: to, sourceAnchor, targetAnchor }: dia.LinkView,
): g.Point[] {
  const place = {
    top: Math.min(from.y, to.y) - padding,
    bottom: Math.max(from.corner().y, to.corner().y) + padding,
    left: Math.min(from.x, to.x) - padding,
    right: Math.max(from.corner().x, to.corner().x) + padding,
  }[side];
  const at = ({ x, y }: g.Point) => (side === 'left' || side === 'right' ? new g.Point(place, y) : new g.Point(x, place));
  return [at(sourceAnchor), ...vertices, at(targetAnchor)];
}
