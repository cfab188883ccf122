/**
 * Connectors that stay joined. Each end follows a control point on the shape that it joins, which the user can drag; each bend has a
 * control point of its own.
 */
import { pathCommands, relativeRows, type PathCommand } from './svg-to-vsdx.ts';
import type { Point } from '../../cells/cell-attributes.ts';
import { createElement, createRow, type CellRecord, type VsdxShape } from './vsdx-record.ts';
import type { VsdxPage } from './vsdx-page.ts';

const PIXELS = 96;
/** Inches. A curve in a flatter box would be flat itself. */
const SMALL = 0.25;

export interface ConnectorEnds {
  /** In pixels of the paper. */
  readonly source: Point;
  readonly target: Point;
  readonly sourceShape?: VsdxShape;
  readonly targetShape?: VsdxShape;
}

/** `path` is the link's data, with absolute lines and curves from source to target. */
export function connectorShape(path: string, ends: ConnectorEnds, isCurved: boolean, page: VsdxPage): VsdxShape {
  const connector = page.createShape();
  const commands = pathCommands(path);
  const [source, target] = [page.toInches(ends.source), page.toInches(ends.target)];
  const sourceGlue = ends.sourceShape && gluePoint(ends.sourceShape, source, `source_${connector.id}`);
  const targetGlue = ends.targetShape && gluePoint(ends.targetShape, target, `target_${connector.id}`);
  connector.setOnCell('PinX', sourceGlue && `PNTX(${sourceGlue})`, source.x);
  connector.setOnCell('PinY', sourceGlue && `PNTY(${sourceGlue})`, source.y);
  connector.setOnCell('ObjType', undefined, 2);
  connector.setOnCell('FillPattern', undefined, 0);
  if (isCurved) bendCurve(connector, commands, ends, targetGlue);
  else {
    connector.setOnCell('Width', targetGlue && `PNTX(${targetGlue})-PinX`, target.x - source.x);
    connector.setOnCell('Height', targetGlue && `PNTY(${targetGlue})-PinY`, target.y - source.y);
    connector.setOnCell('LocPinX', undefined, 0);
    connector.setOnCell('LocPinY', undefined, 0);
    connector.element.append(createElement('Section', { N: 'Geometry', IX: 0 }, straightRows(connector, commands, ends.source)));
    if (ends.sourceShape) page.glue.push({ connector, end: 'Begin', shape: ends.sourceShape });
    if (ends.targetShape) page.glue.push({ connector, end: 'End', shape: ends.targetShape });
  }
  return connector;
}

function bendCurve(connector: VsdxShape, commands: readonly PathCommand[], { source, target }: ConnectorEnds, glue: string | undefined) {
  const atLeast = (length: number) => (Math.abs(length) < SMALL ? (length < 0 ? -SMALL : SMALL) : length);
  const [width, height] = [atLeast((target.x - source.x) / PIXELS), atLeast((target.y - source.y) / PIXELS)];
  connector.setOnCell('Width', glue && Math.abs(width) > SMALL ? `PNTX(${glue})-PinX` : undefined, width);
  connector.setOnCell('Height', glue && Math.abs(height) > SMALL ? `PinY-PNTY(${glue})` : undefined, height);
  connector.setOnCell('LocPinX', 'GUARD(0)', 0);
  connector.setOnCell('LocPinY', 'Height', height);
  const box = { x: source.x, y: source.y, width: width * PIXELS, height: height * PIXELS };
  connector.element.append(createElement('Section', { N: 'Geometry', IX: 0 }, relativeRows(commands, box)));
}

/** Lines from the source, in inches. */
function straightRows(connector: VsdxShape, commands: readonly PathCommand[], source: Point): Element[] {
  const last = commands.length - 1;
  const size = { X: connector.box.width, Y: connector.box.height };
  return commands.map(({ points }, index) => {
    const end = points.at(-1)!;
    const X = (end.x - source.x) / PIXELS;
    const Y = (source.y - end.y) / PIXELS;
    const type = index ? 'LineTo' : 'MoveTo';
    if (index && index < last) {
      const bend = addControlRow(connector, { x: X, y: Y });
      return createRow({ T: type, IX: index + 1 }, [
        { N: 'X', V: X, F: `${bend}.X` },
        { N: 'Y', V: Y, F: `${bend}.Y` },
      ]);
    }
    const follow = (N: 'X' | 'Y', V: number, side: string): CellRecord => {
      const whole = size[N];
      if (Math.abs(V - whole) > 0.01) return { N, V };
      return { N, V, F: `${side}*${whole ? V / whole : index && 1}` };
    };
    return createRow({ T: type, IX: index + 1 }, [follow('X', X, 'Width'), follow('Y', Y, 'Height')]);
  });
}

/** Gives the formula for the point, as the connector's sheet sees it. */
function gluePoint(shape: VsdxShape, point: Point, name: string): string {
  const { x, y, width, height } = shape.box;
  const local = { x: point.x - x, y: point.y - y };
  const share = (value: number, whole: number) => (whole ? value / whole : 0);
  const reference = addControlRow(shape, local, name, `Width*${share(local.x, width)}`, `Height*${share(local.y, height)}`);
  return `PAR(PNT(Sheet.${shape.id}!${reference}.X,Sheet.${shape.id}!${reference}.Y))`;
}

/** Without a name the rows count up. Gives the reference for formulas. */
export function addControlRow(shape: VsdxShape, { x, y }: Point, name?: string, xFormula?: string, yFormula?: string): string {
  const section = shape.ensureSection('Control');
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
