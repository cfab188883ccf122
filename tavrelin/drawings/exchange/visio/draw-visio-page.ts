/**
 * Draws a page of a Visio file as SVG, to be measured: one node for each shape that becomes a cell, in it a group for each shape inside.
 * Lengths are pixels of the page.
 */
import { toDataUrl } from '../../canvas/font-files.ts';
import { strokeWidthStep, type LinkEndMarker } from '../../cells/cell-styles.ts';
import type { LinkAttributes, Point } from '../../cells/cell-attributes.ts';
import { measurePicture } from '../figure-pictures.ts';
import { pause } from './long-work.ts';
import { pathData, roundCorners } from './visio-geometry.ts';
import type { VisioGlue, VisioPackage, VisioPage } from './visio-package.ts';
import type { VisioShape } from './visio-shape.ts';
import { dashes, fillFor, lineEnd, markerFor, readColor, strokeStyleOf, strokeWidthOf, svgNode, turnChildren } from './visio-svg.ts';
import { drawText } from './visio-text.ts';

export interface DrawnVisioPage {
  readonly svg: SVGSVGElement;
  /** By the shape's id, lowest first. */
  readonly cells: ReadonlyMap<string, SVGGElement>;
  readonly connectors: readonly VisioConnector[];
  /** Pictures that the browser can't show. */
  readonly missingPictures: readonly string[];
}

/** It is among the cells, too. */
export interface VisioConnector {
  readonly id: string;
  readonly source: VisioConnectorEnd;
  readonly target: VisioConnectorEnd;
  /** Bends between the ends. */
  readonly vertices: readonly Point[];
  readonly looks: Pick<LinkAttributes, 'routing' | 'strokeStyle' | 'strokeWidth'>;
}

export interface VisioConnectorEnd extends Point {
  /** The cell that this end sticks to. */
  readonly cell?: string;
  readonly lineEnd: LinkEndMarker;
}

/** Turns an EMF or WMF picture into one that the browser can show; undefined when it can't. */
export type MetafileConverter = (bytes: Uint8Array<ArrayBuffer>, suffix: string) => Promise<Blob | undefined>;

const PIXELS = 96;

const PICTURE_TYPES: Readonly<Record<string, string>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
};

export async function drawVisioPage(file: VisioPackage, page: VisioPage, convertMetafile?: MetafileConverter): Promise<DrawnVisioPage> {
  return new PageDrawing(file, page, convertMetafile).draw();
}

/** A shape that becomes a cell. */
interface Piece {
  readonly id: string;
  readonly shape: VisioShape;
  /** From the shape's own pixels to those of the page. */
  readonly matrix: DOMMatrix;
  /** -1 where it is turned over, together with the groups around it. */
  readonly flip: Point;
  /** Its inner shapes are cells of their own. */
  readonly isDissolved: boolean;
}

class PageDrawing {
  private readonly definitions = svgNode('defs');
  private readonly missing: string[] = [];
  private readonly pixels: number;

  private readonly file: VisioPackage;
  private readonly page: VisioPage;
  private readonly convertMetafile: MetafileConverter | undefined;

  constructor(file: VisioPackage, page: VisioPage, convertMetafile: MetafileConverter | undefined) {
    this.file = file;
    this.page = page;
    this.convertMetafile = convertMetafile;
    this.pixels = PIXELS * page.scale;
  }

