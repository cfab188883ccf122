/** Makes sheets, figures, cells and parts of the pages that `visio/import-visio-page` has read. */
import { captureException } from '../../common/report.ts';
import { cleanCell } from '../canvas/read-cell.ts';
import { unite } from '../cells/box-geometry.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import { moveTogether } from '../cells/move-together.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Figure } from '../figures/figure.ts';
import type { Sheet } from '../figures/sheet.ts';
import { parseFigureNumber } from './visio/drawing-texts.ts';
import type { VisioPageData } from './visio/import-visio-page.ts';
import type { VisioShapeItem } from './visio/visio-items.ts';

/** All cells that carry the same reference sign. */
interface Sign {
  readonly sign: string;
  readonly cells: { readonly cell: ElementCell; readonly figure: Figure; readonly item: VisioShapeItem }[];
}

/** In page order, after the document's sheets. */
export function makeVisioDrawings(drawings: DrawingsService, pages: readonly VisioPageData[]): readonly Sheet[] {
  const sheets = pages.map(({ landscape }) => drawings.addSheet({ landscape }));
  const captioned = pages.flatMap((page, index) => addFigures(sheets[index]!, page));
  for (const [index, { figure, number, suffix }] of captioned.entries()) {
    const previous = captioned[index - 1];
    if (previous?.number === number && previous.suffix && suffix) figure.groupWithPrevious();
  }
  drawings.drawTogether(() => {
    const signs = new Map<string, Sign>();
    for (const [index, page] of pages.entries()) addCells(sheets[index]!, page, signs);
    for (const [index, sheet] of sheets.entries()) moveOntoPage(sheet, pages[index]!);
    makeParts([...signs.values()], (sign) => captioned.find(({ number }) => number === Math.floor(parseInt(sign) / 100))?.figure);
  });
  return sheets;
}

/** One for each caption, where that stands. */
function addFigures(sheet: Sheet, { figNums }: VisioPageData) {
  return figNums.map(({ modelAttrs }, index) => {
    const figure = sheet.figures[index] ?? sheet.addFigure();
    if (modelAttrs.position) figure.element.position = modelAttrs.position;
    return { figure, ...parseFigureNumber(modelAttrs.label ?? '') };
  });
}

/** What can't be added is reported, and the rest comes. */
function addCells(sheet: Sheet, { shapeAttrs, links }: VisioPageData, signs: Map<string, Sign>): void {
  const add = (figIdx: number, run: (figure: Figure) => void) => {
    try {
      run(sheet.figures[figIdx] ?? sheet.figures[0]!);
    } catch (error) {
      captureException(error);
    }
  };
  for (const item of shapeAttrs)
    add(item.figIdx, (figure) => {
      const attributes = {
        ...item.modelAttrs,
        ...(!item.isNumbered && { label: item.labelHtml() }),
        ...(item.modelAttrs.numbersFigure && { underlineNumber: false }),
      };
      const element = createElementForShape(item.shape, cleanCell(attributes as Parameters<typeof cleanCell>[0]) as typeof attributes);
      const cell = figure.addCell(element, { addToPart: false }) as ElementCell;
      if (!item.isNumbered) return;
      const sign = signs.get(item.refSign) ?? { sign: item.refSign, cells: [] };
      signs.set(item.refSign, sign);
      sign.cells.push({ cell, figure, item });
    });
  for (const { figIdx, modelAttrs } of links) add(figIdx, (figure) => void figure.addLink(modelAttrs, { addToPart: false }));
}

/** Visio pages have narrower margins. What is too large for the sheet stays as it is, and can be scaled. */
function moveOntoPage({ canvas }: Sheet, { figNums }: VisioPageData): void {
  const elements = figNums.length ? [...canvas.elements, ...canvas.figureElements] : canvas.elements;
  if (!elements.length) return;
  const box = unite(elements.map(({ position, size }) => ({ ...position, ...size })));
  if (box.width > canvas.width || box.height > canvas.height) return;
  const { tx, ty } = canvas.getTranslation(box, 0);
  moveTogether(elements, tx, ty);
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
