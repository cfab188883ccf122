/** Makes sheets, figures, cells and parts of the pages that `visio/import-visio-page` has read. */
import { captureException } from '../../common/report.ts';
import { cleanCell } from '../canvas/read-cell.ts';
import { boundsOf, unite, type Box } from '../cells/box-geometry.ts';
import type { LinkEnd, Point } from '../cells/cell-attributes.ts';
import type { Cell } from '../cells/cell.ts';
import type { DrawingTextStyle } from '../cells/drawing-fonts.ts';
import { createElementForShape, DrawingLink, type CellModel } from '../cells/graph-models.ts';
import { placeLabel } from '../cells/label-layout.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Figure } from '../figures/figure.ts';
import type { Sheet } from '../figures/sheet.ts';
import type { VisioPageData } from './visio/import-visio-page.ts';
import { pause } from './visio/long-work.ts';
import { VisioLinkItem, type VisioShapeItem } from './visio/visio-items.ts';

/** All cells that carry the same reference sign. */
interface Sign {
  readonly sign: string;
  readonly cells: { readonly cell: Cell; readonly figure: Figure; readonly item: VisioShapeItem | VisioLinkItem }[];
}

/** In page order, after the document's sheets. All of them, or none. */
export async function makeVisioDrawings(drawings: DrawingsService, pages: readonly VisioPageData[]): Promise<readonly Sheet[]> {
  const sheets = pages.map(({ landscape }) => drawings.addSheet({ landscape }));
  try {
    await fillSheets(drawings, sheets, pages);
  } catch (error) {
    for (const sheet of sheets) sheet.delete();
    throw error;
  }
  return sheets;
}

async function fillSheets(drawings: DrawingsService, sheets: readonly Sheet[], pages: readonly VisioPageData[]): Promise<void> {
  for (const [index, sheet] of sheets.entries()) fitOntoSheet(sheet, pages[index]!);
  const captioned = pages.flatMap((page, index) => addFigures(sheets[index]!, page));
  for (const [index, { figure, number, letters }] of captioned.entries()) {
    const previous = captioned[index - 1];
    if (previous?.number === number && previous.letters && letters) figure.groupWithPrevious();
  }
  const signs = new Map<string, Sign>();
  for (const [index, page] of pages.entries())
    for (let at = 0; at < page.shapeAttrs.length + page.links.length; at += TOGETHER) {
      drawings.drawTogether(() => addCells(sheets[index]!, page, at, signs));
      await pause();
    }
  drawings.drawTogether(() =>
    makeParts([...signs.values()], (sign) => captioned.find(({ number }) => number === Math.floor(parseInt(sign) / 100))?.figure),
  );
}

/** Cells that are added in one step. */
const TOGETHER = 50;

/** One for each caption, where that stands. */
function addFigures(sheet: Sheet, { figNums }: VisioPageData) {
  return figNums.map(({ modelAttrs }, index) => {
    const figure = sheet.figures[index] ?? sheet.addFigure();
    if (modelAttrs.position) figure.element.position = modelAttrs.position;
    const [, digits, letters] = /(\d+)(\w*)/.exec(modelAttrs.label ?? '') ?? []; // "FIG. 2 Top view" has none
    return { figure, number: Number(digits), letters };
  });
}

/** What can't be added is reported, and the rest comes. */
function addCells(sheet: Sheet, { shapeAttrs, links }: VisioPageData, from: number, signs: Map<string, Sign>): void {
  for (const item of [...shapeAttrs, ...links].slice(from, from + TOGETHER))
    try {
      const figure = sheet.figures[item.figIdx] ?? sheet.figures[0]!;
      const cell = figure.addCell(modelOf(item), { addToPart: false });
      if (!item.isNumbered) continue;
      const sign = signs.get(item.refSign) ?? { sign: item.refSign, cells: [] };
      signs.set(item.refSign, sign);
      sign.cells.push({ cell, figure, item });
    } catch (error) {
      captureException(error);
    }
}

/** An element without a label would show the name that its part has elsewhere. */
function modelOf(item: VisioShapeItem | VisioLinkItem): CellModel {
  const label = item.labelHtml();
  if (item instanceof VisioLinkItem) return new DrawingLink({ ...item.modelAttrs, label, underlineNumber: item.isNumbered } as object);
  const attributes = { ...item.modelAttrs, label, ...(item.modelAttrs.numbersFigure && { underlineNumber: false }) };
  return createElementForShape(item.shape, cleanCell(attributes as Parameters<typeof cleanCell>[0]) as typeof attributes);
}

