/** Records between reading sheet files and making live sheets of them. Reading is asynchronous; applying a record is one synchronous step. */
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { EditorsManager } from '../../document-services/base/editors-manager.ts';
import type { Filesystem, FilesystemFile } from '../../document-services/storage/filesystem.ts';
import type { PartsService } from '../figures/parts-service.ts';
import type { ReloadOptions } from '../../document-services/base/document-service.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { Figure } from '../figures/figure.ts';
import type { DescriptionMigrations, StoredSheet } from '../cells/stored-drawings.ts';

/** `filesystemId` is the id in the tree that was read, `loadedId` the one taken here; they differ for copies and old sheets. */
export interface LoadedSheet<F extends LoadedFigure = LoadedFigureWithEditors> {
  readonly filesystemId: string;
  readonly loadedId: string;
  readonly sheetJson: StoredSheet;
  readonly migrations: DescriptionMigrations;
  readonly figures: readonly F[];
}

/** Descriptions are HTML, brought up to date. */
export interface LoadedFigure {
  readonly filesystemId: string;
  readonly loadedId: string;
  readonly briefDescription: string;
  readonly detailedDescription: string;
}

export interface FigureEditors {
  readonly briefDescEditor: RichTextEditor;
  readonly detailedDescEditor: RichTextEditor;
}

export type LoadedFigureWithEditors = LoadedFigure & FigureEditors;

export interface SheetReload {
  readonly sheetId: string;
  readonly sheetJson: StoredSheet;
  /** Milliseconds, as `since`. */
  readonly sheetFileLastModified: number;
  readonly figures: readonly (ReloadedFigure | NewFigure)[];
}

/** A description that did not change is undefined and keeps its editor. */
export interface ReloadedFigure {
  readonly figure: Figure;
  readonly editors: { readonly [Description in 'briefDescription' | 'detailedDescription']: ReloadedDescription | undefined };
}

export interface ReloadedDescription {
  readonly editor: RichTextEditor;
  readonly html: string;
}

export interface NewFigure extends Pick<LoadedFigure, 'briefDescription' | 'detailedDescription'> {
  /** The figure's id. */
  readonly tagValue: string;
  readonly editors: FigureEditors;
}

type WithEditors = [
  filesystem: Filesystem,
  sheetFile: FilesystemFile,
  sheetIndex: number,
  isPageSizeA4: boolean,
  editorsManager: EditorsManager,
  getTaggables: () => readonly Taggable[],
  partsService: PartsService,
  drawingsService: DrawingsService,
];

export interface SheetLoaders {
  /** For read-only copies. */
  loadSheetFromFilesystem(
    filesystem: Filesystem,
    sheetFile: FilesystemFile,
    sheetIndex: number,
    isPageSizeA4: boolean,
  ): Promise<LoadedSheet<LoadedFigure>>;
  loadSheetWithEditors(...from: WithEditors): Promise<LoadedSheet>;
  /** With new ids. The caller maps the `rootFigureId` of the labels, since groups span sheets. */
  loadSheetAsCopy(...from: WithEditors): Promise<LoadedSheet>;
  /** One per file, in the given order. */
  prepareSheetsReload(
    filesystem: Filesystem,
    sheetFiles: readonly FilesystemFile[],
    figures: readonly Figure[],
    editorsManager: EditorsManager,
    options: ReloadOptions,
    getTaggables: () => readonly Taggable[],
    partsService: PartsService,
    drawingsService: DrawingsService,
  ): Promise<SheetReload[]>;
}
