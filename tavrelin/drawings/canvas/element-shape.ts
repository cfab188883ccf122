/** The shape proper of an element: its outlines, or the picture in their place. Links and lead lines end on it. */
import { g, V } from '@joint/core';
import { turn, type Box } from '../cells/box-geometry.ts';
import type { ElementAttributes, Size } from '../cells/cell-attributes.ts';
import { arrowAlong, dashes, fillPatterns, INK, stemArrow } from '../cells/line-styles.ts';
import { scalePath, stencilOutlines, type Outline } from '../cells/stencil-outlines.ts';
import type { ElementView } from './element-view.ts';
import { setAttributes, svgNode, type SvgAttributes } from './svg-nodes.ts';
import { readSvgPicture } from './svg-picture.ts';

const pictureShapes: ReadonlySet<string> = new Set(['dynamicSvg', 'dynamicSvgBackground', 'rasterImageNew', 'backgroundImage']);

export class ElementShape {
  private readonly view: ElementView;
  private readonly pictureOf = rememberLast(readSvgPicture);
  private readonly pathOf = rememberLast(readPath);

  constructor(view: ElementView) {
    this.view = view;
  }

  draw(): void {
    const { model } = this.view;
    const { flipH, flipV } = model.drawn;
    const size = model.size();
    const flip = `translate(${flipH ? size.width : 0} ${flipV ? size.height : 0}) scale(${flipH ? -1 : 1} ${flipV ? -1 : 1})`;
    const transform = flipH || flipV ? flip : undefined;
    setAttributes(this.node, { transform });
    const picture = this.drawPicture(size);
    const outlines = picture ? [] : this.outlines(size);
    const thin = outlines.filter(({ kind }) => kind === 'line').map(({ d }) => d);
    setAttributes(this.view.findNode('reach')!, { transform, d: thin.join(' ') || undefined }); // a thin line is hard to press
    if (picture) return this.node.replaceChildren(picture);
    const lines = outlines.map((line) => this.looksOf(line));
    // a node that stays is quicker than a new one, and the path editor holds on to it
    const nodes = [...this.node.children];
    const isSame = nodes.length === lines.length && nodes.every((node) => node.localName === 'path');
    if (isSame) lines.forEach((looks, index) => setAttributes(nodes[index]!, looks));
    else this.node.replaceChildren(...lines.map((looks) => svgNode('path', looks)));
  }

  /** Room for a label that the picture itself names. */
  get pictureArea(): Box | undefined {
    const picture = this.svgPicture;
    if (!picture?.labelArea) return undefined;
    const { width, height } = this.view.model.size();
    const { labelArea: area } = picture;
    const [across, down] = [width / picture.width, height / picture.height];
    return { x: area.x * across, y: area.y * down, width: area.width * across, height: area.height * down };
  }

  /** Only a shape that is nothing but one path has one. */
  get editablePath(): SVGPathElement | undefined {
    const { children } = this.node;
    const heads = this.isStem ? 1 : 0;
    return children.length === 1 + heads && children[0]!.localName === 'path' ? (children[0] as SVGPathElement) : undefined;
  }

  /** Takes over the path as the path editor drew it: the element becomes as large as the path, which stays where it is. */
  pathEditUpdate(): void {
    const { model } = this.view;
    const path = readPath(this.editablePath!.getAttribute('d')!);
    if (!path || (!path.box.width && !path.box.height)) return this.draw();
    const { box } = path;
    const [size, { x, y }, { flipH, flipV }] = [model.size(), model.position(), model.drawn];
    const [width, height] = [Math.max(box.width, 1), Math.max(box.height, 1)];
    const across = (box.x + (box.width - size.width) / 2) * (flipH ? -1 : 1);
    const down = (box.y + (box.height - size.height) / 2) * (flipV ? -1 : 1);
    const shift = turn({ x: across, y: down }, model.angle());
    const position = { x: x + (size.width - width) / 2 + shift.x, y: y + (size.height - height) / 2 + shift.y };
    const options = { ui: true };
    model.startBatch('path-edit', options);
    model.set({ pathData: scalePath(path.d, 1, 1, [-box.x, -box.y]), size: { width, height }, position } as object, options);
    model.stopBatch('path-edit', options);
  }

