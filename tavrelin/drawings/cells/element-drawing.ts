/**
 * Draws an element: outline and filling, label, number and lead line. Every text is measured on a canvas and every outline computed,
 * so that a redraw never makes the browser lay out the sheet.
 */
import { dia, g, V } from '@joint/core';
import type { ElementAttributes, Point, RuntimeAttributes, Size } from './cell-attributes.ts';
import { defaultLeadLineLength, lineHeightFactor } from './cell-styles.ts';
import { drawingTextStyles } from './drawing-fonts.ts';
import { leadLineEnd, leadLinePath, numberCentre } from './lead-line.ts';
import { arrowAlong, dashes, fillPatterns, INK } from './line-styles.ts';
import { OnePassView } from '../canvas/one-pass-view.ts';
import { outlinePoint } from './outline-point.ts';
import { labelArea, scalePath, stencilOutlines, stencilRecords, type Outline } from './stencil-outlines.ts';
import { breakLines, textWidth } from './text-lines.ts';

/**
 * All optional, because absent attributes take their defaults where they are read.
 */
export type DrawnAttributes = Partial<ElementAttributes & RuntimeAttributes>;

/** Height of capitals in the drawing fonts, in em. */
const CAPITALS = 0.758;
/**
 * Distance between the element's box and a label placed outside it.
 */
const LABEL_GAP = 10;
/**
 * Added on each side of an outside number, so its box is 8 wider and higher than the text.
 */
const NUMBER_PADDING = 4;

/** A number at the end of a lead line: no outline of its own. Its box is the spot that it points at. */
export const isLooseNumber = (shape?: string): boolean => shape === 'numberElementLeadLine' || shape === 'numberLabel';

/** Steps of a flowchart stand upright. */
export const canRotate = (shape = 'rectangle'): boolean =>
  !isLooseNumber(shape) && shape !== 'figureLabel' && !stencilRecords[shape]?.isFlowChartStencil;

export class DrawnElement extends dia.Element {
  override defaults() {
    // Few defaults are set on the model; the drawing code fills in the others while reading, which
    // keeps them out of the attributes.
    return { ...super.defaults, type: 'qv.Element', markup: MARKUP, shape: 'rectangle' } as any;
  }
  /** A locked one stays where it is, also within a selection. */
  override translate(dx = 0, dy = 0, options?: dia.Element.TranslateOptions): this {
    // Guards `translate` alone: setting `position` directly still moves a locked element.
    return this.drawn.isLocked ? this : super.translate(dx, dy, options);
  }

  /** The stored and the runtime attributes, typed. */
  get drawn(): DrawnAttributes {
    // The live attributes object, not a copy. Change it through `set`, or no view hears of it.
    return this.attributes as DrawnAttributes;
  }
}

const group = (selector: string, children: dia.MarkupJSON = []) => ({ tagName: 'g', selector, children });
/**
 * Later groups paint over earlier ones, so the label lies on top. Number and label stand outside
 * "rotatable" and don't turn with the outline; `label` turns its own text when asked to.
 */
const MARKUP = [group('rotatable', [group('scalable')]), group('numberGroup'), group('labelGroup')];

export class ElementDrawing extends OnePassView<DrawnElement> {
  /** Of the outside number, on the sheet; for frames and searches. */
  numberBox: (Size & Point) | undefined;

  override presentationAttributes(): any {
    const looks = ['shape', 'label', 'partName', 'partNumber', 'displayCase', 'underlineNumber', 'strokeWidth', 'strokeStyle', 'fillStyle'];
    const text = ['textFontFamily', 'textFontSize', 'textBold', 'textItalic', 'textUnderline', 'textStrikethrough', 'labelBackground'];
    const places = ['labelPosition', 'labelVAlign', 'labelHAlign', 'outsideNumbers', 'numberPosition', 'leadLineArrow', 'leadLineCurve'];
    const more = ['leadLineWidth', 'leadLineStrokeStyle', 'pathData', 'flipH', 'flipV', 'rotateLabel'];
    // A change to a listed attribute makes the view update. An attribute newly used for drawing
    // needs its name here, or changing it alone would redraw nothing. The entries are merged with
    // those of the base view.
    const own = [...looks, ...text, ...places, ...more].map((name) => [name, [dia.ElementView.Flags.UPDATE]]);
    return dia.ElementView.addPresentationAttributes(Object.fromEntries(own));
  }

  protected layOut(): void {
    const { shape = 'rectangle' } = this.model.drawn;
    // Every group is replaced whole, so nothing of the last drawing stays behind. The outline
    // comes first because the start of the lead line is looked up on this group.
    this.part('scalable').replaceChildren(...(isLooseNumber(shape) ? [] : this.outlines(shape).map((line) => this.drawLine(line))));
    this.part('labelGroup').replaceChildren(...this.label(shape));
    this.part('numberGroup').replaceChildren(...this.outsideNumber(shape));
  }

