/**
 * Makes a Visio shape of a drawn SVG node: outlines become geometry that grows with the shape, texts stay texts, pictures become PNG or
 * JPEG, since Visio shows no others from a package. The node must be on the page, or it has no measures.
 */
import { V } from '@joint/core';
import { plainFetch } from '../../../common/outside/plain-fetch.ts';
import { textNodesOf } from '../../../docx-library/dom/dom-nodes.ts';
import type { Box } from '../../cells/box-geometry.ts';
import type { Point, Size } from '../../cells/cell-attributes.ts';
import { boxOf, pathCommands, type PathCommand } from './path-commands.ts';
import { createCell, createElement, createRow, type CellRecord, type VsdxShape } from './vsdx-record.ts';
import type { VsdxPage } from './vsdx-page.ts';

/**
 * CSS counts 96 pixels to an inch. Lengths go into the cells in inches, so pixel sizes are divided
 * by this on the way.
 */
const PIXELS = 96;
/** Without our fonts words are up to half as wide again, and must not break into more lines. */
const SPARE_WIDTH = 2;
/**
 * 3.125 dots for each pixel: a picture drawn 96 pixels wide takes up one inch and gets 300 dots.
 */
const PICTURE_DOTS_PER_PIXEL = 300 / PIXELS;
/** Along a side; a canvas has limits. */
const MOST_DOTS = 8192;
/** Where a PNG file says how its colours are stored, and the bit for transparency. */
const PNG_COLOR_TYPE = 25;
const HAS_ALPHA = 4;

/** May change the shape that a node became, or leave it out. */
export type PartChange = (part: VsdxShape, node: SVGGraphicsElement) => VsdxShape | undefined;

/** Undefined when nothing of the node can be seen. A single outline is one shape, all else a group with a shape for each part. */
export async function shapeFromSvg(
  root: SVGGraphicsElement,
  page: VsdxPage,
  change: PartChange = (part) => part,
): Promise<VsdxShape | undefined> {
  const paper = root.ownerSVGElement!;
  // Screen matrices hold the zoom and scroll of the moment. Multiplying by the inverse of the
  // paper's own matrix cancels them, so at a zoom of 2 a node still gets the same size as at 1.
  const toPaper = DOMMatrix.fromMatrix(paper.getScreenCTM()!).inverse();
  const parts: VsdxShape[] = [];
  // Parts are awaited one after another, not all at once, so they keep document order. SVG paints
  // in that order, and the group takes its children in it.
  for (const node of visibleLeaves(root)) {
    const placed = node instanceof SVGSVGElement ? (node.parentElement as Element as SVGGElement) : node; // not in its own view box
    const matrix = toPaper.multiply(placed.getScreenCTM()!);
    const part = change(await partShape(node, matrix, page), node);
    if (part) parts.push(part);
  }
  return parts.length > 1 ? groupOf(parts, page) : parts[0];
}

/**
 * Texts and outlines are ready at once, pictures only after loading; the caller awaits both alike.
 * Whatever is not a text, inner drawing or image must be convertible to path data, as it falls
 * through to the outline.
 */
function partShape(node: SVGGraphicsElement, matrix: DOMMatrix, page: VsdxPage): VsdxShape | Promise<VsdxShape> {
  if (node instanceof SVGTextElement) return textShape(node, matrix, page);
  if (node instanceof SVGSVGElement) return innerDrawingShape(node, matrix, page);
  return node instanceof SVGImageElement ? pictureShape(node, matrix, page) : outlineShape(node, matrix, page);
}

/** A drawing with styles, groups or hatchings of its own becomes one picture. */
const INNER_DRAWING = 'svg svg:has(> g, style, [fill^="url("])';
/**
 * Groups are not listed, so their contents are taken one by one. The same goes for an inner svg
 * that does not match `INNER_DRAWING`.
 */
