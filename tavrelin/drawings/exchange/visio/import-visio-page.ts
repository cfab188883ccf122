/** Turns a page of a Visio file into elements, links and figure captions, with the reference signs that name them. */
import { turn } from '../../cells/box-geometry.ts';
import type { LinkEnd, Point } from '../../cells/cell-attributes.ts';
import { sheetMargins } from '../../cells/page-metrics.ts';
import { analyseVisioText, isClosed, leadLineStyleOfPath, type VisioText } from './analyse-visio-text.ts';
import { assignItemsToFigures } from './assign-figures.ts';
import {
  drawVisioPage,
  type DrawnVisioPage,
  type MetafileConverter,
  type VisioConnector,
  type VisioConnectorEnd,
} from './draw-visio-page.ts';
import { figureCaptionPattern, parseFigureNumber, sheetNumberPattern } from './drawing-texts.ts';
import { pause } from './long-work.ts';
import { angleBetween, borrowLine, centerOf, distance, findLeadLineTarget, TOLERANCE, type IndexedPath } from './lead-lines.ts';
import { boxOnPage, svgItem, textItem, VisioLinkItem, type VisioShapeItem } from './visio-items.ts';
import { VisioPackage, type VisioPage } from './visio-package.ts';

export interface VisioPageData {
  readonly landscape: boolean;
  readonly shapeAttrs: readonly VisioShapeItem[];
  readonly links: readonly VisioLinkItem[];
  /** Captions by figure number. */
  readonly figNums: readonly VisioShapeItem[];
  /** Names of pictures that could not be shown; tell the user. */
  readonly missingPictures: readonly string[];
}

const PIXELS = 96;
const CENTIMETRE = PIXELS / 2.54;

/** Pages by index from `start` up to, not including, `end`; backgrounds don't count. */
export async function getVisioPages(
  bytes: Uint8Array,
  start = 0,
  end?: number,
  convertMetafile?: MetafileConverter,
): Promise<VisioPageData[]> {
  const file = await VisioPackage.open(bytes);
  const pages = file.pages.filter(({ isBackground }) => !isBackground);
  const read: VisioPageData[] = [];
  for (const page of pages.slice(start, end)) read.push(await importVisioPage(file, page, pages.length, convertMetafile));
  return read;
}

/** `pageCount` tells sheet numbers from labels such as "1/3". */
export async function importVisioPage(
  file: VisioPackage,
  page: VisioPage,
  pageCount: number,
  convertMetafile?: MetafileConverter,
): Promise<VisioPageData> {
  const drawn = await drawVisioPage(file, page, convertMetafile);
  const stage = document.createElement('div');
  stage.style.cssText = 'position: fixed; left: 0; top: 0; visibility: hidden; pointer-events: none';
  stage.append(drawn.svg);
  document.body.append(stage);
  try {
    const analysis = new PageAnalysis(drawn, pageCount);
    await analysis.run();
    const margins = sheetMargins[page.isLandscape ? 'landscape' : 'portrait'];
    analysis.moveBy(-margins.left * CENTIMETRE, (page.paperHeight - page.height) * PIXELS - margins.top * CENTIMETRE);
    const { shapes, links, captions } = analysis;
    return { landscape: page.isLandscape, shapeAttrs: shapes, links, figNums: captions, missingPictures: drawn.missingPictures };
  } finally {
    stage.remove();
  }
}

interface Piece {
  readonly key: string;
  readonly node: SVGGElement;
}

interface LoneNumber extends Piece {
  readonly text: VisioText;
}

class PageAnalysis {
  shapes: VisioShapeItem[] = [];
  readonly links: VisioLinkItem[] = [];
  readonly captions: VisioShapeItem[] = [];
  private readonly drawn: DrawnVisioPage;
  private readonly page: SVGSVGElement;
  private readonly connectors: ReadonlyMap<string, VisioConnector>;
  private readonly pageCount: number;
  private readonly numbers: LoneNumber[] = [];
  private paths: IndexedPath[] = [];
  private readonly drawnFrom = new Map<VisioShapeItem, readonly [SVGGElement, VisioText | undefined]>();

  constructor(drawn: DrawnVisioPage, pageCount: number) {
    this.drawn = drawn;
    this.page = drawn.svg;
    this.pageCount = pageCount;
    this.connectors = new Map(drawn.connectors.map((connector) => [connector.id, connector]));
  }

  async run(): Promise<void> {
    const cells = [...this.drawn.cells].filter(([, node]) => this.isOnPage(node));
    for (const piece of cells.flatMap(([key, node]) => splitTextGroups({ key, node }))) {
      this.spare(piece.key, () => this.sortOut(piece));
      await pause();
    }
    for (const number of this.numbers) {
      this.spare(number.key, () => this.placeNumber(number));
      await pause();
    }
    for (const connector of this.drawn.connectors) this.makeLink(connector);
    this.assignFigures();
  }