  /** The size at which the label fits: as wide as its longest line, or as high as its lines at the present width. */
  sizeForLabel(direction: 'horizontal' | 'vertical'): Size {
    const { drawn } = this.model;
    const size = this.model.size();
    const area = labelArea(drawn.shape ?? 'rectangle', size);
    const { font, fontSize } = textStyle(drawn);
    // The number belongs to the text only while it stands inside, just as in `label`.
    const text = [labelText(drawn), drawn.outsideNumbers ? '' : drawn.partNumber].filter(Boolean).join(' ');
    if (!text) return size;
    const isWide = direction === 'horizontal';
    // With an infinite width no line is wrapped for lack of room, so the longest line tells the
    // width needed.
    const { lines, width } = breakLines(text, isWide ? Infinity : area.width, (line) => textWidth(font, line));
    // Scales by the share that the label area has of the box. With a box 100 wide, an area of 80
    // and a longest line of 112, (112 + 8) * 100 / 80 gives 150.
    if (isWide) return { ...size, width: Math.ceil(((width + 8) * size.width) / area.width) };
    return { ...size, height: Math.ceil(((lines.length * lineHeightFactor * fontSize + 6) * size.height) / area.height) };
  }

  private part(name: string) {
    return this.findNode(name) as SVGElement;
  }

  private outlines(shape: string): readonly Outline[] {
    const { pathData, flipH, flipV } = this.model.drawn;
    const size = this.model.size();
    const lines = pathData ? [{ kind: 'outline', d: fitPath(pathData, size) } as const] : stencilOutlines(shape, size);
    // Scaling by -1 throws the outline to the other side of zero and the translation brings it
    // back: at width 100, x 10 becomes 90.
    const mirror =
      flipH || flipV ? `translate(${flipH ? size.width : 0} ${flipV ? size.height : 0}) scale(${flipH ? -1 : 1} ${flipV ? -1 : 1})` : '';
    // Set even when empty, to clear the mirroring of an earlier drawing.
    this.part('scalable').setAttribute('transform', mirror);
    return lines;
  }

  private drawLine({ kind, d }: Outline) {
    const { fillStyle, strokeStyle, strokeWidth = 1 } = this.model.drawn;
    // These shapes are mere carriers of text: never a stroke, and no filling unless a fill style
    // is set.
    const isText = ['textboxLabel', 'numberElement', 'figureLabel'].includes(this.model.drawn.shape!);
    const stroke = strokeStyle === 'none' || isText ? 'none' : INK;
    return node('path', {
      d,
      fill: kind === 'solid' ? INK : kind === 'line' ? 'none' : this.fill(fillStyle ?? (isText ? 'transparent' : 'white')),
      stroke,
      'stroke-width': strokeWidth,
      'stroke-linejoin': 'round',
      ...dashes(strokeStyle, strokeWidth),
    });
  }

  private fill(style = 'white'): string {
    // Patterns come first, then the plain colours; a style that is neither is drawn white.
    const pattern = fillPatterns[style];
    if (pattern) return `url(#${this.paper!.definePattern(pattern as any)})`;
    return { black: INK, transparent: 'transparent' }[style] ?? '#fff';
  }

