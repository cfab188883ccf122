/**
 * Connectors that stay joined. Each end follows a control point on the shape that it joins, which the user can drag; each bend has a
 * control point of its own.
 */
import type { PathCommand } from './path-commands.ts';
import { formattedText, relativeRows } from './svg-to-vsdx.ts';
import type { Point } from '../../cells/cell-attributes.ts';
import { createElement, createRow, type CellRecord, type VsdxShape } from './vsdx-record.ts';
import type { VsdxPage } from './vsdx-page.ts';

const PIXELS = 96;
/** Inches. A curve in a flatter box would be flat itself. */
const SMALL = 0.25;

/** What a connector joins; an end without a shape is loose. */
export interface JoinedShapes {
  readonly source?: VsdxShape | undefined;
  readonly target?: VsdxShape | undefined;
}

/** `commands` lead from source to target, in pixels of the paper. */
export function connectorShape(commands: readonly PathCommand[], joined: JoinedShapes, isCurved: boolean, page: VsdxPage): VsdxShape {
  const connector = page.createShape();
  // The path must have a command, and its first and last command a point.
  const ends = { source: commands[0]!.points[0]!, target: commands.at(-1)!.points.at(-1)! };
  const [source, target] = [page.toInches(ends.source), page.toInches(ends.target)];
  // The connector's number in the name keeps the rows apart when several connectors join the same
  // shape. A loose end has no reference, so its cells get plain values without a formula.
  const sourceGlue = joined.source && gluePoint(joined.source, source, `source_${connector.id}`);
  const targetGlue = joined.target && gluePoint(joined.target, target, `target_${connector.id}`);
  connector.setOnCell('PinX', sourceGlue && `PNTX(${sourceGlue})`, source.x);
  connector.setOnCell('PinY', sourceGlue && `PNTY(${sourceGlue})`, source.y);
  connector.setOnCell('ObjType', undefined, 2);
  connector.setOnCell('FillPattern', undefined, 0);
  // Only straight connectors are entered in the page's glue, from which it writes its "Connects".
  // A curve holds on to its shapes by the formulas alone.
  if (isCurved) bendCurve(connector, commands, ends, targetGlue);
  else {
    // Sizes have a sign here: from pixel 310, 190 to 460, 300 the width is 1.5625 and the height
    // -1.1458, as inches count upwards. The local pin at 0, 0 keeps the source at the pin.
    connector.setOnCell('Width', targetGlue && `PNTX(${targetGlue})-PinX`, target.x - source.x);
    connector.setOnCell('Height', targetGlue && `PNTY(${targetGlue})-PinY`, target.y - source.y);
    connector.setOnCell('LocPinX', undefined, 0);
    connector.setOnCell('LocPinY', undefined, 0);
    // Needs the width and height set above, since the rows read them from the connector's box.
    connector.element.append(createElement('Section', { N: 'Geometry', IX: 0 }, straightRows(connector, commands, ends.source)));
    if (commands.length > 2) for (const cell of ['NoObjHandles', 'NoAlignBox']) connector.setOnCell(cell, undefined, 1);
    if (joined.source) page.glue.push({ connector, end: 'Begin', shape: joined.source });
    if (joined.target) page.glue.push({ connector, end: 'End', shape: joined.target });
  }
  return connector;
}

interface Ends {
  readonly source: Point;
  readonly target: Point;
}

function bendCurve(connector: VsdxShape, commands: readonly PathCommand[], { source, target }: Ends, glue: string | undefined) {
  // The sign stays, so that the curve leaves to the same side: 0.1 becomes 0.25 and -0.1 becomes
  // -0.25.
  const atLeast = (length: number) => (Math.abs(length) < SMALL ? (length < 0 ? -SMALL : SMALL) : length);
  const [width, height] = [atLeast((target.x - source.x) / PIXELS), atLeast((target.y - source.y) / PIXELS)];
  // A widened side gets no formula, as this would bring back the real, flat distance. It keeps its
  // fixed length when the target moves.
  connector.setOnCell('Width', glue && Math.abs(width) > SMALL ? `PNTX(${glue})-PinX` : undefined, width);
  connector.setOnCell('Height', glue && Math.abs(height) > SMALL ? `PinY-PNTY(${glue})` : undefined, height);
  connector.setOnCell('LocPinX', 'GUARD(0)', 0);
  // Height is positive downwards here, unlike for straight connectors. With the local pin at the
  // full height, the source is the upper end of a curve that runs down.
  connector.setOnCell('LocPinY', 'Height', height);
  // Made from the widened sides, so that the relative rows fit the size in the cells.
  const box = { x: source.x, y: source.y, width: width * PIXELS, height: height * PIXELS };
  connector.element.append(createElement('Section', { N: 'Geometry', IX: 0 }, relativeRows(commands, box)));
}

