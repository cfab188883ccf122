/**
 * Reads sheet files with the descriptions of their figures. Reading is asynchronous; applying what was read is one synchronous step.
 * Older sheets had one figure each and texts without paragraph numbers: they are converted here.
 */
import { markParagraphsNumbered } from '../../common/text/mark-paragraphs-numbered.ts';
import { briefDescriptionPath, detailedDescriptionPath, entryPaths } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem, FilesystemFile } from '../../document-services/storage/filesystem.ts';
import { readFileRecord } from '../../document-services/storage/stored-record.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import { FigureLabelElement } from '../cells/graph-models.ts';
import { getPageMetrics, type PageMetrics } from '../cells/page-metrics.ts';
import {
  currentGraphVersion,
  descriptionMigrations,
  isElementJson,
  type DescriptionMigrations,
  type StoredCell,
  type StoredGraph,
  type StoredSheet,
} from '../cells/stored-drawings.ts';
import type { OldCell } from './graph-migrations.ts';
import { figureLabelSize, placeAtBottomCentre } from './sheet-canvas.ts';

/** A damaged file tells nothing: it shows an empty figure and stays on the disk. */
interface ReadSheet extends StoredSheet {
  readonly damagedFile?: Uint8Array | undefined;
}

/** `filesystemId` is the id in the tree that was read, `loadedId` the one taken here; they differ for copies and old sheets. */
export interface LoadedSheet {
  readonly filesystemId: string;
  readonly loadedId: string;
  readonly sheetJson: ReadSheet;
  readonly migrations: DescriptionMigrations;
  readonly figures: readonly LoadedFigure[];
}

/** Descriptions are HTML, brought up to date. */
export interface LoadedFigure {
  readonly filesystemId: string;
  readonly loadedId: string;
  readonly briefDescription: string;
  readonly detailedDescription: string;
}

export const needsBriefDescriptionMigration = ({ paragraphNumbers, briefDescriptionFigureTag }: DescriptionMigrations): boolean =>
  !paragraphNumbers || !briefDescriptionFigureTag;
export const needsDetailedDescriptionMigration = ({ paragraphNumbers }: DescriptionMigrations): boolean => !paragraphNumbers;

export async function loadSheetFromFilesystem(
  filesystem: Filesystem,
  sheetFile: FilesystemFile,
  sheetIndex: number,
  isPageSizeA4: boolean,
): Promise<LoadedSheet> {
  const stored = await readSheet(sheetFile);
  const { migrations = {} } = stored;
  const cells = readPartFields(filesystem, stored.drawingData?.cells ?? []);
  const sheetJson = { ...stored, ...(stored.drawingData && { drawingData: { ...stored.drawingData, cells } }) };
  const { figures: order } = stored;
  if (!order) return readSheetOfOneFigure(filesystem, sheetFile, sheetIndex, sheetJson, isPageSizeA4);

  const ids = cells.filter(isFigureLabel).map(({ id }) => id);
  const figures: LoadedFigure[] = [];
  for (const [index, id] of ids.entries()) {
    const brief = await readHtml(filesystem, briefDescriptionPath(id));
    const detailed = await readHtml(filesystem, detailedDescriptionPath(id));
    figures.push(loadedFigure(id, index, brief, detailed, migrations));
  }
  figures.sort((a, b) => order.indexOf(a.loadedId) - order.indexOf(b.loadedId)); // one that is not listed comes first
  const id = sheetFile.basename;
  return { filesystemId: id, loadedId: id, sheetJson, migrations, figures };
}

/** With new ids. The caller maps the `rootFigureId` of the labels, since groups span sheets. */
export async function loadSheetAsCopy(...from: Parameters<typeof loadSheetFromFilesystem>): Promise<LoadedSheet> {
  const loaded = await loadSheetFromFilesystem(...from);
  const figures = loaded.figures.map((figure) => ({ ...figure, loadedId: crypto.randomUUID() }));
  const { cells = [], ...graph } = loaded.sheetJson.drawingData ?? {};
  const newIds = new Map<unknown, string>(cells.map(({ id }) => [id, crypto.randomUUID()]));
  for (const { filesystemId, loadedId } of figures) newIds.set(filesystemId, loadedId);
  const renamed = <Target extends object>(target: Target, name: keyof Target): Target =>
    newIds.has(target[name]) ? { ...target, [name]: newIds.get(target[name]) } : target;
  const copies = cells.map((cell) => {
    const copy: OldCell = renamed(renamed({ ...cell } as OldCell, 'id'), 'figureId');
    for (const end of ['source', 'target']) if (copy[end]) copy[end] = renamed(copy[end], 'id');
    return copy as StoredCell;
  });
  const drawingData = { ...graph, cells: copies };
  const sheetJson = { ...loaded.sheetJson, drawingData, figures: figures.map(({ loadedId }) => loadedId), damagedFile: undefined };
  return { ...loaded, loadedId: crypto.randomUUID(), sheetJson, figures };
}

/** What another window has written since. A figure that is not here yet has all of its texts. */
export interface SheetReload {
  readonly sheetId: string;
  readonly sheetJson: ReadSheet;
  /** Milliseconds, as `since`. */
  readonly sheetFileLastModified: number;
  readonly figures: readonly ReloadedFigure[];
}

/** A description that did not change is undefined and keeps its text. */
export interface ReloadedFigure {
  readonly id: string;
  readonly briefDescription: string | undefined;
  readonly detailedDescription: string | undefined;
}