  /** People keep spare shapes beside the page. */
  private isOnPage(node: SVGGElement): boolean {
    const { x, y, width, height } = boxOnPage(node, this.page);
    return x + width >= 0 && y + height >= 0 && x <= this.page.width.baseVal.value && y <= this.page.height.baseVal.value;
  }

  /** What can't be read is left out; the rest of the page comes. */
  private spare(key: string, read: () => void): void {
    try {
      read();
    } catch (error) {
      console.warn(`Shape ${key} of the Visio page could not be read.`, error);
    }
  }

  private sortOut({ key, node }: Piece): void {
    const texts = [...node.querySelectorAll('text')];
    const narrowest = Math.min(...texts.map((text) => text.getBoundingClientRect().width));
    const closed = [...node.querySelectorAll('path')].filter((path) => path.getBoundingClientRect().width >= narrowest && isClosed(path));
    const found = texts.map((text) => analyseVisioText(closed, node, text));
    const main = found.find(({ attributes }) => attributes.labelPosition === 'internal') ?? found[0];
    const label = main?.attributes.label ?? '';
    const [, sheet, total] = (sheetNumberPattern.exec(label) ?? []).map(Number);
    const isCaption = figureCaptionPattern.test(label);
    if (isCaption) this.captions.push(textItem(key, main!));
    if (isCaption || (total && total <= this.pageCount && sheet! <= total)) {
      // its own frame goes with it, but not a drawing that people grouped with it
      const isAlone = [...node.querySelectorAll('[joint-selector^=group]')].every((group) => group.contains(main!.el));
      removeWithWrappers(main!.el);
      if (!isAlone) this.addPicture(key, node);
      return;
    }

    const beside = found.filter((text) => text !== main);
    for (const { el } of beside) removeWithWrappers(el);
    const isOnlyText = main && removeWithWrappers(main.el) === node;
    if (main?.attributes.outsideNumbers) this.numbers.push({ key, node, text: main });
    else if (main && isOnlyText) this.shapes.push(textItem(key, main));
    else this.addPicture(key, node, main);
    this.shapes.push(...beside.map((text) => textItem(key, text)));
  }

  private addPicture(key: string, node: SVGGElement, label?: VisioText): void {
    const item = svgItem(key, node, label, this.page);
    this.shapes.push(item);
    this.drawnFrom.set(item, [node, label]);
    for (const path of node.querySelectorAll('path')) {
      const box = path.getBoundingClientRect();
      if (box.width || box.height) this.paths.push({ key, path, isClosed: isClosed(path), box });
    }
  }

  /** Ties a number to the shape that its line leads to. */
  private placeNumber({ key, node, text }: LoneNumber): void {
    const origin = this.page.getBoundingClientRect();
    const { position, size } = text.attributes;
    const box = { x: position.x + origin.x, y: position.y + origin.y, ...size };
    const shapeOf = (wanted: string) => this.shapes.find((shape) => shape.key === wanted && shape.shape === 'dynamicSvg');
    const own = [...node.querySelectorAll('path')];
    const borrowed = own.length
      ? undefined
      : borrowLine(key, box, this.paths, (lender) => {
          const shape = shapeOf(lender);
          return !!shape && !shape.isNumbered && !shape.modelAttrs.label;
        });
    const result = findLeadLineTarget(borrowed ? [borrowed.path] : own, box, this.paths);
    const connector = this.connectors.get(key);
    const isGlued = result?.entry.key === (connector?.source.cell ?? connector?.target.cell);
    const target = result && (result.distance <= TOLERANCE || isGlued) ? shapeOf(result.entry.key) : undefined;
    if (!result || !target) {
      if (own.length) this.shapes.push(svgItem(key, node, text, this.page));
      else this.shapes.push(textItem(key, { ...text, attributes: { ...text.attributes, outsideNumbers: false } }));
      return;
    }
    this.paths = this.paths.filter((entry) => entry !== result.entry && entry !== borrowed);
    const style = borrowed && leadLineStyleOfPath(borrowed.path); // the end of a line on the page; it leaves now
    if (borrowed) this.giveAway(borrowed);
    target.isNumbered = true;
    target.refSign = text.refSign;
    Object.assign(target.modelAttrs, {
      outsideNumbers: true,
      underlineNumber: false,
      numberPosition: {
        connectionAngle: angleBetween(centerOf(result.entry.path.closest('[model-id]')!.getBoundingClientRect()), result.point),
        leadLineAngle: angleBetween(result.far, result.near),
        leadLineLength: distance(result.far, result.near),
      },
      ...style,
    });
  }

  /** The line will be drawn with the number. It was a shape of its own, or a part of one. */
  private giveAway({ key, path }: IndexedPath): void {
    const lender = this.shapes.find((shape) => shape.key === key && this.drawnFrom.has(shape))!;
    if (removeWithWrappers(path).hasAttribute('model-id')) this.shapes = this.shapes.filter((shape) => shape.key !== key);
    else {
      const { svg, position, size } = svgItem(key, ...this.drawnFrom.get(lender)!, this.page).modelAttrs;
      Object.assign(lender.modelAttrs, { svg, position, size });
    }
  }