const LEAVES = `${INNER_DRAWING}, path, rect, circle, ellipse, line, polyline, polygon, text, image`;

function visibleLeaves(root: SVGGraphicsElement): SVGGraphicsElement[] {
  const nodes = [root, ...root.querySelectorAll<SVGGraphicsElement>(LEAVES)];
  return nodes.filter((node) => {
    // The root is in the list too and drops out here if it is a group. The search for an enclosing
    // inner drawing starts at the parent: the drawing itself stays, while its contents go, since
    // they are already in its picture and would appear twice.
    if (
      node.localName === 'g' ||
      node.closest('defs, marker, pattern') ||
      node.parentElement!.closest(INNER_DRAWING) ||
      !node.checkVisibility({ visibilityProperty: true, opacityProperty: true })
    )
      return false;
    const { fill, stroke } = getComputedStyle(node);
    if (node instanceof SVGTextElement) return !!node.textContent.trim();
    if (node instanceof SVGImageElement || node instanceof SVGSVGElement) return true;
    // One side is enough, because a horizontal line has a height of 0. An outline with neither
    // fill nor stroke is left out.
    const { width, height } = node.getBBox();
    return (width > 0 || height > 0) && (isPaint(fill) || isPaint(stroke));
  });
}

/**
 * A transparent colour is computed as "rgba(0, 0, 0, 0)". Only an alpha of exactly 0 counts as
 * unpainted; a half transparent colour is still paint.
 */
const isPaint = (paint: string) => paint !== 'none' && !/^rgba\(.*, 0\)$/.test(paint);

