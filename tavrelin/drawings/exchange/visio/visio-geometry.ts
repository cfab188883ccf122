/** Outlines of Visio shapes as SVG path data. Visio's y axis points up; here a point is mapped by the caller, which may turn it. */
import type { Point, Size } from '../../cells/cell-attributes.ts';
import type { VisioGeometry, VisioRow } from './visio-shape.ts';

/** `place` maps a point of the shape, in inches from its lower left corner. It must not distort: arcs become cubic curves before it. */
export function pathData({ rows }: VisioGeometry, box: Size, place: (point: Point) => Point): string {
  const path = new OutlinePath(place);
  for (let at = 0; at < rows.length; at++) {
    const row = rows[at]!;
    const isRelative = row.type.startsWith('Rel');
    const scale = isRelative ? box : { width: 1, height: 1 };
    const point = (x: string, y: string) => ({ x: row.number(x) * scale.width, y: row.number(y) * scale.height });
    const end = point('X', 'Y');
    const type = isRelative ? row.type.slice(3) : row.type;
    if (type === 'MoveTo') path.move(end);
    else if (type === 'LineTo') path.line(end);
    else if (type === 'CubBezTo') path.curve(point('A', 'B'), point('C', 'D'), end);
    else if (type === 'QuadBezTo') path.quadratic(point('A', 'B'), end);
    else if (type === 'ArcTo') path.arc(bowPoint(path.end, end, row.number('A')), end);
    else if (type === 'EllipticalArcTo') path.arc(point('A', 'B'), end, row.number('C'), row.number('D') || 1);
    else if (type === 'Ellipse') path.ellipse(end, point('A', 'B'), point('C', 'D'));
    else if (type === 'InfiniteLine') path.move(end).line(point('A', 'B'));
    else if (type === 'PolylineTo') for (const corner of polyline(row, box)) path.line(corner);
    else if (type === 'NURBSTo') path.spline(nurbs(row, box, path.end));
    else if (type === 'SplineStart') {
      const last = rows.findIndex((next, index) => index > at && next.type !== 'SplineKnot');
      const knots = rows.slice(at + 1, last < 0 ? rows.length : last);
      path.spline(oldSpline(row, knots, path.end));
      at += knots.length;
    }
  }
  return path.data;
}

/** How far the control points of a quarter of a circle stand from the corner, as a share of its radius. */
const CORNER = 0.448;

/** Straight outlines with round corners; the radius shrinks where a side is short. */
export function roundCorners(data: string, radius: number): string {
  if (radius <= 0 || data.includes('C')) return data;
  return data.replace(/M([^MZ]*)(Z?)/g, (_, text: string, end: string) => {
    const corners = text.split('L').map((pair) => pair.split(' ').map(Number) as [number, number]);
    if (end) corners.pop(); // it is the first one again
    const count = corners.length;
    const toward = ([x, y]: [number, number], [toX, toY]: [number, number], length: number) => {
      const share = length / (Math.hypot(toX - x, toY - y) || 1);
      return `${round(x + (toX - x) * share)} ${round(y + (toY - y) * share)}`;
    };
    const pieces = corners.map((corner, index) => {
      const [before, after] = [corners.at(index - 1)!, corners[(index + 1) % count]!];
      if (!end && (index === 0 || index === count - 1)) return corner.join(' ');
      const sides = [before, after].map(([x, y]) => Math.hypot(x - corner[0], y - corner[1]) / 2);
      const size = Math.min(radius, ...sides);
      const [start, stop] = [toward(corner, before, size), toward(corner, after, size)];
      return `${start}C${toward(corner, before, size * CORNER)} ${toward(corner, after, size * CORNER)} ${stop}`;
    });
    return `M${pieces.join('L')}${end}`;
  });
}

interface Spline {
  readonly degree: number;
  readonly controls: readonly (Point & { readonly weight: number })[];
  readonly knots: readonly number[];
}

/** Inches; some programs write four digits only. */
const CLOSE = 0.002;

/** The highest degree of a spline. Visio allows 25. */
const HIGHEST_DEGREE = 25;
/** The most control points of a spline; the time it takes grows with their square. */
const MOST_CONTROLS = 10_000;

class OutlinePath {
  data = '';
  end: Point = { x: 0, y: 0 };
  private start = this.end;

  private readonly place: (point: Point) => Point;

  constructor(place: (point: Point) => Point) {
    this.place = place;
  }