/** Labels don't shrink, and could leave no room at all. */
const SMALLEST_SCALE = 0.05;

/** Visio pages have narrower margins, and some are larger than a sheet: a drawing that would stick out moves, and shrinks if it must. */
function fitOntoSheet({ pageMetrics, figures, canvas }: Sheet, { shapeAttrs, links, figNums }: VisioPageData): void {
  const items = [...shapeAttrs, ...figNums].map(({ modelAttrs }) => modelAttrs);
  if (!items.length) return;
  const box = unite(items.map(({ position, size, angle = 0 }) => boundsOf({ ...position!, ...size!, angle })));
  const withLabels = unite([box, ...shapeAttrs.flatMap((item) => labelBox(item, canvas.drawingTextStyles.cell) ?? [])]);
  const { contentRect } = pageMetrics;
  const lowest = figNums.length ? contentRect.bottom : Math.min(contentRect.bottom, figures[0]!.element.position.y); // above its new label
  const [left, top] = [contentRect.left + box.x - withLabels.x, contentRect.top + box.y - withLabels.y];
  const right = contentRect.right - (withLabels.x + withLabels.width - box.x - box.width);
  const bottom = lowest - (withLabels.y + withLabels.height - box.y - box.height);
  const scale = Math.max(SMALLEST_SCALE, Math.min(1, (right - left) / box.width, (bottom - top) / box.height));
  const within = (start: number, length: number, from: number, to: number) => Math.max(from, Math.min(start, to - length * scale));
  const [x, y] = [within(box.x, box.width, left, right), within(box.y, box.height, top, bottom)];
  const place = (point: Point): Point => ({ x: x + (point.x - box.x) * scale, y: y + (point.y - box.y) * scale });
  const placeEnd = (end: LinkEnd) => (end.id ? end : place(end as Point));
  for (const attributes of items) {
    attributes.position = place(attributes.position!);
    attributes.size = { width: attributes.size!.width * scale, height: attributes.size!.height * scale };
  }
  for (const { modelAttrs } of links) {
    modelAttrs.vertices = modelAttrs.vertices!.map(place);
    modelAttrs.source = placeEnd(modelAttrs.source!);
    modelAttrs.target = placeEnd(modelAttrs.target!);
  }
}

/** Labels have the document's letters, which may be larger than they were. */
function labelBox(item: VisioShapeItem, textStylePrefs: DrawingTextStyle): Box | undefined {
  const { modelAttrs, shape } = item;
  const { position, size, angle } = modelAttrs;
  const label = angle ? undefined : placeLabel({ ...modelAttrs, shape, label: item.labelHtml(), textStylePrefs }, size!);
  return label && { ...label.box, x: position!.x + label.box.x, y: position!.y + label.box.y };
}

/** 205 belongs to FIG. 2; a sign without such a figure to that of its first cell. */
function makeParts(signs: readonly Sign[], figureFor: (sign: string) => Figure | undefined): void {
  for (const [figure, own] of Map.groupBy(signs, ({ sign, cells }) => figureFor(sign) ?? cells[0]!.figure)) {
    const { partSeries } = figure;
    if (!partSeries) continue;
    partSeries.numberingScheme = 'manual';
    for (const { sign, cells } of own.toSorted((a, b) => compareSigns(a.sign, b.sign))) {
      const part = partSeries.createPart();
      part.manualNumber = sign;
      const named = cells.find(({ item }) => item.modelAttrs.label);
      if (named) part.name = named.item.labelHtml();
      for (const { cell, item } of cells) {
        cell.partId = part.id;
        // it shows the name of its part, and follows when that changes
        if (named && item.modelAttrs.label === named.item.modelAttrs.label) cell.label = undefined;
      }
    }
  }
}

/** 21 < 205 < 205A < 205AB */
function compareSigns(a: string, b: string): number {
  const [first, second] = [a, b].map((sign) => sign.replace(/^\d+/, '')) as [string, string];
  return parseInt(a) - parseInt(b) || first.length - second.length || first.localeCompare(second);
}