  private get node() {
    return this.view.findNode('scalable') as SVGElement;
  }

  /** The line of a number that stands for a whole figure; it ends in an arrowhead. */
  private get isStem() {
    return this.view.model.drawn.shape === 'numberLabel';
  }

  /** undefined when the shape is no picture, or its picture can't be shown: then it is a box. */
  private drawPicture({ width, height }: Size): SVGElement | undefined {
    const { shape, imageData } = this.view.model.drawn;
    if (shape === 'rasterImageNew' || shape === 'backgroundImage') {
      const href = this.urlOf(imageData);
      return href ? svgNode('image#image', { width, height, href, preserveAspectRatio: 'none' }) : undefined;
    }
    const svg = this.svgPicture?.svg;
    if (svg) setAttributes(svg, { width, height });
    return svg;
  }

  private urlOf(imageData: ElementAttributes['imageData'] | undefined): string | undefined {
    const { getMediaUrl } = this.view.paper!.options as { readonly getMediaUrl?: (hash: string) => string | null | undefined };
    return (imageData?.hash && getMediaUrl?.(imageData.hash)) || imageData?.href;
  }

  private get svgPicture() {
    const { shape, svg } = this.view.model.drawn;
    return (shape === 'dynamicSvg' || shape === 'dynamicSvgBackground') && svg ? this.pictureOf(svg) : undefined;
  }

  private outlines(size: Size): readonly Outline[] {
    const { pathData, shape = 'rectangle' } = this.view.model.drawn;
    const path = pathData ? this.pathOf(pathData) : undefined;
    const own = path && scalePath(path.d, size.width / (path.box.width || 1), size.height / (path.box.height || 1));
    const lines = own ? [{ kind: this.isStem ? 'line' : 'outline', d: own } as const] : stencilOutlines(shape, size);
    return this.isStem ? [...lines, { kind: 'solid', d: arrowAlong(lines[0]!.d, stemArrow) }] : lines;
  }

  private looksOf({ kind, d }: Outline): SvgAttributes {
    const { drawn } = this.view.model;
    const isLostPicture = pictureShapes.has(drawn.shape!);
    const canSetStroke = isLostPicture || this.view.model.getShape().canSetStroke;
    const width = drawn.strokeWidth || 1;
    const stroke = canSetStroke && drawn.strokeStyle !== 'none' ? INK : 'none';
    const fill = { outline: this.fill(), line: 'none', solid: stroke }[kind];
    const line = { 'stroke-dasharray': null, 'stroke-linecap': null, ...dashes(canSetStroke ? drawn.strokeStyle : undefined, width) };
    return { d, fill, stroke, 'stroke-width': width, 'stroke-linejoin': 'round', ...line };
  }

  private fill(): string {
    const { shape, fillStyle = shape === 'figureLabel' ? 'transparent' : 'white' } = this.view.model.drawn;
    if (shape === 'numberElement') return '#FFFFFF';
    const pattern = fillPatterns[fillStyle];
    if (pattern) return `url(#${this.view.paper!.definePattern(pattern as any)})`;
    return fillStyle === 'black' ? INK : fillStyle === 'transparent' ? 'transparent' : '#FFFFFF';
  }
}

interface ReadPath {
  /** Only M, L, C and Z. */
  readonly d: string;
  readonly box: g.Rect;
}

/** undefined for a text that is no path. */
function readPath(text: string): ReadPath | undefined {
  try {
    const d = V.normalizePathData(text);
    const box = new g.Path(d).bbox();
    return box ? { d, box } : undefined;
  } catch {
    return undefined;
  }
}

/** Elements are drawn anew far more often than their path or picture changes. */
function rememberLast<Result>(read: (text: string) => Result): (text: string) => Result {
  let last: { readonly text: string; readonly result: Result } | undefined;
  return (text) => (last?.text === text ? last : (last = { text, result: read(text) })).result;
}
