/**
 * Finds out what a text of a drawn Visio page is: the label of its shape, with or without an underlined reference sign, or a sign that
 * stands alone, to which a lead line may belong. The page must be laid out.
 */
import { applyStatusCase } from '../../../claim-language/claims/status-case.ts';
import type { DisplayCase, LabelHAlign, LabelVAlign, LeadLineArrow, LeadLineCurve } from '../../cells/cell-styles.ts';
import { findReferenceSign, placeLabelInBox, type Box } from './drawing-texts.ts';
import type { Point, Size } from '../../cells/cell-attributes.ts';

export interface VisioText {
  readonly el: SVGTextElement;
  /** Empty when the text names no part. */
  readonly refSign: string;
  readonly isNumbered: boolean;
  /** Where a label inside its shape is laid out, as the shape's node counts, turned back by `labelRotation`. */
  readonly labelRect: Box | undefined;
  /** Degrees, clockwise; 0 for what is about level. */
  readonly labelRotation: number;
  /** The size of the text as it is read. */
  readonly ownSize: Size;
  readonly attributes: {
    readonly displayCase: DisplayCase;
    readonly outsideNumbers: boolean;
    readonly underlineNumber: boolean;
    readonly label: string;
    readonly labelPosition: 'internal' | 'top' | 'bottom';
    readonly labelVAlign?: LabelVAlign;
    readonly labelHAlign?: LabelHAlign;
    readonly position: Point;
    readonly size: Size;
  };
}

/** `closedPaths` are those of the shape that may hold a label. */
export function analyseVisioText(closedPaths: readonly SVGPathElement[], shape: SVGGElement, text: SVGTextElement): VisioText {
  const lines = Array.from(text.querySelectorAll('.v-line'), (line) => line.textContent.trim()).join(' ');
  const words = lines.replaceAll('\u200b', '').replace(/\s/g, ' ');
  const found = findReferenceSign(words);
  const rest = words.slice(0, found?.at).trim();

  const { a, b } = text.getScreenCTM()!;
  const rotation = ((Math.atan2(b, a) * 180) / Math.PI + 360) % 360;
  const isHorizontal = rotation < 1 || rotation > 359;
  const labelRotation = isHorizontal ? 0 : rotation;

  const textBox = text.getBoundingClientRect();
  const toShape = new DOMMatrix().rotate(-labelRotation).multiply(DOMMatrix.fromMatrix(shape.getScreenCTM()!).inverse());
  const boxInShape = (node: SVGGraphicsElement) => mapBox(node.getBBox(), toShape.multiply(node.getScreenCTM()!));
  const place = placeLabelInBox(textBox, boxWithoutTexts(shape));
  let inside = place.labelPosition === 'internal' ? place : undefined;
  let labelRect: Box | undefined;
  if (place.labelPosition === 'other') {
    inside = { labelPosition: 'internal', labelVAlign: 'center', labelHAlign: 'center' };
    labelRect = boxInShape(text);
  }
  const frame = inside && closedPaths.find((path) => holds(path.getBoundingClientRect(), textBox));
  if (frame && words) {
    labelRect = boxInShape(frame);
    const again = placeLabelInBox(boxInShape(text), labelRect);
    if (again.labelPosition === 'internal') inside = again;
  }

  const underlineNumber = !!found && underlinedTail(text).endsWith(found.sign);
  const outsideNumbers = !!found && !rest && !frame && !underlineNumber && isHorizontal;
  const isNumbered = outsideNumbers || (underlineNumber && isHorizontal);
  const label = isNumbered ? rest : words.trim();
  const displayCase = caseOf(label);
  const page = text.ownerSVGElement!.getBoundingClientRect();
  return {
    el: text,
    refSign: isNumbered ? found!.sign : '',
    isNumbered,
    labelRect,
    labelRotation,
    ownSize: text.getBBox(),
    attributes: {
      displayCase,
      outsideNumbers,
      underlineNumber,
      label: displayCase === 'astyped' ? label : label.toLowerCase(),
      ...(inside ?? { labelPosition: place.labelPosition as 'top' | 'bottom' }),
      position: { x: textBox.x - page.x, y: textBox.y - page.y },
      size: { width: textBox.width, height: textBox.height },
    },
  };
}

