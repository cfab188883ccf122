/** Copying sheets with all they need into another file tree: to duplicate, export and drag them, and for the drafting library. */
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import { TagRendering } from '../../document-services/base/tag-rendering.ts';
import type { Term } from '../../document-services/references/term.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { readContent } from '../../editor/fields/copy-content.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { BaseSheet } from './base-sheet.ts';
import { keepingNumbers } from './part-group.ts';
import type { PartSeries, PartsList } from './part-series.ts';
import { clonePartsList } from './plain-parts-list.ts';
import type { Sheet } from './sheet.ts';

export interface CopySheetsOptions {
  /** Otherwise parts of other figure groups that the cells show move into the copied series. */
  readonly ignoreExternalParts?: boolean;
}

/** What was written; whole sheet groups, so it can be more than was asked for. */
export interface CopiedSheets {
  readonly sheetIDs: readonly string[];
  readonly partIDs: readonly string[];
  readonly mediaHashes: readonly string[];
}

/** Gathers the objects that are tagged in the tracked texts, each once. */
export class TaggedObjectsCollector {
  readonly domContainers: RichText[] = [];
  readonly tagRenderings: readonly Taggable[];

  constructor(tagRenderings: readonly Taggable[]) {
    this.tagRenderings = tagRenderings.filter(({ name }) => name === 'default');
  }

  trackTags(container: RichText): void {
    this.domContainers.push(container);
  }

  collectObjects(type: TagType): readonly TaggableObject[] {
    const tags = this.domContainers.flatMap(({ tags }) => tags).filter(({ tagData }) => tagData.type === type);
    const values = new Set(tags.map(({ tagData }) => tagData.value));
    return Array.from(values, (value) =>
      this.tagRenderings.find(({ tagType, tagValue }) => tagType === type && tagValue === value),
    ).flatMap((rendering) => (rendering instanceof TagRendering ? (rendering.taggableObject as TaggableObject) : []));
  }
}

const widen = <S extends BaseSheet>(sheets: readonly S[]): readonly S[] => [...new Set(sheets.flatMap((sheet) => sheet.sheetGroup as S[]))];

/** Sheets with their parts. The document's own parts stay as they are. */
export function writeSheetGroupsToFilesystem(
  sheets: readonly BaseSheet[],
  partsList: Pick<PartsList, 'seriesList'>,
  target: Filesystem,
  { ignoreExternalParts = false }: CopySheetsOptions = {},
): CopiedSheets {
  const whole = widen(sheets);
  const figures = whole.flatMap((sheet) => sheet.figures);
  const copy = clonePartsList(partsList.seriesList);
  const series = new Set(figures.flatMap((figure): PartSeries[] => [figure.getPartSeries(copy)].filter((own) => own !== undefined)));
  if (!ignoreExternalParts)
    for (const figure of figures)
      for (const { partId } of figure.cells) {
        const part = partId ? copy.findPartById(partId) : undefined;
        const own = figure.getPartSeries(copy);
        if (!part || !own || series.has(part.series)) continue;
        const { group } = part;
        keepingNumbers(group.parts, own, () => group.moveTo(own));
      }
  copy.writeToFilesystem(target, [...series]);
  whole[0]?.figuresList.writeToFilesystem(target, whole);
  return {
    sheetIDs: whole.map(({ id }) => id),
    partIDs: [...series].flatMap(({ parts }) => parts.map(({ id }) => id)),
    mediaHashes: [...new Set(figures.flatMap(({ mediaHashes }) => mediaHashes))],
  };
}

/** Also the terms and media they use. */
export function copySheetsToFilesystem(
  { parts, tagging, terms, media }: Pick<DrawingDocument, 'parts' | 'tagging' | 'terms' | 'media'>,
  sheets: readonly Sheet[],
  target: Filesystem,
  options?: CopySheetsOptions,
): void {
  const { partIDs, mediaHashes } = writeSheetGroupsToFilesystem(sheets, parts.partsList, target, options);
  // comments and changes belong to one text: merged into the same document, they would leave it for the copy
  for (const figure of widen(sheets).flatMap(({ figures }) => figures)) {
    target.createFile(figure.briefDescriptionPath).setHtml(readContent(figure.briefDescriptionText.content).innerHTML);
    target.createFile(figure.detailedDescriptionPath).setHtml(readContent(figure.detailedDescriptionText.content).innerHTML);
  }
  const collector = new TaggedObjectsCollector(tagging.tagRenderings);
  for (const sheet of widen(sheets)) sheet.trackTags(collector);
  for (const id of partIDs) for (const text of parts.findPartById(id)?.domContainers ?? []) collector.trackTags(text);
  const references = collector.collectObjects('term') as readonly Term[];
  const hashes = references.flatMap(({ domContainers }) => domContainers.flatMap(({ mediaFilesInUse }) => mediaFilesInUse));
  terms.writeToFilesystem(target, { references });
  media.writeMediaFilesToFilesystem(target, [...new Set([...mediaHashes, ...hashes])]);
}
