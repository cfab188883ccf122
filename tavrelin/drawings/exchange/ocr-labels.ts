/** Figure labels and part numbers, placed where text recognition found them printed on a picture. */
import type { LayoutLine, LayoutPage, LayoutWord, Polygon } from '../../../lib/service-interfaces/layout-result.ts';
import { boundsOf, turn, type Box } from '../cells/box-geometry.ts';
import type { Point, Size } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementFromStencil } from '../cells/stencils.ts';
import type { CellWithPart } from '../changes/add-delete-cells.ts';
import { trackSetManualNumberingOperation } from '../changes/numbering-operations.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import type { Sheet } from '../figures/sheet.ts';

export interface FoundCaption {
  readonly figure: Figure;
  readonly line: LayoutLine;
  /** Those inside the line. */
  readonly words: readonly LayoutWord[];
}

/** From the page of the recognition to the sheet. */
export type MapPolygon = (polygon: Polygon) => { readonly position: Point; readonly size: Size };

export class Rect implements Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;

  constructor({ x, y, width, height }: Box) {
    [this.x, this.y, this.width, this.height] = [x, y, width, height];
  }

  /** The box around the polygon, on a page that is as wide and high as given. */
  static fromOcrPolygon(page: Size, polygon: Polygon, width: number, height: number): Rect {
    const [xs, ys] = [0, 1].map((axis) => polygon.filter((_, index) => index % 2 === axis)) as [number[], number[]];
    const [left, top] = [Math.min(...xs), Math.min(...ys)];
    const [scaleX, scaleY] = [width / page.width, height / page.height];
    return new Rect({
      x: left * scaleX,
      y: top * scaleY,
      width: (Math.max(...xs) - left) * scaleX,
      height: (Math.max(...ys) - top) * scaleY,
    });
  }

  /** Touching is not enough. */
  intersects({ x, y, width, height }: Box): boolean {
    return this.x < x + width && x < this.x + this.width && this.y < y + height && y < this.y + this.height;
  }
}

/** For a picture that may lie turned on its sheet. */
export const mapOntoElement =
  (page: LayoutPage, { position, size, angle = 0 }: ElementCell): MapPolygon =>
  (polygon) => {
    const { x, y, width, height } = Rect.fromOcrPolygon(page, polygon, size.width, size.height);
    const shift = turn({ x: x + (width - size.width) / 2, y: y + (height - size.height) / 2 }, angle);
    const centre = { x: position.x + size.width / 2 + shift.x, y: position.y + size.height / 2 + shift.y };
    const box = boundsOf({ x: centre.x - width / 2, y: centre.y - height / 2, width, height, angle });
    return { position: { x: box.x, y: box.y }, size: { width: box.width, height: box.height } };
  };

/** "FIG. 2A", but not "FIGS. 2A-2C". */
export function findFiguresInAzureOcrPage(page: LayoutPage, figures: readonly Figure[]): readonly FoundCaption[] {
  return page.lines.flatMap((line) => {
    if (!/\bfig(ure)?\b/i.test(line.content)) return [];
    const number = /\b\d{1,3}[A-Z]?\b/i.exec(line.content)?.[0].toLowerCase();
    const figure = figures.find(({ fullNumber }) => fullNumber.toLowerCase() === number);
    if (!figure) return [];
    const box = boxOn(page, line);
    return { figure, line, words: page.words.filter((word) => box.intersects(boxOn(page, word))) };
  });
}

const boxOn = (page: LayoutPage, { polygon }: LayoutLine): Rect => Rect.fromOcrPolygon(page, polygon, 1, 1);

/** The labels cover the printed captions. */
export function replaceFigureLabels(captions: readonly FoundCaption[], map: MapPolygon): void {
  for (const { figure, line, words } of captions) {
    const { position, size } = map(line.polygon);
    const confidence = words.reduce((sum, word) => sum + word.confidence, 0) / words.length;
    Object.assign(figure.element, {
      position: { x: position.x - 5, y: position.y - 5 },
      size: { width: size.width + 10, height: size.height + 10 },
      fillStyle: 'white',
      ...(words.length && { ocrConfidence: confidence * 100 }),
    });
  }
}

