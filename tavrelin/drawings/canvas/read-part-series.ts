/** The parts of a document of any age, as services and screens take them over. */
import { entryFolders } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { readPartsFiles, type PartSeriesData } from '../figures/stored-parts.ts';

/** Parts not changed after `since` come without data. */
export async function readPartSeries(filesystem: Filesystem, since = -Infinity): Promise<PartSeriesData[]> {
  const hasOwnFiles = filesystem.getFiles().some(({ directory }) => directory === entryFolders.parts);
  const { seriesData, partsData } = hasOwnFiles
    ? await readPartsFiles(filesystem, (file) => file.getLastModified() >= since)
    : await migrateParts(filesystem);
  return seriesData.map((series) => ({
    ...series,
    parts: series.parts.map((id) => {
      const data = partsData.get(id);
      return data ? { id, data } : { id };
    }),
  }));
}

/** Needs a canvas, which few readers of parts have. */
const migrateParts = async (filesystem: Filesystem) => (await import('./migrate-parts.ts')).migratePartsToSeries(filesystem);
