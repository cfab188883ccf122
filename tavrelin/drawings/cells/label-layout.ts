/**
 * Places the words and the number of an element: inside its outline or beside it. Nothing is measured on the page.
 * Texts are centred by the height of their capitals, not by their line.
 */
import type { Point, Size } from './cell-attributes.ts';
import { boundsOf, turn, type Box } from './box-geometry.ts';
import { lineHeightFactor } from './cell-styles.ts';
import { drawingTextStyles } from './drawing-fonts.ts';
import type { DrawnAttributes } from './graph-models.ts';
import { labelTextOf, type TextAnnotation } from './label-text.ts';
import { labelArea } from './stencil-outlines.ts';
import { labelPositionOf, shapeNamed, type LabelPlacement } from './stencil-shape.ts';
import { layoutTextLines, textWidth } from './text-lines.ts';

/** Height of capitals in the drawing fonts, in em. */
export const CAPITALS = 0.758;
/** What hangs below the line: "g", and the line under a number. In em. */
export const DESCENT = 0.2;
/** Between an outline and the label beside it. */
const GAP = 10;
/** A label beside an element may be so many times as wide. */
const OUTSIDE_WIDTH = 3;

export interface PlacedLabel {
  readonly lines: readonly PlacedLine[];
  readonly anchor: 'start' | 'middle' | 'end';
  readonly verticalAnchor: 'top' | 'middle' | 'bottom';
  /** Encloses the text alone. */
  readonly box: Box;
  readonly placement: LabelPlacement;
}

/** `x` and `y` are those of the anchor, on the base line. */
export interface PlacedLine extends Point {
  readonly pieces: readonly TextPiece[];
}

export interface TextPiece {
  readonly text: string;
  readonly attrs: TextAnnotation['attrs'];
}

/** The number stands at the end of a lead line. */
export const shouldRenderNumberOutside = ({ outsideNumbers, shape }: DrawnAttributes): boolean =>
  outsideNumbers === true || shape === 'numberElementLeadLine';

export function textStyleOf(cell: DrawnAttributes) {
  const { textStylePrefs = drawingTextStyles.cell, textBold, textItalic } = cell;
  const fontFamily = cell.textFontFamily ?? textStylePrefs.fontFamily;
  const fontSize = cell.textFontSize ?? textStylePrefs.fontSize;
  return {
    fontFamily,
    fontSize,
    font: `${textItalic ? 'italic' : 'normal'} ${textBold ? 'bold' : 'normal'} ${fontSize}px "${fontFamily}"`,
  };
}

/** Where a label inside has room. A picture can bring an area of its own. */
export const interiorAreaOf = ({ shape = 'rectangle', pathData }: DrawnAttributes, size: Size, ofPicture?: Box): Box =>
  ofPicture ?? (pathData ? { x: 0, y: 0, ...size } : labelArea(shape, size));

/** undefined without words and number, and where the shape has no place for them. */
export function placeLabel(cell: DrawnAttributes, size: Size, ofPicture?: Box): PlacedLabel | undefined {
  const shape = shapeNamed(cell.shape);
  const placement = labelPositionOf(shape, cell.labelPosition)?.placement;
  if (!placement) return undefined;
  const words = wordsOf(cell);
  if (!words.text) return undefined;
  const isInside = placement === 'interior';
  const box = uprightBox(isInside ? interiorAreaOf(cell, size, ofPicture) : { x: 0, y: 0, ...size }, cell, size);
  const { lines, width } = breakWords(words, cell, isInside ? box.width : size.width * OUTSIDE_WIDTH);

  const { fontSize } = textStyleOf(cell);
  const lineHeight = fontSize * lineHeightFactor;
  const height = (lines.length - 1) * lineHeight + fontSize * CAPITALS;
  const verticalAnchor = verticalAnchorOf(placement, cell);
  const top = {
    top: isInside ? box.y : box.y + box.height + GAP,
    middle: box.y + (box.height - height) / 2,
    bottom: isInside ? box.y + box.height - fontSize * DESCENT - height : box.y - GAP - height,
  }[verticalAnchor];
  const { x, anchor } = anchorOf(placement, cell, box);
  return {
    anchor,
    verticalAnchor,
    placement,
    box: { x: x - width * { start: 0, middle: 0.5, end: 1 }[anchor], y: top, width, height },
    lines: lines.map((line, index) => ({
      x,
      y: top + fontSize * CAPITALS + index * lineHeight,
      pieces: piecesOf(line.text, line.start, words.annotations),
    })),
  };
}

