/**
 * Draws an element of a sheet from its attributes. Every text is measured on a canvas and every outline computed, so that a redraw
 * never makes the browser lay out the sheet.
 */
import { dia } from '@joint/core';
import { boundsOf, unite, type Box } from '../cells/box-geometry.ts';
import type { ElementAttributes, RuntimeAttributes, Size } from '../cells/cell-attributes.ts';
import { labelBoxPadding } from '../cells/cell-styles.ts';
import type { BaseElementModel, DrawnAttributes } from '../cells/graph-models.ts';
import { interiorAreaOf, measureLabel, placeLabel, textStyleOf } from '../cells/label-layout.ts';
import { INK } from '../cells/line-styles.ts';
import { ElementShape } from './element-shape.ts';
import { OnePassView } from './one-pass-view.ts';
import { OutsideNumber } from './outside-number.ts';
import { setAttributes, svgNode, type SvgAttributes } from './svg-nodes.ts';

/**
 * `selector` is the name by which `findNode` finds the node later, so a name changed in the markup
 * must change wherever it is looked up.
 */
const group = (selector: string, children: dia.MarkupJSON = []) => ({ tagName: 'g', selector, children });
const leaf = (tagName: string, selector: string, attributes = {}) => ({ tagName, selector, attributes });

/** Exports, searches and styles find the pieces by these names. */
const MARKUP: dia.MarkupJSON = [
  group('rotatable', [leaf('path', 'reach', { fill: 'none', stroke: 'transparent', 'stroke-width': 10 }), group('scalable')]),
  group('outsideNumber', [
    leaf('rect', 'numberBox', { fill: '#FFFFFF', magnet: 'passive' }),
    leaf('path', 'numberLeadLine', { fill: 'none', stroke: INK }),
    leaf('path', 'leadLineArrow', { fill: INK }),
    leaf('text', 'numberText', { fill: INK, 'text-anchor': 'middle', magnet: 'passive' }),
  ]),
  group('label', [
    leaf('rect', 'svgVisioLabelBox', { display: 'none' }),
    leaf('rect', 'labelBox'),
    leaf('text', 'labelText', { 'xml:space': 'preserve' }),
  ]),
];

/** What an element is drawn anew for. Of its place, size and angle the library tells itself. */
const drawnFrom: readonly (keyof ElementAttributes | keyof RuntimeAttributes)[] = [
  ...(['shape', 'svg', 'pathData', 'imageData', 'flipH', 'flipV', 'fillStyle', 'strokeStyle', 'strokeWidth', 'figureId'] as const),
  ...(['label', 'partId', 'partName', 'partNumber', 'displayCase', 'underlineNumber', 'textStylePrefs', 'textFontFamily'] as const),
  ...(['textFontSize', 'textBold', 'textItalic', 'textUnderline', 'textStrikethrough', 'labelBackground', 'rotateLabel'] as const),
  ...(['labelPosition', 'labelVAlign', 'labelHAlign', 'outsideNumbers', 'numberPosition', 'leadLineArrow', 'leadLineCurve'] as const),
  ...(['leadLineWidth', 'leadLineStrokeStyle', 'ocrConfidence'] as const),
];

/**
 * Draws by way of two helpers that hold on to this view and fetch their nodes from it. A subclass
 * changes what is drawn through the getters `figureId`, `labelled` and `labelRoom`, not by drawing
 * itself.
 */
export class ElementView extends OnePassView<BaseElementModel> {
  /**
   * Field initialisers run after the base constructor has returned, so nothing called from that
   * constructor may use `shape` or `number`.
   */
  readonly shape = new ElementShape(this);
  readonly number = new OutsideNumber(this);
  /**
   * Where the label was last drawn, relative to the element's position; undefined without a label.
   * `drawLabel` sets it and `covers` reads it.
   */
  private labelBox: Box | undefined;

  /**
   * Gives each name in `drawnFrom` the update flag, on top of those that the library has for
   * position, size and angle. An attribute that is used in drawing but isn't listed would leave
   * the old look standing until something else causes a redraw.
   */
  override presentationAttributes(): any {
    return dia.ElementView.addPresentationAttributes(Object.fromEntries(drawnFrom.map((name) => [name, [dia.ElementView.Flags.UPDATE]])));
  }

  protected override renderMarkup(): void {
    this.renderJSONMarkup(MARKUP);
  }