/** Lines from the source, in inches. */
function straightRows(connector: VsdxShape, commands: readonly PathCommand[], source: Point): Element[] {
  const last = commands.length - 1;
  const size = { X: connector.box.width, Y: connector.box.height };
  return commands.map(({ points }, index) => {
    // Only the end of each command counts; control points of curves would be dropped.
    const end = points.at(-1)!;
    const X = (end.x - source.x) / PIXELS;
    const Y = (source.y - end.y) / PIXELS;
    const type = index ? 'LineTo' : 'MoveTo';
    // A bend takes its place from a control row, so that dragging the control moves the corner.
    // For M 310 190 L 460 190 L 460 300 the bend is at X 1.5625, Y 0.
    if (index && index < last) {
      const bend = addControlRow(connector, { x: X, y: Y });
      return createRow({ T: type, IX: index + 1 }, [
        { N: 'X', V: X, F: `${bend}.X` },
        { N: 'Y', V: Y, F: `${bend}.Y` },
      ]);
    }
    const follow = (N: 'X' | 'Y', V: number, side: string): CellRecord => {
      const whole = size[N];
      // A first or last point that does not lie at the full width or height keeps its number. For
      // the source this is 0, which needs no formula.
      if (Math.abs(V - whole) > 0.01) return { N, V };
      // With a side of 0, both ends lie at the full length and a share cannot be computed. The
      // start then gets "Width*0" and the end "Width*1", so that the line still opens up when the
      // target moves sideways.
      return { N, V, F: `${side}*${whole ? V / whole : index && 1}` };
    };
    return createRow({ T: type, IX: index + 1 }, [follow('X', X, 'Width'), follow('Y', Y, 'Height')]);
  });
}

/** Puts the words of a link on its connector, with a white ground. They stay where they are along it. */
export function addConnectorLabel(connector: VsdxShape, words: SVGTextElement, center: Point, page: VsdxPage): void {
  const { x, y, width, height } = connector.box;
  const at = page.toInches(center);
  const size = words.getBBox();
  const [characters, text] = formattedText(words, 1);
  // A share of the side moves the label along when the connector is stretched: 0.5 of 2 inches
  // gives "GUARD(Width*0.2500)". On a short side the share would grow huge or divide by zero, so
  // the distance is fixed in inches. GUARD keeps the formula when the user moves the shape.
  const follow = (side: string, place: number, whole: number) =>
    Math.abs(whole) < SMALL ? `GUARD(${place}IN)` : `GUARD(${side}*${(place / whole).toFixed(4)})`;
  // Values beside the formulas below, with lower limits for short words: 96 pixels of width give
  // 1.5 inches, 20 of height give 0.3445.
  const [textWidth, textHeight] = [Math.max(0.9722, (1.5 * size.width) / PIXELS), Math.max(0.3445, size.height / PIXELS)];
  connector.setOnCell('TxtPinX', follow('Width', at.x - x, width), at.x - x);
  connector.setOnCell('TxtPinY', follow('Height', at.y - y, height), at.y - y);
  connector.setOnCell('TxtWidth', 'MAX(TEXTWIDTH(TheText),5*Char.Size)', textWidth);
  connector.setOnCell('TxtHeight', 'TEXTHEIGHT(TheText,TxtWidth)', textHeight);
  connector.setOnCell('TxtLocPinX', 'TxtWidth*0.5', textWidth / 2);
  connector.setOnCell('TxtLocPinY', 'TxtHeight*0.5', textHeight / 2);
  setWhiteGround(connector);
  // The connector must have its geometry by now. Formats go before the first section and the text
  // goes last, as the order of elements in a shape is fixed.
  connector.element.querySelector('Section')!.before(characters);
  connector.element.append(text);
}

/** Behind the words of a shape. */
export const setWhiteGround = (shape: VsdxShape): void => shape.setOnCell('TextBkgnd', 'RGB(255,255,255)+1', '#ffffff');

/** Gives the formula for the point, as the connector's sheet sees it. */
function gluePoint(shape: VsdxShape, point: Point, name: string): string {
  const { width, height } = shape.box;
  // The point comes in inches of the page, but a control row counts from the shape's own corner.
  const local = toShape(shape).transformPoint(point);
  // A shape without width or height has no shares; 0 avoids a division by zero.
  const share = (value: number, whole: number) => (whole ? value / whole : 0);
  // Shares of the size keep the point in place when the shape is resized: halfway up the right
  // edge gives "Width*1" and "Height*0.5".
  const reference = addControlRow(shape, local, name, `Width*${share(local.x, width)}`, `Height*${share(local.y, height)}`);
  return `PAR(PNT(Sheet.${shape.id}!${reference}.X,Sheet.${shape.id}!${reference}.Y))`;
}

/** From inches of the page to those of a shape, which may be turned and flipped. */
function toShape(shape: VsdxShape): DOMMatrix {
  const number = (name: string) => shape.findCell(name)?.numberValue ?? 0;
  // Built from shape to page and then inverted: from the local pin, flip, turn, then move to the
  // pin. The order matters, as a flip after the turn would mirror the angle. Missing cells count
  // as 0; angles are in radians, while rotate takes degrees.
  return new DOMMatrix()
    .translate(number('PinX'), number('PinY'))
    .rotate((number('Angle') * 180) / Math.PI)
    .scale(number('FlipX') ? -1 : 1, 1)
    .translate(-number('LocPinX'), -number('LocPinY'))
    .inverse();
}

/** Without a name the rows count up. Gives the reference for formulas. */
export function addControlRow(shape: VsdxShape, { x, y }: Point, name?: string, xFormula?: string, yFormula?: string): string {
  const section = shape.ensureSection('Control');
  // Counting fits only as long as rows are not removed. A given name must be new in its section.
  const row = name ?? `Row_${section.rows.length + 1}`;
  const reference = `Controls.${row}`;
  section.addRow(
    createRow({ N: row }, [
      { N: 'X', V: x, F: xFormula },
      { N: 'Y', V: y, F: yFormula },
      { N: 'XDyn', V: x, F: reference },
      { N: 'YDyn', V: y, F: `${reference}.Y` },
      { N: 'XCon', V: 0 },
      { N: 'YCon', V: 0 },
      { N: 'CanGlue', V: 1 },
      { N: 'Prompt', V: 'Adjust joint' },
    ]),
  );
  return reference;
}
