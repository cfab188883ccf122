/** `drawings/index.json`: which sheets there are, and the settings of all drawings. */
import { captureException } from '../../common/report.ts';
import { entryFolders, entryPaths } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem, FilesystemFile } from '../../document-services/storage/filesystem.ts';
import { isRecord, readRecord } from '../../document-services/storage/stored-record.ts';
import type { FigureTagSettings } from '../../editor/figure-reference-text.ts';
import { drawingTextStyles } from '../cells/drawing-fonts.ts';
import type { StoredDrawingsIndex } from '../cells/stored-drawings.ts';

/**
 * Everything the stored index holds except the list of sheets. `Required` makes each setting
 * mandatory, so users of the result need no fallback of their own for a setting the file left out.
 */
export type DrawingSettings = Required<Omit<StoredDrawingsIndex, 'drawings'>>;

/**
 * Used whole or not at all: stored tag settings that lack a name do not get it from here.
 */
const figureTagSettings: FigureTagSettings = {
  prefix: 'FIG.',
  plural: 'FIGS.',
  connectorPhrase: 'and',
  useOxfordComma: true,
  rangeConnector: '-',
  rangeType: 'Connector',
};

/** For documents that store none. */
export const defaultDrawingSettings: DrawingSettings = { importedFiguresNeedReview: false, figureTagSettings, drawingTextStyles };

/** Files that the index names and nobody finds are reported and left out. */
export async function readDrawingsIndex(
  filesystem: Filesystem,
): Promise<{ readonly files: readonly FilesystemFile[]; readonly settings: DrawingSettings }> {
  const index = await readRecord(filesystem, entryPaths.drawings);
  // An empty object counts as nothing stored. With `figureTagSettings: {}` in the file, the
  // defaults are returned rather than settings without a prefix.
  const isFilled = (value: unknown): value is object => isRecord(value) && Object.keys(value).length > 0;
  // The settings fall back in different ways. Tag settings come either from the file or from the
  // defaults, while text styles are laid over the defaults one top-level name at a time, and
  // spreading `false` adds nothing. The review flag is on only for a stored `true`, not for other
  // truthy values.
  return {
    files: Array.isArray(index.drawings) ? listedFiles(filesystem, index.drawings) : unlistedFiles(filesystem),
    settings: {
      importedFiguresNeedReview: index.importedFiguresNeedReview === true,
      figureTagSettings: isFilled(index.figureTagSettings) ? (index.figureTagSettings as FigureTagSettings) : figureTagSettings,
      drawingTextStyles: { ...drawingTextStyles, ...(isFilled(index.drawingTextStyles) && index.drawingTextStyles) },
    },
  };
}

/**
 * The set drops repeated paths and keeps the order of first mention, so a list of a, b, a gives
 * the files a and b. An entry that is not a string is reported like a missing file.
 */
const listedFiles = (filesystem: Filesystem, paths: readonly unknown[]): FilesystemFile[] =>
  [...new Set(paths)].flatMap((path) => {
    const file = typeof path === 'string' ? filesystem.getFile(path) : null;
    if (!file) captureException('Sheet file not found', { path });
    return file ?? [];
  });

/** The next write would delete the sheets of a damaged index. */
function unlistedFiles(filesystem: Filesystem): FilesystemFile[] {
  // The sheets come in the order in which the filesystem lists them, as the order of the index is
  // not available here. Without any sheet file the result is empty and nothing is reported, as for
  // a document that has no drawings yet.
  const files = filesystem.getFiles().filter(({ directory, extension }) => directory === entryFolders.sheets && extension === 'json');
  if (files.length) captureException('Index without a list', { path: entryPaths.drawings });
  return files;
}