  async draw(): Promise<DrawnVisioPage> {
    const [width, height] = [this.page.width * PIXELS, this.page.height * PIXELS];
    const svg = svgNode('svg', { width, height, viewBox: `0 0 ${width} ${height}` }) as SVGSVGElement;
    svg.append(this.definitions);
    const cells = new Map<string, SVGGElement>();
    const connectors: VisioConnector[] = [];
    for (const layer of this.file.withBackgrounds(this.page)) {
      const { shapes, glue } = await layer.load();
      await pause();
      const prefix = layer === this.page ? '' : `${layer.id}-`; // shapes of two pages may share an id
      const pieces = this.pieces(
        shapes.filter((shape) => layer.shows(shape)),
        this.page.height / this.page.scale,
        glue,
      );
      const owners = new Map(pieces.flatMap((piece) => idsIn(piece).map((id) => [id, prefix + piece.id])));
      for (const piece of pieces) {
        const { a, b, c, d, e, f } = piece.matrix;
        const node = svgNode('g', { 'model-id': prefix + piece.id, transform: `translate(${e} ${f})` }) as SVGGElement;
        await this.fill(node, piece.shape, piece.flip, piece.isDissolved);
        if (!node.childElementCount) continue;
        turnChildren(node, new DOMMatrix([a, b, c, d, 0, 0])); // the cell itself is only moved: its content is taken out as it stands
        cells.set(prefix + piece.id, node);
        svg.append(node);
        const connector = this.connector(piece, { ...glue.get(piece.id), ...formulaGlue(piece.shape) }, owners);
        if (connector) connectors.push({ ...connector, id: prefix + piece.id });
        await pause();
      }
    }
    return { svg, cells, connectors, missingPictures: this.missing };
  }

  /** A group around connected shapes is dissolved: its connectors would be mere lines in a picture. */
  private pieces(shapes: readonly VisioShape[], height: number, glue: ReadonlyMap<string, VisioGlue>, outer?: Piece): Piece[] {
    return shapes.filter(isDrawn).flatMap((shape) => {
      const place = this.placeOf(shape, height);
      const matrix = outer ? outer.matrix.multiply(place) : place;
      const isDissolved = shape.children.some((inner) => glue.has(inner.id));
      const flip = flipOf(shape, outer?.flip);
      const piece = { id: shape.id, shape, matrix, flip, isDissolved };
      return isDissolved ? [piece, ...this.pieces(shape.children, shape.number('Height'), glue, piece)] : [piece];
    });
  }

  /** Pixels of a shape start at its upper left corner; Visio counts inches from the lower left one. */
  private placeOf(shape: VisioShape, outerHeight: number): DOMMatrix {
    const [width, height] = [shape.number('Width'), shape.number('Height')];
    const flip = flipOf(shape);
    return new DOMMatrix()
      .translate(shape.number('PinX') * this.pixels, (outerHeight - shape.number('PinY')) * this.pixels)
      .rotate(degrees(-shape.number('Angle')))
      .scale(flip.x, flip.y)
      .translate(-shape.number('LocPinX', width / 2) * this.pixels, (shape.number('LocPinY', height / 2) - height) * this.pixels);
  }

  private async fill(node: SVGElement, shape: VisioShape, flip: Point, withoutChildren = false): Promise<void> {
    node.append(...this.outlines(shape), ...(await this.picture(shape)));
    for (const inner of withoutChildren ? [] : shape.children.filter(isDrawn)) {
      const place = this.placeOf(inner, shape.number('Height'));
      const group = svgNode('g', { 'joint-selector': `group${inner.id}`, transform: place.toString() });
      await this.fill(group, inner, flipOf(inner, flip));
      if (group.childElementCount) node.append(group);
    }
    const text = this.text(shape, flip);
    if (text) node.append(text);
  }