/** One per file, in the given order. */
export function prepareSheetsReload(
  filesystem: Filesystem,
  sheetFiles: readonly FilesystemFile[],
  knownFigures: readonly { readonly id: string }[],
  { since }: { readonly since?: number } = {},
): Promise<SheetReload[]> {
  const known = new Set(knownFigures.map(({ id }) => id));
  const readChanged = async (path: string, isKnown: boolean) => {
    const file = filesystem.getFile(path);
    const isUnchanged = isKnown && file && since !== undefined && file.getLastModified() < since;
    return isUnchanged ? undefined : ((await file?.getHtml()) ?? '');
  };
  return Promise.all(
    sheetFiles.map(async (file) => {
      const sheetJson = await readSheet(file);
      const { figures: order = [], drawingData } = sheetJson;
      const labels = (drawingData?.cells ?? []).filter(isFigureLabel);
      const ids = labels.map(({ id }) => id).sort((a, b) => order.indexOf(a) - order.indexOf(b));
      const figures = ids.map(async (id) => ({
        id,
        briefDescription: await readChanged(briefDescriptionPath(id), known.has(id)),
        detailedDescription: await readChanged(detailedDescriptionPath(id), known.has(id)),
      }));
      return { sheetId: file.basename, sheetJson, sheetFileLastModified: file.getLastModified(), figures: await Promise.all(figures) };
    }),
  );
}

const emptySheet: StoredSheet = {
  figures: [],
  drawingData: { cells: [], qvVersion: currentGraphVersion },
  migrations: descriptionMigrations,
};

/** The rest of the document opens beside a damaged one. Where the label of a figure is lost, all cells belong to one figure. */
async function readSheet(file: FilesystemFile): Promise<ReadSheet> {
  const record: ReadSheet | null = await readFileRecord(file);
  const stored = record && Object.keys(record).length ? record : { ...emptySheet, damagedFile: await file.getArrayBuffer() };
  const { figures, drawingData: graph } = stored;
  if (!figures || graph?.cells?.some(isFigureLabel)) return stored;
  const [figureId = file.basename] = figures; // the same in every window
  return { ...stored, drawingData: addLabel(graph, figureId, getPageMetrics(false, stored.isLandscape ?? false)), figures: [figureId] };
}

const isFigureLabel = (cell: StoredCell): boolean => isElementJson(cell) && cell.shape === 'figureLabel';

function addLabel(graph: StoredGraph | undefined, figureId: string, page: PageMetrics): StoredGraph {
  const label = new FigureLabelElement({ id: figureId, size: figureLabelSize() } as object);
  placeAtBottomCentre(label, page);
  const cells = (graph?.cells ?? []).map((cell) => ({ ...cell, figureId }));
  return { ...graph, cells: [...cells, label.toJSON()] };
}

const readHtml = async (filesystem: Filesystem, path: string): Promise<string> => (await filesystem.getFile(path)?.getHtml()) ?? '';

const loadedFigure = (id: string, index: number, brief: string, detailed: string, migrations: DescriptionMigrations): LoadedFigure => ({
  filesystemId: id,
  loadedId: id,
  briefDescription: migrateBriefDescription(id, index, brief, migrations),
  detailedDescription: needsDetailedDescriptionMigration(migrations) ? change(detailed, markParagraphsNumbered) : detailed,
});

/** Its file lies in the folder of its figure, whose label was not drawn yet. */
async function readSheetOfOneFigure(
  filesystem: Filesystem,
  { directory, path }: FilesystemFile,
  sheetIndex: number,
  stored: StoredSheet,
  isPageSizeA4: boolean,
): Promise<LoadedSheet> {
  const figureId = path.split('/')[1]!;
  const drawingData = addLabel(stored.drawingData, figureId, getPageMetrics(isPageSizeA4, stored.isLandscape ?? false));
  const { migrations = {} } = stored;
  const brief = await readHtml(filesystem, `${directory}/brief-description.html`);
  const detailed = await readHtml(filesystem, `${directory}/detailed-description.html`);
  return {
    filesystemId: figureId,
    loadedId: crypto.randomUUID(),
    sheetJson: { ...stored, drawingData },
    migrations,
    figures: [loadedFigure(figureId, sheetIndex, brief, detailed, migrations)],
  };
}

/** Before parts had files of their own, cells held their names and numbers. */
function readPartFields(filesystem: Filesystem, cells: readonly StoredCell[]): readonly StoredCell[] {
  const hasOldParts = filesystem.getFile(entryPaths.drawings) !== null && filesystem.getFile(entryPaths.parts) === null;
  return cells.map((cell) => {
    const { isNumbered, objectID, hasName } = cell as OldCell;
    const rest = Object.fromEntries(Object.entries(cell).filter(([name]) => !partFields.includes(name))) as OldCell;
    if (hasOldParts && isNumbered) {
      rest['partId'] = objectID;
      if (!hasName) delete rest['label'];
    }
    return rest as StoredCell;
  });
}
const partFields = ['isNumbered', 'objectID', 'hasName', 'name', 'pluralName', 'order'];

function migrateBriefDescription(figureId: string, index: number, html: string, migrations: DescriptionMigrations): string {
  if (!needsBriefDescriptionMigration(migrations)) return html;
  return change(html, (body) => {
    if (!migrations.paragraphNumbers) markParagraphsNumbered(body);
    if (!migrations.briefDescriptionFigureTag)
      (body.querySelector('p') ?? body).prepend(createTagSpan('figure', figureId, `FIG. ${index + 1}`), ' ');
  });
}

function change(html: string, run: (body: HTMLElement) => void): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  run(body);
  return body.innerHTML;
}
