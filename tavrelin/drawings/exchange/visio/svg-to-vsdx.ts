/**
 * Makes a Visio shape of a drawn SVG node: outlines become geometry that grows with the shape, texts stay texts, pictures become PNG or
 * JPEG, since Visio shows no others from a package. The node must be on the page, or it has no measures.
 */
import { g, V } from '@joint/core';
import { bytesFromBase64 } from '../../../common/base64.ts';
import { textNodesOf } from '../../../docx-library/dom/dom-nodes.ts';
import type { Point, Size } from '../../cells/cell-attributes.ts';
import { createCell, createElement, createRow, type CellRecord, type VsdxShape } from './vsdx-record.ts';
import type { VsdxPage } from './vsdx-page.ts';

const PIXELS = 96;
/** Other programs have other fonts; a text that is a little wider must not break. */
const SPARE_WIDTH = 1.15;
const PICTURE_DOTS_PER_PIXEL = 300 / PIXELS;
/** Along a side; a canvas has limits. */
const MOST_DOTS = 8192;
/** Where a PNG file says how its colours are stored, and the bit for transparency. */
const PNG_COLOR_TYPE = 25;
const HAS_ALPHA = 4;

type Box = Point & Size;

/** Undefined when nothing of the node can be seen. A single outline is one shape, all else a group with a shape for each part. */
export async function shapeFromSvg(root: SVGGraphicsElement, page: VsdxPage): Promise<VsdxShape | undefined> {
  const paper = root.ownerSVGElement!;
  const toPaper = DOMMatrix.fromMatrix(paper.getScreenCTM()!).inverse();
  const parts: VsdxShape[] = [];
  for (const node of visibleLeaves(root)) {
    const matrix = toPaper.multiply(node.getScreenCTM()!);
    if (node instanceof SVGTextElement) parts.push(textShape(node, matrix, page));
    else if (node instanceof SVGImageElement) parts.push(await pictureShape(node, matrix, page));
    else parts.push(outlineShape(node, matrix, page));
  }
  return parts.length > 1 ? groupOf(parts, page) : parts[0];
}

function visibleLeaves(root: SVGGraphicsElement): SVGGraphicsElement[] {
  const nodes = [root, ...root.querySelectorAll<SVGGraphicsElement>('path, rect, circle, ellipse, line, polyline, polygon, text, image')];
  return nodes.filter((node) => {
    if (
      node.localName === 'g' ||
      node.closest('defs, marker, pattern') ||
      !node.checkVisibility({ visibilityProperty: true, opacityProperty: true })
    )
      return false;
    const { fill, stroke } = getComputedStyle(node);
    if (node instanceof SVGTextElement) return !!node.textContent.trim();
    return node instanceof SVGImageElement || isPaint(fill) || isPaint(stroke);
  });
}

const isPaint = (paint: string) => paint !== 'none' && !/^rgba\(.*, 0\)$/.test(paint);

function outlineShape(node: SVGGraphicsElement, matrix: DOMMatrix, page: VsdxPage): VsdxShape {
  const data = V.normalizePathData(V(node).convertToPathData());
  const commands = pathCommands(data, (point) => matrix.transformPoint(point));
  const box = boxOf(commands);
  const { fill, stroke, strokeWidth, strokeDasharray } = getComputedStyle(node);
  const shape = placedShape('Shape', box, page);
  const weight = (Number.parseFloat(strokeWidth) * Math.hypot(matrix.a, matrix.b)) / PIXELS;
  addCells(shape, [
    ...(isPaint(stroke)
      ? [
          { N: 'LineWeight', V: weight },
          { N: 'LineColor', V: hexColor(stroke) },
        ]
      : [{ N: 'LinePattern', V: 0 }]),
    ...(isPaint(stroke) && strokeDasharray !== 'none' ? [{ N: 'LinePattern', V: 2 }] : []),
    ...(isPaint(fill) ? [{ N: 'FillForegnd', V: hexColor(fill) }] : [{ N: 'FillPattern', V: 0 }]),
  ]);
  shape.element.append(createElement('Section', { N: 'Geometry', IX: 0 }, relativeRows(commands, box)));
  return shape;
}

/** One command of a path: "M", "L" or "C", with its points in pixels; the last is where it ends. */
export interface PathCommand {
  readonly type: string;
  readonly points: readonly Point[];
}