  private outlines(shape: VisioShape): SVGElement[] {
    const box = { width: shape.number('Width'), height: shape.number('Height') };
    const place = ({ x, y }: Point) => ({ x: x * this.pixels, y: (box.height - y) * this.pixels });
    const stroke =
      shape.number('LinePattern', 1) && shape.number('LineColorTrans') < 1 ? this.color(shape.text('LineColor'), '#000000') : 'none';
    const width = strokeWidthOf(shape);
    const opacity = 1 - shape.number('FillForegndTrans');
    const fill = shape.number('FillPattern', 1) && opacity > 0 ? this.fillOf(shape) : 'none';
    const paths = shape.geometry
      .filter(({ isHidden }) => !isHidden)
      .map((geometry) => ({ ...geometry, d: roundCorners(pathData(geometry, box, place), shape.number('Rounding') * PIXELS) }))
      .filter(({ d }) => d);

    const filled = fill === 'none' ? [] : paths.filter(({ hasFill, d }) => hasFill && d.endsWith('Z'));
    const nodes: SVGElement[] = [];
    // together, or the hole of a ring would be filled
    if (filled.length > 1)
      nodes.push(
        svgNode('path', { d: filled.map(({ d }) => d).join(''), fill, 'fill-opacity': opacity, stroke: 'none', 'fill-rule': 'evenodd' }),
      );
    for (const path of paths) {
      const ownFill = filled.length === 1 && filled[0] === path ? fill : 'none';
      const ownStroke = path.hasLine ? stroke : 'none';
      if (ownFill === 'none' && ownStroke === 'none') continue;
      const node = svgNode('path', { d: path.d, fill: ownFill, 'fill-opacity': opacity, stroke: ownStroke, 'fill-rule': 'evenodd' });
      if (ownStroke !== 'none') this.drawLine(node, shape, ownStroke, width, path.d.endsWith('Z'));
      nodes.push(node);
    }
    return nodes;
  }

  private fillOf(shape: VisioShape): string {
    const color = this.color(shape.text('FillForegnd'), '#ffffff');
    return fillFor(shape.number('FillPattern', 1), color, this.color(shape.text('FillBkgnd'), '#ffffff'), this.definitions);
  }

  private drawLine(node: SVGElement, shape: VisioShape, color: string, width: number, isClosed: boolean) {
    node.setAttribute('stroke-width', width.toFixed(2));
    const pattern = dashes(shape, width);
    if (pattern) node.setAttribute('stroke-dasharray', pattern);
    if (isClosed) return;
    for (const [attribute, cell] of [
      ['marker-start', 'BeginArrow'],
      ['marker-end', 'EndArrow'],
    ] as const) {
      const end = lineEnd(shape, cell);
      if (end !== 'none') node.setAttribute(attribute, markerFor(end, color, this.definitions));
    }
  }

  private text(shape: VisioShape, flip: Point): SVGElement | undefined {
    const [width, height] = [shape.number('Width'), shape.number('Height')];
    // some programs state the middle of the block, but leave its width to Visio
    const block = {
      width: shape.number('TxtWidth', 2 * shape.number('TxtLocPinX') || Math.abs(width)),
      height: shape.number('TxtHeight', Math.abs(height)),
    };
    const scaled = { width: block.width * this.page.scale, height: block.height * this.page.scale };
    const text = drawText(shape, scaled, (color) => this.color(color, '#000000'));
    if (!text) return undefined;
    const matrix = new DOMMatrix()
      .translate(shape.number('TxtPinX', width / 2) * this.pixels, (height - shape.number('TxtPinY', height / 2)) * this.pixels)
      .rotate(degrees(-shape.number('TxtAngle')))
      .translate(
        -shape.number('TxtLocPinX', block.width / 2) * this.pixels,
        (shape.number('TxtLocPinY', block.height / 2) - block.height) * this.pixels,
      );
    // a flipped shape turns its text neither over nor upside down
    const [centerX, centerY] = [(block.width / 2) * this.pixels, (block.height / 2) * this.pixels];
    text.setAttribute('transform', matrix.translate(centerX, centerY).scale(flip.x, flip.y).translate(-centerX, -centerY).toString());
    return text;
  }