/** The whole shape when it has no outline. */
function boxWithoutTexts(shape: SVGGElement): Box {
  const texts = shape.querySelector('path') ? [...shape.querySelectorAll('text')] : [];
  for (const text of texts) text.style.display = 'none';
  const box = shape.getBoundingClientRect();
  for (const text of texts) text.style.display = '';
  return box;
}

/** The text fits between its sides, and stands at its height. */
function holds(frame: Box, text: Box): boolean {
  const y = text.y + text.height / 2;
  return frame.x <= text.x && frame.x + frame.width >= text.x + text.width && frame.y <= y && frame.y + frame.height >= y;
}

function mapBox({ x, y, width, height }: Box, matrix: DOMMatrix): Box {
  const corners = [new DOMPoint(x, y), new DOMPoint(x + width, y), new DOMPoint(x, y + height), new DOMPoint(x + width, y + height)];
  const [xs, ys] = [corners.map((corner) => corner.matrixTransform(matrix).x), corners.map((corner) => corner.matrixTransform(matrix).y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return { x: left, y: top, width: Math.max(...xs) - left, height: Math.max(...ys) - top };
}

/** What is underlined at the end of a text, without the blanks between its spans. */
function underlinedTail(text: SVGTextElement): string {
  const spans = [...text.querySelectorAll('tspan')].filter((span) => !span.querySelector('tspan') && span.textContent.trim());
  let tail = '';
  for (const span of spans.reverse()) {
    if (!span.closest('[text-decoration*="underline"]')) break;
    tail = span.textContent.trimEnd() + tail;
  }
  return tail;
}

function caseOf(label: string): DisplayCase {
  const small = label.toLowerCase();
  if (small.toUpperCase() === label) return 'uppercase';
  const withoutShortWords = (text: string) => text.replace(/\b\w{1,2}\b/g, '');
  return withoutShortWords(applyStatusCase(small, 'title')) === withoutShortWords(label) ? 'titlecase' : 'astyped';
}

/** Starts and ends at the same place. For outlines as `visio-geometry` writes them. */
export function isClosed(path: SVGPathElement): boolean {
  const data = path.getAttribute('d') ?? ''; // a hundred times as fast as asking the path for its length
  const numbers = (data.match(/-?[\d.]+/g) ?? []).map(Number);
  const [x = 0, y = 0] = numbers;
  return data.endsWith('Z') || Math.hypot(numbers.at(-2)! - x, numbers.at(-1)! - y) < 2;
}

const SAMPLES = 12;
const DEEPEST = 5;

/** On the screen. Samples ever shorter parts of the path around the best point so far. */
export function closestPointOnPath(
  path: SVGPathElement,
  to: Point,
): { readonly length: number; readonly point: Point; readonly distance: number } {
  const total = path.getTotalLength();
  const matrix = path.getScreenCTM()!;
  const sample = (at: number) => {
    const length = at < 0 ? at + total : at > total ? at % total : at;
    const point = path.getPointAtLength(length).matrixTransform(matrix);
    return { length, point, distance: Math.hypot(point.x - to.x, point.y - to.y) };
  };
  let [from, until] = [0, total];
  for (let depth = 0; ; depth++) {
    const step = (until - from) / SAMPLES;
    const samples = Array.from({ length: SAMPLES + 1 }, (_, index) => sample(from + index * step));
    const best = samples.reduce((nearest, each) => (each.distance < nearest.distance ? each : nearest));
    if (best.distance < 1 || depth === DEEPEST || step < 2) return best;
    [from, until] = [best.length - step, best.length + step];
  }
}

export function leadLineStyleOfPath(path: SVGPathElement): {
  readonly leadLineArrow?: LeadLineArrow;
  readonly leadLineCurve?: LeadLineCurve;
} {
  const data = path.getAttribute('d') ?? '';
  const numbers = /c/i.test(data) ? (data.match(/-?[\d.]+(?:e-?\d+)?/g) ?? []).map(Number) : [];
  const [x = 0, y = 0, controlX = 0, controlY = 0, , , endX = 0, endY = 0] = numbers;
  const turn = numbers.length < 8 ? 0 : (endX - x) * (controlY - y) - (endY - y) * (controlX - x);
  return {
    ...(getComputedStyle(path).markerStart !== 'none' && { leadLineArrow: 'arrow' }),
    ...(Math.abs(turn) >= 0.0001 && { leadLineCurve: turn > 0 ? 's' : 'z' }),
  };
}