function outlineShape(node: SVGGraphicsElement, matrix: DOMMatrix, page: VsdxPage): VsdxShape {
  // Rectangles, circles and the like become paths first, and normalizing leaves just the commands
  // that `pathCommands` reads. Points are mapped to the paper before the box is taken, so a
  // rotation ends up in the geometry itself and the shape needs no Angle cell.
  const data = V.normalizePathData(V(node).convertToPathData());
  const commands = pathCommands(data, (point) => matrix.transformPoint(point));
  const box = boxOf(commands);
  const { fill, stroke, strokeWidth, strokeDasharray, vectorEffect } = getComputedStyle(node);
  const shape = placedShape('Shape', box, page);
  // A stroke grows with its node unless a vector effect prevents it. A stroke of 2 in a node
  // scaled by 1.5 is 3 pixels, or 0.03125 inches.
  const scale = vectorEffect === 'none' ? Math.hypot(matrix.a, matrix.b) : 1;
  const weight = (Number.parseFloat(strokeWidth) * scale) / PIXELS;
  // Pattern 0 means no line or no fill, and 2 is a dashed line, whatever the lengths of the
  // dashes. The conditions exclude each other, so LinePattern is written once at most.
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

/** Fractions of the box need no formulas to follow its size. */
export function relativeRows(commands: readonly PathCommand[], box: Box): Element[] {
  // The y axis is turned over, since Visio counts upwards: in a box from y = 10 with height 40, a
  // point at y = 20 gets 1 - 10 / 40 = 0.75. A straight horizontal or vertical line has a side of
  // 0, where the share is 0 rather than a division by zero.
  const share = ({ x, y }: Point): readonly [number, number] => [
    box.width ? (x - box.x) / box.width : 0,
    box.height ? 1 - (y - box.y) / box.height : 0,
  ];
  // The last point of a command is its end and goes to X and Y. A curve also has two control
  // points, for A, B and C, D; for other commands these stay undefined and `records` drops them.
  return commands.map(({ type, points }, index) => {
    const [X, Y] = share(points.at(-1)!);
    const [A, B] = points.length > 1 ? share(points[0]!) : [];
    const [C, D] = points.length > 1 ? share(points[1]!) : [];
    return createRow({ T: { M: 'RelMoveTo', L: 'RelLineTo', C: 'RelCubBezTo' }[type], IX: index + 1 }, records({ X, Y, A, B, C, D }));
  });
}

/**
 * An undefined value leaves its cell out, which is how callers write optional cells. A 0 is kept,
 * as LinePattern needs it.
 */
const records = (values: Readonly<Record<string, number | string | undefined>>): CellRecord[] =>
  Object.entries(values).flatMap(([N, V]) => (V === undefined ? [] : { N, V }));

/**
 * The text is measured unturned, scaled, and set around its mapped centre. The Angle cell then
 * turns it about its pin, which `putAt` puts in the middle, so the centre must be the point that
 * is mapped.
 */
function textShape(node: SVGTextElement, matrix: DOMMatrix, page: VsdxPage): VsdxShape {
  const scale = Math.hypot(matrix.a, matrix.b);
  const own = node.getBBox();
  const anchor = getComputedStyle(node.querySelector('tspan') ?? node).textAnchor;
  // Gives 0, 1 or 2, which serves directly as HorzAlign; half of it is the share of the width at
  // which the text is anchored.
  const align = ['start', 'middle', 'end'].indexOf(anchor);
  const size = { width: own.width * scale, height: own.height * scale };
  const center = matrix.transformPoint({ x: own.x + own.width / 2, y: own.y + own.height / 2 });
  const shape = placedShape('Shape', { x: center.x - size.width / 2, y: center.y - size.height / 2, ...size }, page);
  const [width, height] = [size.width / PIXELS, size.height / PIXELS];
  // The angle changes sign because y points up in Visio. Without rotation the cell is left out,
  // and `groupOf` relies on that. The text block is twice as wide as the shape but pinned at the
  // anchor, so the spare room lies where the text may grow: for a centred text 1 inch wide, inch 1
  // of the 2 inch block sits at 0.5, leaving half an inch on either side.
  addCells(shape, [
    ...records({ Angle: -Math.atan2(matrix.b, matrix.a) || undefined, LinePattern: 0, FillPattern: 0 }),
    { N: 'TxtWidth', V: width * SPARE_WIDTH, F: `Width*${SPARE_WIDTH}` },
    { N: 'TxtPinX', V: (width * align) / 2, F: `Width*${align / 2}` },
    { N: 'TxtLocPinX', V: (width * SPARE_WIDTH * align) / 2, F: `TxtWidth*${align / 2}` },
    { N: 'TxtHeight', V: height, F: 'Height*1' },
    { N: 'TxtPinY', V: height / 2, F: 'Height*0.5' },
    { N: 'TxtLocPinY', V: height / 2, F: 'TxtHeight*0.5' },
  ]);

  const [characters, text] = formattedText(node, scale);
  const paragraph = createElement('Section', { N: 'Paragraph' }, [createRow({ IX: 0 }, records({ HorzAlign: align }))]);
  shape.element.append(characters, paragraph, text);
  return shape;
}

/** The formats as a section, and the text that uses them. Each run has a row of its own: LibreOffice mixes up rows that are used twice. */
export function formattedText(node: SVGTextElement, scale: number): readonly [Element, Element] {
  const rows: Element[] = [];
  const text = createElement('Text');
  const lines = node.querySelectorAll<SVGElement>(':scope > tspan[x]');
  // Each direct tspan with an x is a line of its own; without such tspans the whole element is a
  // single line.
  for (const [index, line] of (lines.length ? [...lines] : [node as SVGElement]).entries()) {
    if (index) text.append('\n');
    for (const words of textNodesOf(line)) {
      // Taken before the row is added, so the row and the `cp` mark in front of its words carry
      // the same number.
      const IX = rows.length;
      rows.push(createRow({ IX }, records(characterFormat(words.parentElement!, scale))));
      text.append(createElement('cp', { IX }), words.data.replaceAll(/\s*\n\s*/g, ' ')); // SVG has no line breaks
    }
  }
  text.append('\n');
  return [createElement('Section', { N: 'Character' }, rows), text];
}

function characterFormat(span: Element, scale: number) {
  const { fontFamily, fontStyle, fontWeight, fill, baselineShift } = getComputedStyle(span);
  // Text decoration is not inherited as a computed value, so a line set on the parent has to be
  // looked up there.
  const hasLine = (name: string) => [span, span.parentElement!].some((node) => getComputedStyle(node).textDecorationLine.includes(name));
  const shift = Number.parseFloat(baselineShift) || 0;
  const { fontSize } = getComputedStyle(shift ? span.parentElement! : span); // Visio itself makes raised and lowered letters small
  // Style adds up bits: 1 for bold, 2 for italic, 4 for underlined, so bold and underlined is 5.
  // Size is in inches: 16 pixels at scale 1 give 0.1667, which is 12 points.
  return {
    Font: fontFamily.split(',')[0]!.replaceAll('"', ''),
    Color: hexColor(fill),
    Style: (Number(fontWeight) > 500 ? 1 : 0) + (fontStyle === 'italic' ? 2 : 0) + (hasLine('underline') ? 4 : 0),
    Strikethru: hasLine('line-through') ? 1 : undefined,
    Pos: shift ? (shift > 0 ? 1 : 2) : undefined,
    Size: (Number.parseFloat(fontSize) * scale) / PIXELS,
  };
}

const pictureShape = (node: SVGImageElement, matrix: DOMMatrix, page: VsdxPage): Promise<VsdxShape> =>
  foreignShape(node.href.baseVal, node.getBBox(), matrix, page);

function innerDrawingShape(node: SVGSVGElement, matrix: DOMMatrix, page: VsdxPage): Promise<VsdxShape> {
  const [width, height] = [node.width.baseVal.value, node.height.baseVal.value];
  // Encoding is necessary because a bare "#", as in a colour, would end the data of the address.
  const address = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(node))}`;
  return foreignShape(address, { x: 0, y: 0, width, height }, matrix, page);
}

async function foreignShape(address: string, { x, y, width, height }: Box, matrix: DOMMatrix, page: VsdxPage): Promise<VsdxShape> {
  const [scaleX, scaleY] = [Math.hypot(matrix.a, matrix.b), Math.hypot(matrix.c, matrix.d)];
  const center = matrix.transformPoint({ x: x + width / 2, y: y + height / 2 });
  const size = { width: width * scaleX, height: height * scaleY };
  const shape = placedShape('Foreign', { x: center.x - size.width / 2, y: center.y - size.height / 2, ...size }, page);
  const whole = { ImgOffsetX: 0, ImgOffsetY: 0, ImgWidth: size.width / PIXELS, ImgHeight: size.height / PIXELS };
  // A negative determinant means that the picture is mirrored. The angle is then read from the y
  // axis, which FlipX leaves alone: a picture mirrored left to right gets angle 0 and a flip, one
  // mirrored top to bottom gets half a turn and a flip.
  const isFlipped = matrix.a * matrix.d < matrix.b * matrix.c;
  const turn = { Angle: Math.atan2(matrix.c, matrix.d) || undefined, FlipX: isFlipped ? 1 : undefined };
  addCells(shape, records({ ...turn, LinePattern: 0, FillPattern: 0, ...whole }));
  const picture = await pictureFile(address, size);
  shape.element.append(page.addPicture(new Uint8Array(await picture.arrayBuffer()), picture.type === 'image/jpeg' ? 'jpeg' : 'png'));
  return shape;
}

/** LibreOffice paints see-through pictures blue, so they get a white ground. */
async function pictureFile(address: string, size: Size): Promise<Blob> {
  const response = await plainFetch(address);
  // The error rejects `shapeFromSvg` as a whole, so no shape is made with its picture lacking.
  if (!response.ok) throw new Error(`A picture is missing: ${response.status}`);
  const file = await response.blob();
  const isPng = file.type === 'image/png';
  if (file.type === 'image/jpeg') return file;
  // The first 26 bytes are enough to read the colour type. Types 4 and 6 have the alpha bit and go
  // on to be repainted.
  if (isPng && !(new Uint8Array(await file.slice(0, PNG_COLOR_TYPE + 1).arrayBuffer())[PNG_COLOR_TYPE]! & HAS_ALPHA)) return file;
  const url = URL.createObjectURL(file);
  const picture = Object.assign(new Image(), { src: url });
  // The address must last until decoding ends, and is released even when that fails.
  await picture.decode().finally(() => URL.revokeObjectURL(url));
  // At least 300 dots per inch, or more if the file has them. An SVG has no dots of its own, so
  // its natural width does not count.
  const width = Math.max(size.width * PICTURE_DOTS_PER_PIXEL, file.type === 'image/svg+xml' ? 0 : picture.naturalWidth);
  // One scale for both sides keeps the proportions. For 4000 by 1000 pixels the wanted 3.125 is
  // cut to 8192 / 4000 = 2.048, which gives 8192 by 2048 dots.
  const scale = Math.min(width / size.width, MOST_DOTS / Math.max(size.width, size.height));
  // A canvas with a side of 0 cannot be turned into a blob, hence the minimum of 1.
  const canvas = new OffscreenCanvas(Math.max(size.width * scale, 1), Math.max(size.height * scale, 1));
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/png' });
}

/** `box` in pixels of the paper. */
function placedShape(type: 'Shape' | 'Foreign', box: Box, page: VsdxPage): VsdxShape {
  // Pixels count downwards, so the lower left corner is at y plus the height.
  const { x, y } = page.toInches({ x: box.x, y: box.y + box.height });
  return putAt(page.createShape(type), { x, y, width: box.width / PIXELS, height: box.height / PIXELS });
}

/** `box` in inches, from its lower left corner. */
function putAt(shape: VsdxShape, { x, y, width, height }: Box): VsdxShape {
  // The pin is the middle of the shape. The formulas keep it there when `groupOf` makes width and
  // height depend on the group.
  addCells(shape, [
    ...records({ PinX: x + width / 2, PinY: y + height / 2, Width: width, Height: height }),
    { N: 'LocPinX', V: width / 2, F: 'Width*0.5' },
    { N: 'LocPinY', V: height / 2, F: 'Height*0.5' },
  ]);
  return shape;
}

const addCells = (shape: VsdxShape, list: readonly CellRecord[]): void => shape.element.append(...list.map(createCell));

/** The box around a shape as it stands on the page, in inches. */
function turnedBox(shape: VsdxShape): Box {
  const { x, y, width, height } = shape.box;
  // A turn about the middle keeps the centre and changes the extent: 2 by 1 inches at a right
  // angle take up 1 by 2, so x moves by 0.5 and y by -0.5. Absolute values make this hold for
  // angles in every quadrant.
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
  const group = putAt(page.createShape('Group'), { x: left, y: bottom, width, height });
  // In a group 4 inches wide, a part pinned 1 inch from the left gets Width*0.25. If the group has
  // no extent in a direction there is no share to compute, and the plain value is set without a
  // formula.
  const follow = (part: VsdxShape, name: string, side: string, value: number, whole: number) =>
    part.setOnCell(name, whole ? `Sheet.${group.id}!${side}*${value / whole}` : undefined, value);
  // Pins were set in page coordinates; inside the group they count from its lower left corner, so
  // `left` and `bottom` are taken off.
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
  // Only the first three numbers are used, so an alpha is dropped: "rgba(255, 0, 128, 0.5)"
  // becomes "#ff0080". Padding keeps two digits for values below 16.
  const [red = 0, green = 0, blue = 0] = (color.match(/[\d.]+/g) ?? []).map(Number);
  return `#${[red, green, blue].map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`;
}