  private async picture(shape: VisioShape): Promise<SVGElement[]> {
    const data = shape.child('ForeignData');
    const found = data && (await this.file.picture(data.part, data.element));
    if (!found) return [];
    const suffix = found.path.slice(found.path.lastIndexOf('.')).toLowerCase();
    const type = PICTURE_TYPES[suffix];
    const picture = type ? new Blob([found.bytes], { type }) : await this.convertMetafile?.(found.bytes, suffix);
    const isSound = picture && (await measurePicture(picture).catch(() => undefined));
    if (!isSound) {
      this.missing.push(found.path);
      return [];
    }
    const [width, height] = [shape.number('Width'), shape.number('Height')];
    const pictureHeight = shape.number('ImgHeight', height) * this.pixels;
    const frame = svgNode('svg', { width: width * this.pixels, height: height * this.pixels }); // cuts off what was cropped
    frame.append(
      svgNode('image', {
        x: shape.number('ImgOffsetX') * this.pixels,
        y: (height - shape.number('ImgOffsetY')) * this.pixels - pictureHeight,
        width: shape.number('ImgWidth', width) * this.pixels,
        height: pictureHeight,
        preserveAspectRatio: 'none',
        href: await toDataUrl(picture),
      }),
    );
    const group = svgNode('g'); // an inner SVG can't be turned itself
    group.append(frame);
    return [group];
  }

  /** Connectors are glued somewhere, or they are plain lines with two ends. */
  private connector({ id, shape, matrix }: Piece, glue: VisioGlue, owners: ReadonlyMap<string, string>): VisioConnector | undefined {
    const isGlued = !!glue.source || !!glue.target;
    const lines = shape.geometry.filter(({ isHidden, hasLine }) => !isHidden && hasLine);
    if (!lines[0] || (!isGlued && (!shape.hasEnds || lines.length > 1))) return undefined;
    const box = { width: shape.number('Width'), height: shape.number('Height') };
    const place = ({ x, y }: Point) => matrix.transformPoint({ x: x * this.pixels, y: (box.height - y) * this.pixels });
    const path = pathData(lines[0], box, place);
    const points = Array.from(path.matchAll(/(-?[\d.]+) (-?[\d.]+)(?=[A-Z]|$)/g), ([, x, y]) => ({ x: Number(x), y: Number(y) }));
    if (points.length < 2 || (path.endsWith('Z') && !isGlued)) return undefined;
    const end = (point: Point, joined: string | undefined, cell: 'BeginArrow' | 'EndArrow'): VisioConnectorEnd => {
      const owner = owners.get(joined ?? '');
      return { ...point, ...(owner && { cell: owner }), lineEnd: lineEnd(shape, cell) };
    };
    const [source, target] = [end(points[0]!, glue.source, 'BeginArrow'), end(points.at(-1)!, glue.target, 'EndArrow')];
    const looks = {
      routing: path.includes('L') ? 'straight' : 'curved', // small bows among lines are jumps over other connectors
      strokeStyle: strokeStyleOf(shape),
      strokeWidth: Math.round(strokeWidthOf(shape) / strokeWidthStep) * strokeWidthStep,
    } as const;
    return { id, source, target, vertices: points.slice(1, -1), looks };
  }

  private color(value: string | undefined, fallback: string): string {
    return readColor(value, this.file.colors, fallback);
  }
}

/** Curved connectors that this program writes are joined by formulas alone. */
function formulaGlue(shape: VisioShape): VisioGlue {
  const formulas = ['PinX', 'Width', 'Height'].map((cell) => shape.formula(cell)).join();
  return Object.fromEntries(Array.from(formulas.matchAll(/Sheet\.(\d+)!Controls\.(source|target)_/g), ([, joined, end]) => [end, joined]));
}

const flipOf = (shape: VisioShape, outer: Point = { x: 1, y: 1 }): Point => ({
  x: shape.number('FlipX') ? -outer.x : outer.x,
  y: shape.number('FlipY') ? -outer.y : outer.y,
});

const degrees = (radians: number) => (radians * 180) / Math.PI;
const isDrawn = (shape: VisioShape) => shape.element.getAttribute('Type') !== 'Guide';

/** Connectors may stick to a shape deep inside a cell. */
function idsIn({ shape, isDissolved }: Pick<Piece, 'shape' | 'isDissolved'>): string[] {
  return [shape.id, ...(isDissolved ? [] : shape.children.flatMap((inner) => idsIn({ shape: inner, isDissolved: false })))];
}