  /**
   * Goes through shape, number and label in full, whichever attribute has changed, so no step may
   * rely on what an earlier draw left in its nodes.
   */
  protected layOut(): void {
    const { drawn } = this.model;
    setAttributes(this.el, { 'figure-id': this.figureId, 'data-shape-name': drawn.shape });
    this.showConfidence(drawn.ocrConfidence);
    this.shape.draw();
    this.number.draw();
    this.drawLabel();
  }

  /**
   * Ends up in the attribute `figure-id`, which the rule of `fadeOthers` goes by: an element with
   * another id turns grey, one without the attribute keeps its colours.
   */
  protected get figureId(): string | undefined {
    return this.model.drawn.figureId;
  }

  /** What the label is made from. */
  protected get labelled(): DrawnAttributes {
    return this.model.drawn;
  }

  /** Instead of that of the shape. */
  protected get labelRoom(): Box | undefined {
    return this.shape.pictureArea;
  }

  textAttributes(): SvgAttributes {
    const { textBold, textItalic } = this.model.drawn;
    const { fontFamily, fontSize } = textStyleOf(this.model.drawn);
    const style = { 'font-weight': textBold ? 'bold' : undefined, 'font-style': textItalic ? 'italic' : undefined };
    return { 'font-family': fontFamily, 'font-size': fontSize, ...style };
  }

  /** The size at which the label fits; undefined without a label inside. */
  fitToLabel(direction: 'horizontal' | 'vertical'): Size | undefined {
    let size = this.fitFrom(this.model.size(), direction);
    // the tips of a small step grow with it, and take some of the room away again
    const rounds = this.model.getShape().labelScale === 'fixed-padding' ? 9 : 0;
    // Each round starts from the size that the last one found, so the result settles step by step:
    // ten passes at most, fewer if the label no longer lies inside.
    for (let round = 0; size && round < rounds; round++) size = this.fitFrom(size, direction);
    return size;
  }

  /**
   * Compares the room that the label has at this size with the room it needs, and passes the
   * difference on to the element.
   */
  private fitFrom(size: Size, direction: 'horizontal' | 'vertical'): Size | undefined {
    const { drawn } = this.model;
    if (placeLabel(drawn, size)?.placement !== 'interior') return undefined;
    const area = interiorAreaOf(drawn, size, this.shape.pictureArea);
    const fit = fitArea(area, direction, drawn.lockAspectRatio === true, (width) => measureLabel(drawn, width));
    const isProportional = this.model.getShape().labelScale === 'proportional';
    const grow = (side: 'width' | 'height') => {
      // A side that needs no change is returned as it is; rounding up would make an element of
      // broken size grow at each fit.
      if (fit[side] === area[side]) return size[side];
      // With a width of 200, a label area of 100 and words that need 150, a proportional shape
      // becomes 200 * 150 / 100 = 300 wide. Any other keeps its margin of 100 and becomes 250.
      return Math.ceil(isProportional ? (size[side] * fit[side]) / area[side] : fit[side] + size[side] - area[side]);
    };
    return { width: grow('width'), height: grow('height') };
  }

  /** All that is drawn of it, on the sheet. */
  get covers(): Box {
    const { x, y } = this.model.position();
    const own = { x: 0, y: 0, ...this.model.size(), angle: this.model.angle() };
    // Such a number counts by its number box alone, without its own frame. Should there be no
    // number box, the frame counts after all, so that there is something to unite.
    const isLooseNumber = this.model.drawn.shape === 'numberElementLeadLine' && this.number.box;
    const boxes = [...(isLooseNumber ? [] : [boundsOf(own)]), this.number.box, this.labelBox].filter((box) => box !== undefined);
    const all = unite(boxes);
    // The boxes are relative to the element's position, which is added only here, once for all of
    // them.
    return { ...all, x: all.x + x, y: all.y + y };
  }

  private showConfidence(confidence: number | undefined) {
    const { classList } = this.el;
    // Tested by type, because a confidence of 0 is still a recognised text. 33 gets no further
    // class, 34 to 66 medium, 67 and above high.
    const isRead = typeof confidence === 'number';
    classList.toggle('ocr-confidence', isRead);
    classList.toggle('high-confidence', isRead && confidence > 66);
    classList.toggle('medium-confidence', isRead && confidence > 33 && confidence <= 66);
  }