  move(to: Point) {
    this.start = to;
    return this.add('M', to);
  }

  line(to: Point) {
    this.add('L', to);
  }

  curve(first: Point, second: Point, to: Point) {
    this.add('C', first, second, to);
  }

  quadratic(control: Point, to: Point) {
    const toward = (from: Point) => ({ x: from.x + ((control.x - from.x) * 2) / 3, y: from.y + ((control.y - from.y) * 2) / 3 });
    this.curve(toward(this.end), toward(to), to);
  }

  /** From the present end through `middle`, on an ellipse turned by `angle` whose first axis is `ratio` times its second. */
  arc(middle: Point, to: Point, angle = 0, ratio = 1) {
    const onCircle = (point: Point) => turn(point, -angle, 1 / ratio);
    const [a, b, c] = [onCircle(this.end), onCircle(middle), onCircle(to)];
    const center = circleCenter(a, b, c);
    if (!center) return this.line(to);
    const angleOf = (point: Point) => Math.atan2(point.y - center.y, point.x - center.x);
    const from = angleOf(a);
    const forward = (point: Point) => (angleOf(point) - from + 4 * Math.PI) % (2 * Math.PI);
    const sweep = forward(b) <= forward(c) ? forward(c) : forward(c) - 2 * Math.PI;
    const radius = Math.hypot(a.x - center.x, a.y - center.y);
    const onPage = (x: number, y: number) => turn({ x: x * ratio, y }, angle);
    this.sweep(onPage(center.x, center.y), onPage(radius, 0), onPage(0, radius), from, sweep);
  }

  ellipse(center: Point, first: Point, second: Point) {
    this.move(first);
    const from = (point: Point) => ({ x: point.x - center.x, y: point.y - center.y });
    this.sweep(center, from(first), from(second), 0, 2 * Math.PI);
  }

  spline({ degree, controls, knots }: Spline) {
    const [from, to] = [knots[degree], knots[controls.length]];
    const isUsable = from !== undefined && to !== undefined && from < to && degree < controls.length && controls.length <= MOST_CONTROLS;
    if (!isUsable) return void this.line(controls.at(-1)!);
    const inner = [...new Set(knots.filter((knot) => knot > from && knot < to))];
    const stops = [from, ...inner, to];
    const spline = { degree, controls, knots };
    for (let at = 1; at < stops.length; at++) {
      const [low, high] = [stops[at - 1]!, stops[at]!];
      const [a, b, c, d] = [0, 1 / 3, 2 / 3, 1].map((share) => splinePoint(spline, low + (high - low) * share)) as [
        Point,
        Point,
        Point,
        Point,
      ];
      this.curve(controlThrough(a, b, c, d), controlThrough(d, c, b, a), d);
    }
  }

  /** Part of an ellipse that is given by its two half axes; `from` and `angle` count from the first to the second. */
  private sweep(center: Point, first: Point, second: Point, from: number, angle: number) {
    const pieces = Math.ceil(Math.abs(angle) / (Math.PI / 2) - 1e-6);
    const step = angle / pieces;
    const bulge = (4 / 3) * Math.tan(step / 4);
    const along = (axis: 'x' | 'y', at: number, pull: number) =>
      center[axis] + first[axis] * (Math.cos(at) - pull * Math.sin(at)) + second[axis] * (Math.sin(at) + pull * Math.cos(at));
    const point = (at: number, pull = 0) => ({ x: along('x', at, pull), y: along('y', at, pull) });
    for (let piece = 0; piece < pieces; piece++) {
      const [start, end] = [from + piece * step, from + (piece + 1) * step];
      this.curve(point(start, bulge), point(end, -bulge), point(end));
    }
  }

  private add(command: string, ...points: Point[]) {
    this.end = points.at(-1)!;
    const numbers = points.map(this.place).map(({ x, y }) => `${round(x)} ${round(y)}`);
    this.data += command + numbers.join(' ');
    if (command !== 'M' && Math.hypot(this.end.x - this.start.x, this.end.y - this.start.y) < CLOSE) this.data += 'Z';
    return this;
  }
}

/** Never -0, which would be written with its sign. */
export const round = (value: number): number => Math.round(value * 1000) / 1000 + 0;

/** Turns around the origin, then stretches along x. */
function turn({ x, y }: Point, angle: number, stretch = 1): Point {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return { x: (x * cos - y * sin) * stretch, y: x * sin + y * cos };
}

