/** What a page of a Visio file will become: elements and links, with the attributes of their cells. */
import { turn } from '../../cells/box-geometry.ts';
import type { ElementAttributes, LinkAttributes, Point, Size } from '../../cells/cell-attributes.ts';
import type { VisioText } from './analyse-visio-text.ts';
import type { Box } from './drawing-texts.ts';
import { svgNode, turnChildren } from './visio-svg.ts';

export class VisioItem<Attributes extends { label: string }> {
  /** Names the shape in the file. */
  readonly key: string;
  /** In pixels of the page. */
  readonly box: Box;
  readonly modelAttrs: Partial<Attributes> & { readonly id: string };
  /** Place of its figure's caption in `figNums`. */
  figIdx = -1;
  /** A reference sign will join it to a part. */
  isNumbered = false;
  /** Empty when it has none. */
  refSign = '';

  constructor(key: string, box: Box, modelAttrs: Partial<Attributes> & { readonly id: string }) {
    this.key = key;
    this.box = box;
    this.modelAttrs = modelAttrs;
  }

  /** A paragraph for each line. */
  labelHtml(): string {
    const lines = this.modelAttrs.label ? this.modelAttrs.label.split('\n') : [];
    return lines.map((line) => Object.assign(document.createElement('p'), { textContent: line }).outerHTML).join('');
  }
}

export class VisioShapeItem extends VisioItem<ElementAttributes> {
  /** Names the stencil. */
  readonly shape: 'dynamicSvg' | 'textboxLabel';

  constructor(
    shape: 'dynamicSvg' | 'textboxLabel',
    key: string,
    box: Box,
    modelAttrs: Partial<ElementAttributes> & { readonly id: string },
  ) {
    super(key, box, modelAttrs);
    this.shape = shape;
  }
}

export class VisioLinkItem extends VisioItem<LinkAttributes> {}

export const boxOnPage = (node: Element, page: SVGSVGElement): Box => {
  const [{ x, y, width, height }, origin] = [node.getBoundingClientRect(), page.getBoundingClientRect()];
  return { x: x - origin.x, y: y - origin.y, width, height };
};

/** A turned cell shows its words turned with it. */
const turnedBy = (angle: number) => (angle ? { angle, rotateLabel: true } : {});

/** Top left corner of a box of that size around the centre of another. */
const centred = ({ width, height }: Size, { x, y, ...outer }: Box): Point => ({
  x: x + (outer.width - width) / 2,
  y: y + (outer.height - height) / 2,
});

export function textItem(key: string, { attributes, labelRotation, ownSize, refSign, isNumbered }: VisioText): VisioShapeItem {
  const box = { ...attributes.position, ...attributes.size };
  const { width, height } = ownSize;
  const item = new VisioShapeItem('textboxLabel', key, box, {
    id: crypto.randomUUID(),
    ...attributes,
    ...turnedBy(labelRotation),
    ...(labelRotation && { size: { width, height }, position: centred(ownSize, box) }),
  });
  item.refSign = refSign;
  item.isNumbered = isNumbered;
  return item;
}

const FRAME = 5;

/** A shape as a picture of its own, with the place where its label is laid out. With a turned label it stands as the label is read. */
export function svgItem(key: string, node: SVGGElement, text: VisioText | undefined, page: SVGSVGElement): VisioShapeItem {
  const angle = text?.labelRotation ?? 0;
  const copy = node.cloneNode(true) as SVGGElement;
  let box: Box = node.getBBox();
  if (angle) {
    turnChildren(copy, new DOMMatrix().rotate(-angle));
    node.after(copy); // each time the browser lays out the page anew
    box = copy.getBBox();
    copy.remove();
  }
  const picture = svgNode('svg', { 'data-visio-id': key });
  picture.append(...copy.childNodes);
  if (text?.labelRect && (text.attributes.label || text.attributes.outsideNumbers)) {
    const { x, y, width, height } = text.labelRect;
    picture.prepend(svgNode('rect', { x, y, width, height, fill: 'none', stroke: 'none', 'data-visio-interior-label': '' }));
    box = unionOf([box, text.labelRect]);
  }
  const frame = { x: box.x - FRAME, y: box.y - FRAME, width: box.width + 2 * FRAME, height: box.height + 2 * FRAME };
  picture.prepend(definitionsFor(picture, page), svgNode('rect', { ...frame, fill: 'none' }));
  picture.setAttribute('viewBox', `${frame.x} ${frame.y} ${frame.width} ${frame.height}`);
  picture.setAttribute('width', String(frame.width));
  picture.setAttribute('height', String(frame.height));

  const { e, f } = node.transform.baseVal.consolidate()?.matrix ?? { e: 0, f: 0 };
  const center = turn({ x: frame.x + frame.width / 2, y: frame.y + frame.height / 2 }, angle);
  const { displayCase = 'uppercase', label, labelPosition, labelVAlign, labelHAlign } = text?.attributes ?? {};
  const item = new VisioShapeItem('dynamicSvg', key, boxOnPage(node, page), {
    id: crypto.randomUUID(),
    displayCase,
    ...(text && { label: label!, labelPosition: labelPosition!, ...(labelVAlign && { labelVAlign }), ...(labelHAlign && { labelHAlign }) }),
    ...turnedBy(angle),
    svg: new XMLSerializer().serializeToString(picture),
    position: { x: center.x + e - frame.width / 2, y: center.y + f - frame.height / 2 },
    size: { width: frame.width, height: frame.height },
  });
  item.refSign = text?.refSign ?? '';
  item.isNumbered = !!text?.isNumbered;
  return item;
}

/** Copies of the markers and hatchings that a picture uses, under ids of their own: many pictures stand on one sheet. */
function definitionsFor(picture: SVGElement, page: SVGSVGElement): SVGElement {
  const definitions = svgNode('defs');
  const names = new Map<string, string>();
  for (const node of picture.querySelectorAll('*'))
    for (const attribute of ['marker-start', 'marker-end', 'fill']) {
      const [, name] = /^url\(#(.+)\)$/.exec(node.getAttribute(attribute) ?? '') ?? [];
      const definition = name && page.querySelector(`defs > #${CSS.escape(name)}`);
      if (!definition) continue;
      if (!names.has(name)) {
        names.set(name, `${name}-${crypto.randomUUID()}`);
        definitions.append(Object.assign(definition.cloneNode(true) as Element, { id: names.get(name) }));
      }
      node.setAttribute(attribute, `url(#${names.get(name)})`);
    }
  return definitions;
}

export function unionOf(boxes: readonly Box[]): Box {
  const [x, y] = [Math.min(...boxes.map((box) => box.x)), Math.min(...boxes.map((box) => box.y))];
  const [right, bottom] = [Math.max(...boxes.map((box) => box.x + box.width)), Math.max(...boxes.map((box) => box.y + box.height))];
  return { x, y, width: right - x, height: bottom - y };
}
