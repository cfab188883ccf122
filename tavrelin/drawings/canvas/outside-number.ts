/** A number beside its element, and the lead line that joins them. */
import { g } from '@joint/core';
import { boundsOf, turn, type Box } from '../cells/box-geometry.ts';
import type { Point } from '../cells/cell-attributes.ts';
import { defaultLeadLineLength, labelBoxPadding, type NumberPosition } from '../cells/cell-styles.ts';
import { CAPITALS, DESCENT, shouldRenderNumberOutside, textStyleOf } from '../cells/label-layout.ts';
import { leadLineEnd, leadLineOrigin, leadLinePathData, numberCentre } from '../cells/lead-line.ts';
import { arrowAlong, dashes, leadLineArrow as arrowhead } from '../cells/line-styles.ts';
import { connectorAt, hasOwnConnectors } from '../cells/stencil-outlines.ts';
import { textWidth } from '../cells/text-lines.ts';
import type { ElementView } from './element-view.ts';
import { visibleBoundaryPoint } from './visible-boundary-point.ts';
import { setAttributes } from './svg-nodes.ts';

export class OutsideNumber {
  /** From the element's corner; undefined while no number shows. */
  box: Box | undefined;
  private readonly view: ElementView;

  constructor(view: ElementView) {
    this.view = view;
  }

  draw(): void {
    const { drawn } = this.view.model;
    const { partNumber, underlineNumber, leadLineWidth, leadLineStrokeStyle, leadLineCurve, leadLineArrow } = drawn;
    const [line, head, box, text] = ['numberLeadLine', 'leadLineArrow', 'numberBox', 'numberText'].map((name) => this.view.findNode(name)!);
    this.box = undefined;
    if (!partNumber || !shouldRenderNumberOutside(drawn)) {
      for (const path of [line!, head!]) setAttributes(path, { d: undefined });
      setAttributes(box!, { width: 0, height: 0 });
      text!.textContent = '';
      return;
    }
    const { start, end } = this.getLeadLinePath(drawn.numberPosition);
    const { font, fontSize } = textStyleOf(drawn);
    const capitals = fontSize * CAPITALS;
    const size = {
      width: textWidth(font, partNumber) + 2 * labelBoxPadding,
      height: capitals + 2 * Math.max(labelBoxPadding, fontSize * DESCENT),
    };
    const centre = numberCentre(start, end, size);
    this.box = { x: centre.x - size.width / 2, y: centre.y - size.height / 2, ...size };
    const width = leadLineWidth || 1;
    const d = leadLinePathData(start, end, leadLineCurve === 'z' ? -19 : 19);
    const style = { 'stroke-dasharray': null, 'stroke-linecap': null, ...dashes(leadLineStrokeStyle, width) };
    setAttributes(line!, { d, 'stroke-width': width, ...style });
    setAttributes(head!, { d: leadLineArrow === 'arrow' ? arrowAlong(d, arrowhead) : undefined });
    setAttributes(box!, { ...this.box });
    const place = { x: centre.x, y: centre.y + capitals / 2, 'text-decoration': underlineNumber ? 'underline' : 'none' };
    setAttributes(text!, { ...this.view.textAttributes(), ...place });
    text!.textContent = partNumber;
  }

  /** In the element's own coordinates. */
  getLeadLinePath(position: NumberPosition = {}): { readonly start: Point; readonly end: Point } {
    const { connectionAngle = 0, leadLineAngle = 0, leadLineLength = defaultLeadLineLength } = position;
    const start = this.leadLineAttachPoint(connectionAngle);
    return { start, end: leadLineEnd(start, leadLineAngle, leadLineLength) };
  }

  /** On the visible outline, seen from the middle; a long element has its starts at the ends of its long axis. */
  leadLineAttachPoint(connectionAngle: number): Point {
    const { model } = this.view;
    const { shape = 'rectangle', pathData, flipH, flipV } = model.drawn;
    const size = model.size();
    if (hasOwnConnectors(shape) && !pathData) {
      const [middle, centre] = [size.width / 2, size.height / 2];
      const connector = connectorAt(connectionAngle, shape, size);
      const seen = { x: (connector.x - middle) * (flipH ? -1 : 1), y: (connector.y - centre) * (flipV ? -1 : 1) };
      const { x, y } = turn(seen, model.angle());
      return { x: middle + x, y: centre + y };
    }
    const { x, y } = model.position();
    const seen = boundsOf({ x, y, ...size, angle: model.angle() });
    const origin = leadLineOrigin(seen, connectionAngle);
    const from = new g.Point(seen.x + origin.x, seen.y + origin.y);
    const far = new g.Point(leadLineEnd(from, connectionAngle, 9999));
    const hit = visibleBoundaryPoint(new g.Line(far, from), this.view, this.view.findNode('scalable') as SVGElement, { isLeadline: true });
    return { x: hit.x - x, y: hit.y - y };
  }
}