  private makeLink({ id, source, target, vertices, looks }: VisioConnector): void {
    const line = this.shapes.find(({ key, shape }) => key === id && shape === 'dynamicSvg');
    if (!line || line.modelAttrs.outsideNumbers || this.numbers.some(({ key }) => key === id)) return;
    const { label, displayCase = 'uppercase' } = line.modelAttrs;
    const link = new VisioLinkItem(id, line.box, {
      id: line.modelAttrs.id,
      ...(label !== undefined && { label, displayCase }),
      ...looks,
      linkStart: source.lineEnd,
      linkEnd: target.lineEnd,
      vertices,
      source: this.linkEnd(source),
      target: this.linkEnd(target),
    });
    link.isNumbered = line.isNumbered;
    link.refSign = line.refSign;
    this.shapes = this.shapes.filter((shape) => shape !== line);
    this.links.push(link);
  }

  private linkEnd({ cell, x, y }: VisioConnectorEnd): LinkEnd {
    const shape = this.shapes.find(({ key }) => key === cell);
    if (!shape || this.connectors.has(shape.key)) return { x, y }; // links don't stick to links
    const { position, size, angle = 0 } = shape.modelAttrs;
    const center = centerOf({ ...position!, ...size! });
    const own = turn({ x: x - center.x, y: y - center.y }, -angle);
    const share = (at: number, side: number) => `${(side ? (at / side + 0.5) * 100 : 0).toFixed(3)}%`;
    const args = { dx: share(own.x, size!.width), dy: share(own.y, size!.height), rotate: true };
    return { id: shape.modelAttrs.id, anchor: { name: 'topLeft', args }, connectionPoint: { name: 'anchor' }, fallbackPoint: { x, y } };
  }

  private assignFigures(): void {
    const numberOf = (caption: VisioShapeItem) => parseFigureNumber(caption.modelAttrs.label ?? '');
    this.captions.sort((a, b) => numberOf(a).number - numberOf(b).number || numberOf(a).suffix.localeCompare(numberOf(b).suffix));
    const items = [...this.shapes, ...this.links];
    if (this.captions.length > 1) assignItemsToFigures(this.captions, items);
    for (const item of items) if (item.figIdx < 0) item.figIdx = Math.max(this.captions.length - 1, 0);

    const figureOf = new Map(this.shapes.map(({ modelAttrs, figIdx }) => [modelAttrs.id, figIdx]));
    for (const { modelAttrs, figIdx } of this.links)
      for (const end of ['source', 'target'] as const) {
        const { id, fallbackPoint } = modelAttrs[end]!;
        if (id && figureOf.get(id) !== figIdx) modelAttrs[end] = fallbackPoint!;
      }
    for (const caption of this.captions) {
      const sign = `${numberOf(caption).number}00`;
      const shape = this.shapes.find(({ refSign }) => refSign === sign);
      if (shape) shape.modelAttrs.numbersFigure = true;
    }
  }

  moveBy(x: number, y: number): void {
    const move = (point: Point) => ({ ...point, x: Math.round((point.x + x) * 10) / 10, y: Math.round((point.y + y) * 10) / 10 });
    const moveEnd = (end: LinkEnd) => (end.x === undefined ? end : move(end as Point));
    for (const { modelAttrs } of [...this.shapes, ...this.captions]) modelAttrs.position = move(modelAttrs.position!);
    for (const { modelAttrs } of this.links) {
      modelAttrs.source = moveEnd(modelAttrs.source!);
      modelAttrs.target = moveEnd(modelAttrs.target!);
      modelAttrs.vertices = modelAttrs.vertices!.map(move);
    }
  }
}

/** A group with several texts falls into a piece for each inner group that has one. */
function splitTextGroups({ key, node }: Piece): Piece[] {
  if (node.querySelectorAll('text').length < 2) return [{ key, node }];
  const pieces = [...node.children].flatMap((group) => {
    const [, id] = /^group(.*)/.exec(group.getAttribute('joint-selector') ?? '') ?? [];
    if (id === undefined || !group.querySelector('text')) return [];
    const copy = node.cloneNode() as SVGGElement;
    copy.append(group);
    return { key: id || crypto.randomUUID(), node: copy };
  });
  node.after(...pieces.map((piece) => piece.node));
  if (node.querySelector('text, path, image')) return [{ key, node }, ...pieces];
  node.remove();
  return pieces;
}

/** Gives the outermost node that went. */
function removeWithWrappers(node: Element): Element {
  let outermost = node;
  while (outermost.parentElement?.localName === 'g' && outermost.parentElement.childElementCount === 1) outermost = outermost.parentElement;
  outermost.remove();
  return outermost;
}