/** Undefined for points on a line. */
function circleCenter(a: Point, b: Point, c: Point): Point | undefined {
  const [bx, by, cx, cy] = [b.x - a.x, b.y - a.y, c.x - a.x, c.y - a.y];
  const cross = 2 * (bx * cy - by * cx);
  if (Math.abs(cross) < 1e-9) return undefined;
  const [bb, cc] = [bx * bx + by * by, cx * cx + cy * cy];
  return { x: a.x + (cy * bb - by * cc) / cross, y: a.y + (bx * cc - cx * bb) / cross };
}

/** The middle of an arc that rises `bow` to the right of the line. */
function bowPoint(from: Point, to: Point, bow: number): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  return {
    x: (from.x + to.x) / 2 + (bow * (to.y - from.y)) / length,
    y: (from.y + to.y) / 2 - (bow * (to.x - from.x)) / length,
  };
}

const numbersIn = (text: string | undefined) => (text?.match(/-?[\d.]+(?:e[-+]?\d+)?/gi) ?? []).map(Number);

/** The first two numbers say whether x and y are fractions of the box (0) or inches (1). */
const scaleOf = (types: readonly number[], box: Size) => ({ x: types[0] ? 1 : box.width, y: types[1] ? 1 : box.height });

function polyline(row: VisioRow, box: Size): Point[] {
  const [xType = 0, yType = 0, ...values] = numbersIn(row.text('A'));
  const scale = scaleOf([xType, yType], box);
  const corners = Array.from({ length: values.length >> 1 }, (_, at) => ({
    x: values[2 * at]! * scale.x,
    y: values[2 * at + 1]! * scale.y,
  }));
  return [...corners, { x: row.number('X'), y: row.number('Y') }];
}

function nurbs(row: VisioRow, box: Size, from: Point): Spline {
  const [last = 1, stated = 3, xType = 0, yType = 0, ...values] = numbersIn(row.text('E'));
  const degree = Math.min(stated, HIGHEST_DEGREE);
  const scale = scaleOf([xType, yType], box);
  const inner = Array.from({ length: values.length >> 2 }, (_, at) => values.slice(4 * at, 4 * at + 4) as [number, number, number, number]);
  return {
    degree,
    controls: [
      { ...from, weight: row.number('D') || 1 },
      ...inner.map(([x, y, , weight]) => ({ x: x * scale.x, y: y * scale.y, weight })),
      { x: row.number('X'), y: row.number('Y'), weight: row.number('B') || 1 },
    ],
    knots: [row.number('C'), ...inner.map(([, , knot]) => knot), row.number('A'), ...Array<number>(degree + 1).fill(last)],
  };
}

function oldSpline(start: VisioRow, rest: readonly VisioRow[], from: Point): Spline {
  const degree = Math.min(start.number('D') || 3, HIGHEST_DEGREE);
  const points = [start, ...rest].map((row) => ({ x: row.number('X'), y: row.number('Y'), weight: 1 }));
  const knots = [start.number('B'), start.number('A'), ...rest.map((row) => row.number('A'))];
  return { degree, controls: [{ ...from, weight: 1 }, ...points], knots: [...knots, ...Array<number>(degree + 1).fill(start.number('C'))] };
}

/** The first control point of the cubic curve through four of its points; exact for splines of degree 3 and less. */
function controlThrough(a: Point, b: Point, c: Point, d: Point): Point {
  const solve = (axis: 'x' | 'y') => (-5 * a[axis] + 18 * b[axis] - 9 * c[axis] + 2 * d[axis]) / 6;
  return { x: solve('x'), y: solve('y') };
}

function splinePoint({ degree, controls, knots }: Spline, at: number): Point {
  let span = degree;
  while (span < controls.length - 1 && at >= knots[span + 1]!) span++;
  const points = controls.slice(span - degree, span + 1).map(({ x, y, weight }) => [x * weight, y * weight, weight]);
  for (let level = 1; level <= degree; level++)
    for (let index = degree; index >= level; index--) {
      const low = knots[span - degree + index]!;
      const share = (at - low) / (knots[span + 1 + index - level]! - low || 1);
      points[index] = points[index]!.map((value, axis) => (1 - share) * points[index - 1]![axis]! + share * value);
    }
  const [x, y, weight] = points[degree] as [number, number, number];
  return { x: x / weight, y: y / weight };
}