/** Size of the words when they may be so wide. */
export function measureLabel(cell: DrawnAttributes, maximumWidth: number): Size {
  const { lines, width } = breakWords(wordsOf(cell), cell, maximumWidth);
  return { width, height: lines.length * textStyleOf(cell).fontSize * lineHeightFactor };
}

interface Words {
  readonly text: string;
  /** Where the number begins; it is never broken. */
  readonly numberAt: number;
  readonly annotations: readonly TextAnnotation[];
}

function wordsOf(cell: DrawnAttributes): Words {
  const shape = shapeNamed(cell.shape);
  const { text, textAnnotations } = shape.isNumberOnly ? { text: '', textAnnotations: [] } : labelTextOf(cell);
  const number = (shouldRenderNumberOutside(cell) ? '' : cell.partNumber) ?? '';
  const start = number && text && !/[\r\n]$/.test(text) ? `${text} ` : text;
  const isUnderlined = number && (cell.underlineNumber ?? shape.defaults.underlineNumber);
  const underline = { start: start.length, end: start.length + number.length, attrs: { 'text-decoration': 'underline' } };
  return {
    // a paragraph without letters is as wide as nothing
    text: (start + number).replaceAll('\r', '\u200b').replaceAll('\u00a0', ' '),
    numberAt: start.length,
    annotations: isUnderlined ? [...textAnnotations, underline] : textAnnotations,
  };
}

function breakWords({ text, numberAt }: Words, cell: DrawnAttributes, maximumWidth: number) {
  const { font } = textStyleOf(cell);
  const whole = text.slice(0, numberAt) + text.slice(numberAt).replaceAll(/[- ]/g, '0');
  const { lines, width } = layoutTextLines(whole, maximumWidth, (line) => textWidth(font, line));
  return { width, lines: lines.map((line) => ({ ...line, text: text.slice(line.start, line.start + line.text.length) })) };
}

/** A label that doesn't turn with its element stands on what the turned element covers. */
function uprightBox(box: Box, { angle = 0, rotateLabel }: DrawnAttributes, size: Size): Box {
  if (!angle || rotateLabel) return box;
  const [x, y] = [size.width / 2, size.height / 2];
  const centre = turn({ x: box.x + box.width / 2 - x, y: box.y + box.height / 2 - y }, angle);
  return boundsOf({ ...box, x: x + centre.x - box.width / 2, y: y + centre.y - box.height / 2, angle });
}

function verticalAnchorOf(placement: LabelPlacement, { labelVAlign }: DrawnAttributes): PlacedLabel['verticalAnchor'] {
  if (placement === 'above') return 'bottom';
  if (placement === 'below') return 'top';
  return placement === 'interior' && (labelVAlign === 'top' || labelVAlign === 'bottom') ? labelVAlign : 'middle';
}

function anchorOf(
  placement: LabelPlacement,
  cell: DrawnAttributes,
  { x, width }: Box,
): { readonly x: number; readonly anchor: PlacedLabel['anchor'] } {
  if (placement === 'right') return { x: x + width + GAP, anchor: 'start' };
  if (placement === 'left') return { x: x - GAP, anchor: 'end' };
  if (cell.shape === 'numberLabel') return { x: x + width / 2, anchor: 'start' };
  if (cell.labelHAlign === 'right') return { x: x + width, anchor: 'end' };
  if (cell.labelHAlign === 'left') return { x: x + width * 0.01, anchor: 'start' };
  return { x: x + width / 2, anchor: 'middle' };
}

/** Cuts a line where its style changes. */
export function piecesOf(line: string, start: number, annotations: readonly TextAnnotation[]): readonly TextPiece[] {
  const end = start + line.length;
  const inside = annotations.filter((annotation) => annotation.start < end && annotation.end > start);
  const cuts = [start, end, ...inside.flatMap((annotation) => [annotation.start, annotation.end])];
  const places = [...new Set(cuts.filter((place) => place >= start && place <= end))].sort((a, b) => a - b);
  return places.slice(0, -1).map((from, index) => {
    const to = places[index + 1]!;
    const attrs = Object.assign({}, ...inside.filter((one) => one.start <= from && one.end >= to).map((one) => one.attrs));
    return { text: line.slice(from - start, to - start), attrs };
  });
}