/** Far more than any sheet has room for. */
const MOST_STEPS = 200;

/** Labels that cover each other move aside, to the nearest free place on the page. */
export function spreadFigureLabels({ canvas }: Sheet): void {
  const boxOf = ({ position, size }: (typeof labels)[number]) => new Rect({ ...position, ...size });
  const labels = canvas.figureElements;
  const isOnPage = ({ x, y, width, height }: Box) => x >= 0 && y >= 0 && x + width <= canvas.width && y + height <= canvas.height;
  const findFreeSpot = (box: Rect): Point | undefined => {
    const { x, y, width, height } = box;
    const taken = labels.map(boxOf);
    for (let step = 1; step <= MOST_STEPS; step++) {
      const spots = [
        { x: x + (width + 10) * step, y },
        { x, y: y + (height + 10) * step },
        { x: x - (width - 10) * step, y },
        { x, y: y - (height - 10) * step },
      ].filter((spot) => isOnPage({ ...box, ...spot }));
      if (!spots.length) return undefined;
      const free = spots.find((spot) => !taken.some((other) => other.intersects({ ...box, ...spot })));
      if (free) return free;
    }
    return undefined;
  };
  for (const label of labels) {
    const box = boxOf(label);
    if (!labels.some((other) => other !== label && box.intersects(boxOf(other)))) continue;
    label.position = findFreeSpot(box) ?? label.position;
  }
}

/** Parts that no figure of the sheet has are added to the fallback's series. Gives the new cells; numbers that were placed before stay. */
export function replacePartNumberLabels(
  { parts }: Pick<DrawingDocument, 'parts'>,
  page: LayoutPage,
  sheet: Sheet,
  map: MapPolygon,
  captions: readonly FoundCaption[],
  fallback: Figure,
): readonly CellWithPart[] {
  const captionBoxes = captions.map(({ line }) => boxOn(page, line));
  const placed = sheet.canvas.elements.filter(({ ocrConfidence }) => ocrConfidence !== undefined);
  return page.words.flatMap((word) => {
    if (captionBoxes.some((box) => box.intersects(boxOn(page, word)))) return [];
    const number = word.content.trim().replace(/^[-~]/, '').trim().replace(/[-~]$/, '').trim();
    const hasNumber = (part: DocumentPart) => part.fullNumber === number;
    // a sign may be printed twice, and the sheet's own part comes first
    const known = sheet.figures.flatMap(({ partSeries }) => partSeries?.parts ?? []).find(hasNumber) ?? parts.parts.find(hasNumber);
    if (!known) return [];
    const { position, size } = map(word.polygon);
    const box = new Rect({ ...position, ...size });
    if (box.x < 0 || box.y < 0 || placed.some((cell) => cell.partId === known.id && box.intersects({ ...cell.position, ...cell.size })))
      return [];
    const owner = sheet.figures.find(({ partSeries }) => partSeries === known.series);
    const copy = owner ? undefined : copyPart(known, fallback);
    const element = createElementFromStencil('numberElementStencil', {
      ...{ ocrConfidence: word.confidence * 100, underlineNumber: false },
      ...{ position, size },
    });
    const cell = (owner ?? fallback).addCell(element, { addToPart: false });
    cell.partId = (copy ?? known).id;
    return { cell, part: copy };
  });
}

/** Under its own number; the others of that series keep the numbers that they show. */
function copyPart(known: DocumentPart, { partSeries }: Figure): DocumentPart | undefined {
  if (!partSeries) return undefined;
  const { number } = known;
  trackSetManualNumberingOperation([partSeries]);
  const part = partSeries.createPart();
  part.loadFromJSON(known.toJSON());
  part.manualNumber = number;
  return part;
}
