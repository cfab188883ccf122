/** Pictures of stored drawing sheets, drawn once per version of the file and one at a time. */
import { dropTask, timeout } from 'ember-concurrency';
import { mediaFileUrl } from '../../common/app-url.ts';
import { captureException } from '../../common/report.ts';
import { uniquifySvgMarkerIds } from '../../common/text/unique-svg-markers.ts';
import { loadDrawingFonts } from '../../drawings/canvas/load-fonts.ts';
import { SheetCanvas } from '../../drawings/canvas/sheet-canvas.ts';
import { figureSvg } from '../../drawings/figures/figure-svg.ts';
import type { PlainSheet } from '../../drawings/figures/plain-sheets.ts';
import type { DocumentFile, RepositoryContents } from './stored-contents.ts';

/** They last as long as the contents of their file. */
const drawn = new WeakMap<PlainSheet, SVGSVGElement>();

/** Nothing unless it was drawn before. */
export function cachedSheetSvg(sheet: PlainSheet): SVGSVGElement | undefined {
  const svg = drawn.get(sheet)?.cloneNode(true) as SVGSVGElement | undefined;
  if (svg) uniquifySvgMarkerIds(svg);
  return svg;
}

/** Each call gives a copy of its own. */
export async function renderSheetSvg(file: DocumentFile, sheet: PlainSheet): Promise<SVGSVGElement> {
  const known = cachedSheetSvg(sheet);
  if (known) return known;
  const { path, contents } = file;
  if (!contents) throw new Error('Can only draw sheets of loaded files');
  await loadDrawingFonts(); // a picture of an earlier run needs them too
  const stored = contents.sheetSvgCache[sheet.id];
  const svg = (stored && readSvg(stored)) || drawSheet(path, contents, sheet);
  drawn.set(sheet, svg);
  // nobody waits for this: while a window reads all files, the cache is locked
  if (!stored) keepPicture(file, sheet.id, svg.outerHTML).catch(captureException);
  return cachedSheetSvg(sheet)!;
}

const readSvg = (markup: string): SVGSVGElement | null => new DOMParser().parseFromString(markup, 'text/html').querySelector('svg');

const keepPicture = (file: DocumentFile, sheetId: string, markup: string): Promise<void> =>
  file.updateCache((entry, save) => {
    if (!entry) return;
    entry.sheetSvgCache[sheetId] = markup;
    return save();
  });

function drawSheet(path: string, { partsList }: RepositoryContents, sheet: PlainSheet): SVGSVGElement {
  const { pageMetrics, sheetData, graphJson, figures } = sheet;
  const canvas = new SheetCanvas({ pageMetrics, sheetData, getMediaUrl: (hash) => mediaFileUrl(path, hash) });
  try {
    canvas.fromJSON(graphJson);
    canvas.runMigrations();
    for (const { id, label } of figures) canvas.getCell(id)!.label = label;
    for (const cell of canvas.nonFigureCells) {
      const part = cell.partId ? partsList.findPartById(cell.partId) : undefined;
      if (part) Object.assign(cell, { partName: part.name, partNumber: part.fullNumber });
    }
    return figureSvg(canvas);
  } finally {
    canvas.destroy();
  }
}

export interface QueuedPreview {
  readonly file: DocumentFile;
  readonly sheetIndex: number;
  readonly callback: (svg: SVGSVGElement) => void;
}

const PAUSE_MS = 10;

export class SheetSvgQueue {
  private queue: QueuedPreview[] = [];

  enqueue(file: DocumentFile, sheetIndex: number, callback: QueuedPreview['callback']): QueuedPreview {
    const preview = { file, sheetIndex, callback };
    this.queue.push(preview);
    void this.drawTask.perform();
    return preview;
  }

  /** Too late once it is being drawn. */
  remove(preview: QueuedPreview): void {
    this.queue = this.queue.filter((other) => other !== preview);
  }

  /** Drops further starts: it goes on until nothing waits. The pauses leave the page its turn. */
  private readonly drawTask = dropTask(async () => {
    await timeout(PAUSE_MS);
    for (let next = this.queue.shift(); next; next = this.queue.shift()) {
      const { file, sheetIndex, callback } = next;
      try {
        const sheet = file.contents?.figuresList.sheets[sheetIndex];
        if (sheet) callback(await renderSheetSvg(file, sheet));
      } catch (error) {
        captureException(error, { path: file.path, sheetIndex });
      }
      await timeout(PAUSE_MS);
    }
  });
}