/** Reads what `V.normalizePathData` gives: absolute lines and cubic curves. */
export function pathCommands(data: string, place = (point: Point): Point => point): PathCommand[] {
  let start: Point = { x: 0, y: 0 };
  return Array.from(data.matchAll(/([MLCZ])([^MLCZ]*)/g), ([, type = '', text = '']) => {
    const numbers = (text.match(/-?[\d.]+(?:e-?\d+)?/g) ?? []).map(Number);
    const points = Array.from({ length: numbers.length >> 1 }, (_, at) => place({ x: numbers[2 * at]!, y: numbers[2 * at + 1]! }));
    if (type === 'M') start = points[0]!;
    return type === 'Z' ? { type: 'L', points: [start] } : { type, points };
  });
}

/** Fractions of the box need no formulas to follow its size. */
export function relativeRows(commands: readonly PathCommand[], box: Box): Element[] {
  const share = ({ x, y }: Point): readonly [number, number] => [
    box.width ? (x - box.x) / box.width : 0,
    box.height ? 1 - (y - box.y) / box.height : 0,
  ];
  return commands.map(({ type, points }, index) => {
    const [X, Y] = share(points.at(-1)!);
    const [A, B] = points.length > 1 ? share(points[0]!) : [];
    const [C, D] = points.length > 1 ? share(points[1]!) : [];
    return createRow({ T: { M: 'RelMoveTo', L: 'RelLineTo', C: 'RelCubBezTo' }[type], IX: index + 1 }, records({ X, Y, A, B, C, D }));
  });
}

const records = (values: Readonly<Record<string, number | string | undefined>>): CellRecord[] =>
  Object.entries(values).flatMap(([N, V]) => (V === undefined ? [] : { N, V }));

function textShape(node: SVGTextElement, matrix: DOMMatrix, page: VsdxPage): VsdxShape {
  const scale = Math.hypot(matrix.a, matrix.b);
  const own = node.getBBox();
  const anchor = getComputedStyle(node.querySelector('tspan') ?? node).textAnchor;
  const align = ['start', 'middle', 'end'].indexOf(anchor);
  const spare = (own.width * (SPARE_WIDTH - 1) * align) / 2;
  const size = { width: own.width * scale * SPARE_WIDTH, height: own.height * scale };
  const center = matrix.transformPoint({ x: own.x - spare + (own.width * SPARE_WIDTH) / 2, y: own.y + own.height / 2 });
  const shape = placedShape('Shape', { x: center.x - size.width / 2, y: center.y - size.height / 2, ...size }, page);
  addCells(shape, records({ Angle: -Math.atan2(matrix.b, matrix.a) || undefined, LinePattern: 0, FillPattern: 0 }));

  const formats: string[] = [];
  const rows: Element[] = [];
  const text = createElement('Text');
  const lines = node.querySelectorAll<SVGElement>(':scope > tspan');
  for (const [index, line] of (lines.length ? [...lines] : [node as SVGElement]).entries()) {
    if (index) text.append('\n');
    for (const words of textNodesOf(line)) {
      const format = records(characterFormat(words.parentElement!, scale));
      const key = JSON.stringify(format);
      if (!formats.includes(key)) rows.push(createRow({ IX: formats.push(key) - 1 }, format));
      text.append(createElement('cp', { IX: formats.indexOf(key) }), words.data);
    }
  }
  text.append('\n');
  shape.element.append(
    createElement('Section', { N: 'Character' }, rows),
    createElement('Section', { N: 'Paragraph' }, [createRow({ IX: 0 }, records({ HorzAlign: align }))]),
    text,
  );
  return shape;
}

function characterFormat(span: Element, scale: number) {
  const { fontFamily, fontSize, fontStyle, fontWeight, fill } = getComputedStyle(span);
  const isUnderlined = [span, span.parentElement!].some((node) => getComputedStyle(node).textDecorationLine.includes('underline'));
  return {
    Font: fontFamily.split(',')[0]!.replaceAll('"', ''),
    Color: hexColor(fill),
    Style: (Number(fontWeight) > 500 ? 1 : 0) + (fontStyle === 'italic' ? 2 : 0) + (isUnderlined ? 4 : 0),
    Size: (Number.parseFloat(fontSize) * scale) / PIXELS,
  };
}

async function pictureShape(node: SVGImageElement, matrix: DOMMatrix, page: VsdxPage): Promise<VsdxShape> {
  const { x, y, width, height } = node.getBBox();
  const [scaleX, scaleY] = [Math.hypot(matrix.a, matrix.b), Math.hypot(matrix.c, matrix.d)];
  const center = matrix.transformPoint({ x: x + width / 2, y: y + height / 2 });
  const size = { width: width * scaleX, height: height * scaleY };
  const shape = placedShape('Foreign', { x: center.x - size.width / 2, y: center.y - size.height / 2, ...size }, page);
  const whole = { ImgOffsetX: 0, ImgOffsetY: 0, ImgWidth: size.width / PIXELS, ImgHeight: size.height / PIXELS };
  addCells(shape, records({ Angle: -Math.atan2(matrix.b, matrix.a) || undefined, LinePattern: 0, FillPattern: 0, ...whole }));
  const [bytes, type] = await pictureData(node.href.baseVal, size);
  shape.element.append(page.addPicture(bytes, type));
  return shape;
}

