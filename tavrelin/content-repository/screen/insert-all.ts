/** Takes all that an area of a stored document shows over into the open one, and says so. */
import { isTermFieldId } from '../../document-services/base/field-ids.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { insertSheetGroups, insertTerms } from '../library/insertion.ts';
import type { SearchResult } from '../library/search-blocks.ts';
import type { DocumentFile } from '../library/stored-contents.ts';
import { figureOfHit } from './sheet-groups.ts';

/** During a search, takes only what was found. */
type InsertAll = (services: ServicesManager, file: DocumentFile, hits: readonly SearchResult[] | undefined) => Promise<string>;

const insertAllTerms: InsertAll = async (services, file, hits) => {
  const { terms } = file.contents!.termsList;
  const found = hits?.flatMap(({ locator: { fieldId } }) => terms.filter(({ id }) => isTermFieldId(fieldId) && fieldId === `term:${id}`));
  const { added, copiedDefinition } = await insertTerms(services, found ?? terms, file.path);
  return `${added.length + copiedDefinition.length} Term(s) added or updated.`;
};

const insertAllFigures: InsertAll = async (services, file, hits) => {
  const { figuresList, partsList } = file.contents!;
  const found = hits && new Set(hits.map((hit) => figureOfHit(file, hit)?.sheet));
  const sheets = figuresList.sheets.filter((sheet) => !found || found.has(sheet));
  const inserted = sheets.length ? (await insertSheetGroups(services, partsList, sheets, file.path)).sheets : [];
  return `${inserted.flatMap(({ figures }) => figures).length} Figure(s) added`;
};

export const insertAll: Partial<Record<string, InsertAll>> = { terms: insertAllTerms, figures: insertAllFigures };