  private label(shape: string): SVGElement[] {
    const {
      partNumber = '',
      outsideNumbers,
      underlineNumber = true,
      labelBackground,
      labelHAlign,
      labelVAlign,
      ...more
    } = this.model.drawn;
    if (isLooseNumber(shape)) return [];
    const size = this.model.size();
    // The cell's own choice goes before that of its shape.
    const place = more.labelPosition ?? stencilRecords[shape]?.labelPosition ?? 'internal';
    const area = place === 'internal' ? labelArea(shape, size) : outsideArea(place, size);
    const { font, fontSize, attributes } = textStyle(this.model.drawn);
    const isNumberOnly = shape === 'numberElement' || stencilRecords[shape]?.isNumberOnly;
    const text = isNumberOnly ? '' : labelText(this.model.drawn);
    const number = outsideNumbers ? '' : partNumber;
    if (!text && !number) return [];
    // The number is joined on as the last word, so it wraps along with the text and ends the last
    // line.
    const { lines, width } = breakLines(text && number ? `${text} ${number}` : text || number, area.width, (line) => textWidth(font, line));
    const lineHeight = fontSize * lineHeightFactor;
    // From the top of the capitals in the first line to the baseline of the last; descenders
    // aren't counted.
    const height = (lines.length - 1) * lineHeight + fontSize * CAPITALS;
    const spare = area.height - height;
    // Share of the spare height that goes above the text. An area above or below the element has
    // height 0, so spare is negative: at y -10 with text 15 high, share 1 gives top -25 and the
    // last baseline at -10.
    const share =
      place === 'internal' ? ({ top: 0, bottom: 1 }[labelVAlign as string] ?? 0.5) : ({ top: 1, bottom: 0 }[place as string] ?? 0.5);
    const top = area.y + spare * share;
    // 0, 0.5 or 1, used both as the place across the area and, doubled, as the index of the text
    // anchor. A label on the left ends at the element, one on the right starts there.
    const side = place === 'left' ? 1 : place === 'right' ? 0 : ({ left: 0, right: 1 }[labelHAlign as string] ?? 0.5);
    const x = area.x + area.width * side;
    const spans = lines.map((line, index) => {
      const isLast = index === lines.length - 1 && number !== '';
      // Cuts the number off the last line so that it gets its own span and can be underlined
      // alone. The space before it stays in `words`, which is why the text is set to keep white
      // space.
      const words = isLast ? line.slice(0, line.length - number.length) : line;
      // The y of a text is its baseline, hence the height of the capitals added to the top.
      const span = node('tspan', { x, y: top + fontSize * CAPITALS + index * lineHeight });
      span.append(words);
      if (isLast) span.append(node('tspan', underlineNumber ? { 'text-decoration': 'underline' } : {}, number));
      return span;
    });
    const label = node('text', { ...attributes, 'text-anchor': ['start', 'middle', 'end'][side * 2]!, style: 'white-space: pre' });
    label.append(...spans);
    // Subtracting `width * side` gives the left edge of the text under any of the three anchors.
    const box = { x: x - width * side - 4, y: top - 4, width: width + 8, height: height + 8, fill: '#fff' };
    const { angle = 0, rotateLabel } = this.model.drawn;
    const turned = rotateLabel && angle ? `rotate(${angle} ${size.width / 2} ${size.height / 2})` : '';
    if (turned) label.setAttribute('transform', turned);
    return labelBackground ? [node('rect', box), label] : [label];
  }

  private outsideNumber(shape: string): SVGElement[] {
    const { partNumber, outsideNumbers, underlineNumber, numberPosition = {}, leadLineArrow, leadLineCurve, ...lead } = this.model.drawn;
    // Cleared before the early return, so that an element that loses its number doesn't keep an
    // old box.
    this.numberBox = undefined;
    if (!partNumber || !(outsideNumbers || isLooseNumber(shape))) return [];
    const { connectionAngle = 0, leadLineAngle = 0, leadLineLength = defaultLeadLineLength } = numberPosition;
    // Outside numbers are never bold; overriding it here keeps the measured and the drawn text
    // alike.
    const { font, fontSize, attributes } = textStyle({ ...this.model.drawn, textBold: false });
    // A loose number has no outline to start from, so its line begins at the middle of its box.
    // Both starts are relative to the element's top left corner.
    const start = isLooseNumber(shape) ? centreOf(this.model.size()) : this.leadLineStart(connectionAngle);
    const end = leadLineEnd(start, leadLineAngle, leadLineLength);
    const box = { width: textWidth(font, partNumber) + 2 * NUMBER_PADDING, height: fontSize * CAPITALS + 2 * NUMBER_PADDING };
    const centre = numberCentre(start, end, box);
    this.numberBox = { x: centre.x - box.width / 2, y: centre.y - box.height / 2, ...box };
    const width = lead.leadLineWidth ?? 1;
    // A "numberLabel" has an arrow whatever its attributes say.
    const hasArrow = leadLineArrow === 'arrow' || shape === 'numberLabel';
    const path = leadLinePath(start, end, leadLineCurve === 'z' ? -19 : 19);
    const line = { d: path, fill: 'none', stroke: INK, 'stroke-width': width, ...dashes(lead.leadLineStrokeStyle, width) };
    // Half the height of the capitals below the centre puts the baseline where the digits look
    // centred.
    const text = { ...attributes, x: centre.x, y: centre.y + (fontSize * CAPITALS) / 2, 'text-anchor': 'middle' };
    return [
      node('rect', { ...this.numberBox, fill: 'transparent' }),
      node('path', line),
      ...(hasArrow ? [node('path', { d: arrowAlong(path), fill: INK })] : []),
      node('text', underlineNumber && !isLooseNumber(shape) ? { ...text, 'text-decoration': 'underline' } : text, partNumber),
    ];
  }

