/** The sheets in order, with the parts they show. Numbers of figures and groups of sheets follow from the order. */
import { cached, tracked } from '@glimmer/tracking';
import { isSameList } from '../../common/is-same-list.ts';
import { entryFolders, entryPaths } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { StoredDrawingsIndex } from '../cells/stored-drawings.ts';
import type { BaseFigure } from './base-figure.ts';
import type { BaseSheet } from './base-sheet.ts';
import type { PartsList } from './part-series.ts';
import type { Sheet } from './sheet.ts';

/** Neighbouring sheets that a figure group joins. They move together. Keeps its identity while it has the same sheets. */
export type SheetGroup<S extends BaseSheet = Sheet> = readonly S[];

interface FigurePlace {
  /** Among all figures. */
  readonly index: number;
  readonly group: readonly BaseFigure[];
  readonly groupIndex: number;
  readonly indexOfFigureGroup: number;
}

/** Read-only copies of drawings have one too. */
export class FiguresList<S extends BaseSheet = Sheet> {
  readonly partsList: Pick<PartsList, 'seriesList' | 'findPartById'>;
  @tracked private list: readonly S[] = [];
  private knownGroups: readonly SheetGroup<S>[] = [];

  constructor(partsList: FiguresList['partsList']) {
    this.partsList = partsList;
  }

  get sheets(): readonly S[] {
    return this.list;
  }
  loadSheets(sheets: readonly S[]): void {
    if (!isSameList(sheets, this.list)) this.list = sheets;
  }

  /** Sheet by sheet. */
  @cached
  get figures(): readonly S['figures'][number][] {
    return this.sheets.flatMap(({ figures }) => figures);
  }

  @cached
  private get places(): ReadonlyMap<BaseFigure, FigurePlace> {
    const indexes = new Map<BaseFigure, number>(this.figures.map((figure, index) => [figure, index]));
    const groups = [...Map.groupBy(indexes.keys(), ({ rootFigureId }) => rootFigureId).values()];
    return new Map(
      groups.flatMap((group, indexOfFigureGroup) =>
        group.map((figure, groupIndex) => [figure, { index: indexes.get(figure)!, group, groupIndex, indexOfFigureGroup }] as const),
      ),
    );
  }
  placeOf(figure: BaseFigure): FigurePlace {
    const place = this.places.get(figure);
    if (!place) throw new Error('Figure not in figures list');
    return place;
  }

  @cached
  get sheetGroups(): readonly SheetGroup<S>[] {
    const groups: S[][] = [];
    for (const sheet of this.sheets) {
      const [figure] = sheet.figures;
      if (figure && figure.groupIndex > 0 && groups.length) groups.at(-1)!.push(sheet);
      else groups.push([sheet]);
    }
    const kept = groups.map((group) => this.knownGroups.find((known) => isSameList(known, group)) ?? group);
    return isSameList(kept, this.knownGroups) ? this.knownGroups : (this.knownGroups = kept);
  }

  /** Deletes what belongs to no sheet of the list, unless one is or was damaged. The index lists the sheets to write: pass all but for a copy of a few. */
  writeToFilesystem(
    filesystem: Filesystem,
    sheets: readonly S[] = this.sheets,
    index: Omit<StoredDrawingsIndex, 'drawings'> = {},
    writeSheet = (sheet: S, target: Filesystem): void => sheet.writeToFilesystem(target),
  ): void {
    const paths = new Set(this.sheets.flatMap(({ filePaths }) => filePaths));
    const files = filesystem.getFiles();
    if (!this.sheets.some(({ damagedFile }) => damagedFile) && !files.some(({ directory }) => directory === entryFolders.damagedSheets))
      for (const file of files) if (file.path.startsWith(`${entryFolders.drawings}/`) && !paths.has(file.path)) file.delete();
    for (const sheet of sheets) writeSheet(sheet, filesystem);
    filesystem
      .createFile(entryPaths.drawings)
      .setJson({ drawings: sheets.map(({ indexPath }) => indexPath), ...index } satisfies StoredDrawingsIndex);
  }
}
