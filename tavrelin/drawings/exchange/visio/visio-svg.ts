/** Colours, dashes and line ends of Visio as SVG has them. */
import type { LineStrokeStyle, LinkEndMarker } from '../../cells/cell-styles.ts';
import { round } from './visio-geometry.ts';
import type { VisioShape } from './visio-shape.ts';

const SVG = 'http://www.w3.org/2000/svg';

export function svgNode(name: string, attributes: Readonly<Record<string, string | number>> = {}): SVGElement {
  const node = document.createElementNS(SVG, name);
  for (const [key, value] of Object.entries(attributes)) node.setAttribute(key, String(typeof value === 'number' ? round(value) : value));
  return node;
}

export function turnChildren(node: SVGElement, turn: DOMMatrix): void {
  if (turn.isIdentity) return;
  for (const child of node.children as Iterable<SVGGraphicsElement>)
    child.setAttribute('transform', turn.multiply(new DOMMatrix(child.getAttribute('transform') ?? '')).toString());
}

/** Colours 0 to 23 of every drawing. */
const PALETTE = (
  '000000 ffffff ff0000 00ff00 0000ff ffff00 ff00ff 00ffff 800000 008000 000080 808000 ' +
  '800080 008080 c0c0c0 e6e6e6 cdcdcd b3b3b3 9a9a9a 808080 666666 4d4d4d 333333 1a1a1a'
).split(' ');

/** Colours of a theme become black lines on white, as drawings of patents need them. */
export function readColor(value: string | undefined, colors: ReadonlyMap<number, string>, fallback: string): string {
  if (value && /^#[\da-f]{6}$/i.test(value)) return value.toLowerCase();
  if (!value || !/^\d+$/.test(value)) return fallback;
  const listed = PALETTE[Number(value)];
  return listed ? `#${listed}` : (colors.get(Number(value))?.toLowerCase() ?? fallback);
}

/** The thinnest line, in pixels: 0 is a line in Visio, but none in SVG. */
const HAIRLINE = 0.75;

/** In pixels. */
export const strokeWidthOf = (shape: VisioShape): number => Math.max(round(shape.number('LineWeight', 0.01) * 96), HAIRLINE);

/** Lengths of dashes and gaps, in line widths. */
const DASHES: Readonly<Record<number, readonly number[]>> = {
  2: [6, 3],
  3: [1, 3],
  4: [6, 3, 1, 3],
  5: [6, 3, 1, 3, 1, 3],
  9: [3, 1.5],
  10: [1, 1.5],
  23: [1, 1],
};

export function dashes(shape: VisioShape, width: number): string | undefined {
  const pattern = shape.number('LinePattern', 1);
  if (pattern === 254) return /dot/i.test(shape.formula('LinePattern')) ? `${width} ${3 * width}` : `${6 * width} ${3 * width}`;
  return pattern > 1 ? (DASHES[pattern] ?? DASHES[2]!).map((length) => round(length * width)).join(' ') : undefined;
}

/** As links have it, who know one kind of dashes and one of dots. */
export function strokeStyleOf(shape: VisioShape): LineStrokeStyle {
  const [dash] = dashes(shape, 1)?.split(' ').map(Number) ?? [];
  return dash === undefined ? 'solid' : dash > 1 ? 'dashed' : 'dotted';
}

/** 254 stands for an end that the file draws itself and names in a formula. */
export function lineEnd(shape: VisioShape, cell: 'BeginArrow' | 'EndArrow'): LinkEndMarker {
  const kind = shape.number(cell);
  const name = kind === 254 ? shape.formula(cell) : '';
  if (!kind) return 'none';
  if (kind === 20 || kind === 41 || /hollow/i.test(name)) return 'hollowCircle';
  return kind === 10 || /circle/i.test(name) ? 'filledCircle' : 'arrow';
}

const ENDS: Readonly<Record<Exclude<LinkEndMarker, 'none'>, string>> = {
  arrow: 'M0 0L-8 -3L-8 3Z',
  filledCircle: 'M-3 0A3 3 0 1 1 3 0A3 3 0 1 1 -3 0Z',
  hollowCircle: 'M-3 0A3 3 0 1 1 3 0A3 3 0 1 1 -3 0Z',
};

/** The reference for "marker-start" and "marker-end"; the marker itself joins `definitions` when it is first needed. */
export function markerFor(kind: Exclude<LinkEndMarker, 'none'>, color: string, definitions: SVGElement): string {
  const id = `${kind}-${color.slice(1)}`;
  if (!definitions.querySelector(`#${id}`)) {
    const marker = svgNode('marker', { id, orient: 'auto-start-reverse', overflow: 'visible' });
    marker.append(svgNode('path', { d: ENDS[kind], fill: kind === 'hollowCircle' ? '#ffffff' : color, stroke: color }));
    definitions.append(marker);
  }
  return `url(#${id})`;
}

/** Strokes of the fill patterns from number 2 on; cross-sections are drawn with them. */
const HATCHES = [
  '/',
  '-|',
  '/\\',
  '\\',
  '-',
  '|',
  '-|',
  '-|',
  '-|',
  '-|',
  '-|',
  '-',
  '|',
  '\\',
  '/',
  '-|',
  '-|',
  '-',
  '|',
  '\\',
  '/',
  '-|',
  '-|',
];
const WIDE_HATCHES = 7;

const STROKES: Readonly<Record<string, (size: number) => string>> = {
  '-': (size) => `M0 ${size / 2}H${size}`,
  '|': (size) => `M${size / 2} 0V${size}`,
  '/': (size) => `M-1 1L1 -1M0 ${size}L${size} 0M${size - 1} ${size + 1}L${size + 1} ${size - 1}`,
  '\\': (size) => `M-1 ${size - 1}L1 ${size + 1}M0 0L${size} ${size}M${size - 1} -1L${size + 1} 1`,
};

/** What to fill with: the colour itself, or a reference to a hatching in the definitions. */
export function fillFor(pattern: number, color: string, background: string, definitions: SVGElement): string {
  const strokes = HATCHES[pattern - 2];
  if (!strokes) return color;
  const id = `hatch-${pattern}-${color.slice(1)}-${background.slice(1)}`;
  if (!definitions.querySelector(`#${id}`)) {
    const size = pattern > WIDE_HATCHES ? 4 : 8;
    const hatch = svgNode('pattern', { id, width: size, height: size, patternUnits: 'userSpaceOnUse' });
    const lines = Array.from(strokes, (stroke) => STROKES[stroke]!(size)).join('');
    hatch.append(
      svgNode('rect', { width: size, height: size, fill: background }),
      svgNode('path', { d: lines, stroke: color, 'stroke-width': 0.7 }),
    );
    definitions.append(hatch);
  }
  return `url(#${id})`;
}
