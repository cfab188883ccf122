/** Takes terms and drawings of a stored document over into the open one, with their media and parts. */
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { MediaService } from '../../document-services/base/media-service.ts';
import type { StoredMediaIndex } from '../../document-services/base/stored-media.ts';
import type { Term } from '../../document-services/references/term.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { mediaIndexPath, mediaOriginalPath } from '../../document-services/storage/entry-paths.ts';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import { collectMediaHashes } from '../../drawings/figures/base-figure.ts';
import type { PlainPartsList } from '../../drawings/figures/plain-parts-list.ts';
import type { PlainSheet } from '../../drawings/figures/plain-sheets.ts';
import { writeSheetGroupsToFilesystem } from '../../drawings/figures/sheet-copies.ts';
import type { Sheet } from '../../drawings/figures/sheet.ts';
import type { ContentRepositoryTerm } from './stored-contents.ts';

export interface InsertedTerms {
  readonly added: readonly ContentRepositoryTerm[];
  /** Gave its definition to a term that had none. */
  readonly copiedDefinition: readonly ContentRepositoryTerm[];
  readonly ignored: readonly ContentRepositoryTerm[];
}

export interface InsertedSheets {
  readonly sheets: readonly Sheet[];
  /** Place among the document's sheet groups. */
  readonly index: number;
}

/** What the stored document lacks is reported and left out. */
export async function copyMediaFiles(
  { media }: { readonly media: Pick<MediaService, 'createMediaFile'> },
  hashes: readonly string[],
  storedDocumentPath: string,
): Promise<void> {
  if (!hashes.length) return;
  const archive = await ZipArchive.open(await shellBridge.system.files.promises.readFile(storedDocumentPath));
  for (const hash of new Set(hashes))
    try {
      const { contentType, filename } = JSON.parse(await archive.file(mediaIndexPath(hash))!.text()) as StoredMediaIndex;
      const bytes = await archive.file(mediaOriginalPath(hash))!.bytes();
      await media.createMediaFile(new File([bytes], filename, { type: contentType }));
    } catch (error) {
      captureException(error, { hash });
    }
}

export async function insertTerms(
  services: ServicesManager,
  terms: readonly ContentRepositoryTerm[],
  storedDocumentPath: string,
): Promise<InsertedTerms> {
  const hashes = terms.flatMap(({ definition }) => collectMediaHashes(definition));
  await copyMediaFiles(services, hashes, storedDocumentPath);
  return services.inTurn(async () => {
    const results = { added: [], copiedDefinition: [], ignored: [] } as { [Name in keyof InsertedTerms]: ContentRepositoryTerm[] };
    const changed: Term[] = [];
    for (const term of terms) {
      const known = services.terms.getTerm(term.html);
      if (known && (known.hasDefinition || isEmptyHtml(term.definition))) results.ignored.push(term);
      else if (known) {
        known.definition = term.definition;
        results.copiedDefinition.push(term);
        changed.push(known);
      } else {
        const { html, definition, plural, isCustomPlural } = term;
        changed.push(services.terms.addTerm(html, { definition, plural: isCustomPlural ? plural : undefined }));
        results.added.push(term);
      }
    }
    for (const term of changed) term.cleanTags(); // they name the terms of the other document
    await services.tagging.tagThings({ tagRenderings: changed.flatMap(({ tagRenderings }) => tagRenderings) });
    return results;
  });
}

/** Whole sheet groups, at the end unless a figure's number is given; "0" is the beginning. */
export async function insertSheetGroups(
  services: ServicesManager,
  partsList: PlainPartsList,
  sheets: readonly PlainSheet[],
  storedDocumentPath: string,
  afterFigureNumber?: string,
): Promise<InsertedSheets> {
  const copies = new MemoryFilesystem();
  const { mediaHashes } = writeSheetGroupsToFilesystem(sheets, partsList, copies);
  await copyMediaFiles(services, mediaHashes, storedDocumentPath);
  return services.inTurn(async () => {
    const { drawings } = services;
    const before = drawings.sheetGroups;
    const after = drawings.figures.find(({ fullNumber }) => fullNumber === afterFigureNumber);
    const index = afterFigureNumber === '0' ? 0 : after ? before.indexOf(after.sheet.sheetGroup) + 1 : before.length;
    await services.merge(copies);
    const added = drawings.sheetGroups.filter((group) => !before.includes(group));
    drawings.reorderSheetGroups([...before.slice(0, index), ...added, ...before.slice(index)]);
    return { sheets: added.flat(), index };
  });
}
