/** What the document as a whole knows of its media. */
import type { dia } from '@joint/core';
import type { PictureData } from '../../drawings/cells/cell-attributes.ts';
import type { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import type { MediaService } from '../base/media-service.ts';
import { storeDataUrl } from '../base/migrate-images-to-media.ts';
import { findMediaEntries } from '../base/stored-media.ts';
import { entryFolders } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';

/** Media named in entries that no service reads, such as those of a later version: nobody else would keep them in the document. */
export async function findMediaOfOthers(filesystem: Filesystem, isRead: (path: string) => boolean): Promise<readonly string[]> {
  const media = findMediaEntries(filesystem, entryFolders.media);
  const others = filesystem.getFiles().filter(({ path, extension }) => ['json', 'html', 'xml'].includes(extension) && !isRead(path));
  if (!media.length || !others.length) return [];
  const texts = await Promise.all(others.map((file) => file.getText()));
  return media.map(({ hash }) => hash).filter((hash) => texts.some((text) => text.includes(hash)));
}

/** Older drawings carry the bytes of their pictures themselves. */
export async function migrateDrawnPictures(
  { sheets }: Pick<DrawingsService, 'sheets'>,
  media: Pick<MediaService, 'createMediaFile'>,
): Promise<void> {
  for (const { model } of sheets.flatMap(({ nonFigureCells }) => nonFigureCells))
    for (const name of ['imageData', 'originalImageData']) {
      const { href, ...picture }: PictureData = model.get(name) ?? {};
      const hash = href && (await storeDataUrl(href, media));
      if (hash) (model as dia.Cell).set(name, { ...picture, hash }, { dataMigration: true });
    }
}

/** For the report of media that this window does not see in use. */
export function describeDrawnMedia({ sheets, cellMediaHashes }: Pick<DrawingsService, 'sheets' | 'cellMediaHashes'>) {
  type Cells = (typeof sheets)[number]['cells'];
  const countPictures = (cells: Cells) =>
    cells.filter((cell) => cell.isElement && (cell.imageData?.hash || cell.originalImageData?.hash)).length;
  return {
    cellsPerFigure: sheets.map(({ figures }) => figures.map(({ cells }) => cells.length)),
    cellsPerSheet: sheets.map(({ cells }) => cells.length),
    mediaHashes: cellMediaHashes.length,
    mediaHashesPerFigure: sheets.map(({ figures }) => figures.map(({ mediaHashes }) => mediaHashes.length)),
    imageCellsPerFigure: sheets.map(({ figures }) => figures.map(({ cells }) => countPictures(cells))),
    imageCellsPerSheet: sheets.map(({ cells }) => countPictures(cells)),
  };
}