  /** On the visible outline, seen from the middle; a long element has its starts at the ends of its long axis. */
  leadLineStart(angle: number): Point {
    const { x, y } = this.model.position();
    const { width, height } = this.model.size();
    const radians = (angle * Math.PI) / 180;
    // Angles run counter-clockwise from the right here, unlike the element's own angle; `up` is
    // subtracted because y grows downwards.
    const [across, up] = [Math.cos(radians), Math.sin(radians)];
    // Moves the origin along the long axis only. For a box 300 by 100 at angle 0 it lies 250 from
    // the left, at angle 90 in the middle at 150; a square always uses its centre.
    const from = new g.Point(
      x + width / 2 + (across * Math.max(width - height, 0)) / 2,
      y + height / 2 - (up * Math.max(height - width, 0)) / 2,
    );
    // The line runs from far outside back towards the origin, so it meets the outer side of the
    // outline first.
    const far = new g.Point(from.x + across * 9999, from.y - up * 9999);
    const hit = outlinePoint(new g.Line(far, from), this, this.part('scalable'), { isLeadline: true });
    return { x: hit.x - x, y: hit.y - y };
  }
}

const centreOf = ({ width, height }: Size): Point => ({ x: width / 2, y: height / 2 });

/** Three times as wide as the element, beside it. */
function outsideArea(place: string, { width, height }: Size) {
  // Starting one width to the left keeps the tripled area centred on the element.
  const wide = { x: -width, width: width * 3, height: 0 };
  if (place === 'top') return { ...wide, y: -LABEL_GAP };
  if (place === 'bottom') return { ...wide, y: height + LABEL_GAP };
  // For a width of 100 the left area runs from -310 to -10.
  const x = place === 'left' ? -LABEL_GAP - width * 3 : width + LABEL_GAP;
  return { x, y: 0, width: width * 3, height };
}

/**
 * Boxes by path text, shared by all elements, so that redrawing or resizing doesn't parse the same
 * path again.
 */
const boxes = new Map<string, g.Rect>();

/** An outline that the user drew, at the element's size. */
function fitPath(d: string, { width, height }: Size): string {
  let box = boxes.get(d);
  if (!box) boxes.set(d, (box = new g.Path(V.normalizePathData(d)).bbox() ?? new g.Rect(0, 0, width, height)));
  // A straight horizontal or vertical path has a box with one side 0; dividing by 1 instead keeps
  // the factor finite. A path 50 by 20 on an element of 100 by 40 is scaled by 2 both ways.
  return scalePath(d, width / (box.width || 1), height / (box.height || 1));
}

export function labelText({ label, partName = '', displayCase = 'uppercase' }: DrawnAttributes): string {
  // Only an absent label falls back to the part's name; the empty text stays empty.
  const text = label ?? partName;
  if (displayCase === 'astyped') return text;
  return displayCase === 'uppercase' ? text.toUpperCase() : text.replace(/\b\p{L}/gu, (letter) => letter.toUpperCase());
}

/**
 * The canvas font and the SVG attributes come from the same values. They have to agree, or lines
 * would be broken and boxes sized for another text than the one drawn.
 */
export function textStyle(cell: DrawnAttributes) {
  const { textStylePrefs = drawingTextStyles.cell, textBold, textItalic, textUnderline, textStrikethrough } = cell;
  const fontFamily = cell.textFontFamily ?? textStylePrefs.fontFamily;
  const fontSize = cell.textFontSize ?? textStylePrefs.fontSize;
  const weight = textBold ? 'bold' : 'normal';
  const slant = textItalic ? 'italic' : 'normal';
  // Both decorations share one attribute, so they are joined rather than set one after the other.
  const decoration = [textUnderline && 'underline', textStrikethrough && 'line-through'].filter(Boolean).join(' ');
  return {
    fontSize,
    font: `${slant} ${weight} ${fontSize}px "${fontFamily}"`,
    attributes: {
      fill: INK,
      'font-family': fontFamily,
      'font-size': fontSize,
      ...(textBold && { 'font-weight': weight }),
      ...(textItalic && { 'font-style': slant }),
      ...(decoration && { 'text-decoration': decoration }),
    },
  };
}

const SVG = 'http://www.w3.org/2000/svg';

function node(name: string, attributes: Readonly<Record<string, string | number>>, text = ''): SVGElement {
  // Needs the SVG namespace: elements from plain `createElement` would be HTML and not be painted
  // inside a drawing.
  const made = document.createElementNS(SVG, name);
  for (const [key, value] of Object.entries(attributes)) made.setAttribute(key, String(value));
  // Set as text content, so markup characters in it are shown and not parsed.
  if (text) made.textContent = text;
  return made;
}