/** LibreOffice paints see-through pictures blue, so they get a white ground. */
async function pictureData(address: string, size: Size): Promise<readonly [Uint8Array, 'png' | 'jpeg']> {
  const [, type, data] = /^data:image\/(png|jpeg);base64,(.*)$/s.exec(address) ?? [];
  const bytes = data ? bytesFromBase64(data) : undefined;
  if (bytes && (type === 'jpeg' || !(bytes[PNG_COLOR_TYPE]! & HAS_ALPHA))) return [bytes, type as 'png' | 'jpeg'];
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const canvas = document.createElement('canvas');
  canvas.width = Math.min(Math.max(size.width * PICTURE_DOTS_PER_PIXEL, bytes ? picture.naturalWidth : 0), MOST_DOTS);
  canvas.height = (canvas.width * size.height) / size.width;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return [bytesFromBase64(canvas.toDataURL('image/png').replace(/^.*,/, '')), 'png'];
}

function boxOf(commands: readonly PathCommand[]): Box {
  const data = commands.map(({ type, points }) => type + points.map(({ x, y }) => `${x} ${y}`).join(' ')).join(' ');
  const { x, y, width, height } = new g.Path(data).bbox() ?? new g.Rect();
  return { x, y, width, height };
}

/** `box` in pixels of the paper. */
function placedShape(type: 'Shape' | 'Group' | 'Foreign', box: Box, page: VsdxPage): VsdxShape {
  const shape = page.createShape(type);
  const { x, y } = page.toInches({ x: box.x + box.width / 2, y: box.y + box.height / 2 });
  const [width, height] = [box.width / PIXELS, box.height / PIXELS];
  addCells(shape, [
    ...records({ PinX: x, PinY: y, Width: width, Height: height }),
    { N: 'LocPinX', V: width / 2, F: 'Width*0.5' },
    { N: 'LocPinY', V: height / 2, F: 'Height*0.5' },
  ]);
  return shape;
}

const addCells = (shape: VsdxShape, list: readonly CellRecord[]): void => shape.element.append(...list.map(createCell));

/** The box around a shape as it stands on the page, in inches. */
function turnedBox(shape: VsdxShape): Box {
  const { x, y, width, height } = shape.box;
  const angle = shape.findCell('Angle')?.numberValue ?? 0;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const size = { width: width * cos + height * sin, height: width * sin + height * cos };
  return { x: x + (width - size.width) / 2, y: y + (height - size.height) / 2, ...size };
}

/** Formulas let the parts grow with their group; without them Visio leaves them as they are. */
function groupOf(parts: readonly VsdxShape[], page: VsdxPage): VsdxShape {
  const boxes = parts.map(turnedBox);
  const [left, bottom] = [Math.min(...boxes.map(({ x }) => x)), Math.min(...boxes.map(({ y }) => y))];
  const width = Math.max(...boxes.map((box) => box.x + box.width)) - left;
  const height = Math.max(...boxes.map((box) => box.y + box.height)) - bottom;
  const area = { x: left * PIXELS, y: page.height - (bottom + height) * PIXELS, width: width * PIXELS, height: height * PIXELS };
  const group = placedShape('Group', area, page);
  const follow = (part: VsdxShape, name: string, side: string, value: number, whole: number) =>
    part.setOnCell(name, whole ? `Sheet.${group.id}!${side}*${value / whole}` : undefined, value);
  for (const part of parts) {
    follow(part, 'PinX', 'Width', part.findCell('PinX')!.numberValue - left, width);
    follow(part, 'PinY', 'Height', part.findCell('PinY')!.numberValue - bottom, height);
    if (part.findCell('Angle')) continue; // its sides are not those of the group
    follow(part, 'Width', 'Width', part.box.width, width);
    follow(part, 'Height', 'Height', part.box.height, height);
  }
  group.element.append(
    createElement(
      'Shapes',
      {},
      parts.map(({ element }) => element),
    ),
  );
  return group;
}

/** Computed colours have the form "rgb(1, 2, 3)". */
function hexColor(color: string): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/[\d.]+/g) ?? []).map(Number);
  return `#${[red, green, blue].map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`;
}