  private drawLabel() {
    const { labelBackground, rotateLabel } = this.model.drawn;
    const label = placeLabel(this.labelled, this.model.size(), this.labelRoom);
    // The names must stand in the same order as the variables on the left.
    const [group, room, box, text] = ['label', 'svgVisioLabelBox', 'labelBox', 'labelText'].map((name) => this.findNode(name)!);
    setAttributes(group!, { transform: rotateLabel ? this.getRotateString() : undefined });
    for (const node of [box!, text!]) setAttributes(node, { display: label ? undefined : 'none' });
    // The old words go and `labelBox` is set before the early return, so that a label that has
    // disappeared leaves nothing to be found in the sheet or counted in `covers`.
    text!.replaceChildren();
    this.labelBox = label?.box;
    if (!label) return;
    const { x, y, width, height } = label.box;
    const pad = labelBoxPadding;
    const fill = labelBackground ? '#FFFFFF' : 'transparent';
    // links may end on an element, not on the words beside it
    const magnet = label.placement === 'interior' ? undefined : 'passive';
    // This rectangle is hidden by the markup and never shown here; it only carries the place and
    // size of the label without padding.
    setAttributes(room!, { x, y, width, height });
    setAttributes(box!, { x: x - pad, y: y - pad, width: width + 2 * pad, height: height + 2 * pad, fill, magnet });
    const anchors = { 'text-anchor': label.anchor, 'text-vertical-anchor': label.verticalAnchor };
    const isOnBlack = label.placement === 'interior' && this.model.drawn.fillStyle === 'black' && !labelBackground;
    setAttributes(text!, { ...this.textAttributes(), ...anchors, magnet, fill: isOnBlack ? '#FFFFFF' : INK });
    // Each line stands at its own x and y, which here hide those of the box. Pieces without
    // attributes go in as plain text, without a tspan around them.
    for (const { x, y, pieces } of label.lines) {
      const words = pieces.map(({ text, attrs }) => (Object.keys(attrs).length ? svgNode('tspan', attrs, text) : text));
      text!.append(svgNode('tspan', { x, y }, ...words));
    }
  }
}

/** The label of a figure, such as "FIG. 2A". */
export class FigureLabelView extends ElementView {
  /**
   * The label belongs to the figure that its own id names, so it keeps its colours when the others
   * of the sheet are faded.
   */
  protected override get figureId(): string {
    return String(this.model.id);
  }

  /**
   * Only the layout of the words sees the other shape. The outline and its fill still go by the
   * real one in `model.drawn`.
   */
  protected override get labelled(): DrawnAttributes {
    return { ...this.model.drawn, shape: 'textboxLabel' };
  }

  /** One line, also for "FIG. 12B". */
  protected override get labelRoom(): Box {
    // The room is nine widths wider on either side and so keeps the element's centre. At a width
    // of 50 it runs from -450 to 500, with its middle at 25.
    const { width, height } = this.model.size();
    return { x: -9 * width, y: 0, width: 19 * width, height };
  }
}

/** The label area, as large as the words need it. */
function fitArea(area: Size, direction: 'horizontal' | 'vertical', keepRatio: boolean, measure: (width: number) => Size): Size {
  // Without a limit on the width, lines end only where the label itself breaks them. With the
  // ratio kept, an area of 40 by 10 whose words need 120 becomes 120 by 30.
  if (direction === 'horizontal') {
    const width = Math.ceil(measure(Infinity).width);
    return { width, height: keepRatio ? (width / area.width) * area.height : area.height };
  }
  if (!keepRatio) return { width: area.width, height: measure(area.width).height };
  // Whether the words fit when both sides of the area are multiplied by `factor`.
  const fits = (factor: number) => {
    const { width, height } = measure(area.width * factor);
    return width <= area.width * factor && height <= area.height * factor;
  };
  let [low, high] = [0, 1];
  // Doubles until the words fit, giving up at 1024. From then on `low` is too small, or 0, and
  // `high` is the factor to return. If 1 fits at once, the search goes on below it and the area
  // may shrink.
  while (!fits(high) && high < 1000) [low, high] = [high, high * 2];
  // Halves the range until it is at most one unit wide. For an area 40 wide whose words fit from
  // 2.6 on, the range starts as 2 to 4 and ends with `high` at about 2.609, a width of 104.4.
  for (let step = 0; step < 20 && (high - low) * area.width > 1; step++) {
    const middle = (low + high) / 2;
    if (fits(middle)) high = middle;
    else low = middle;
  }
  return { width: area.width * high, height: area.height * high };
}
