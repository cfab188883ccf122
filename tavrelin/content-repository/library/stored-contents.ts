/** What the library knows of a stored document: plain records, as they lie in the cache, and read-only views of them. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { pause } from '../../common/in-steps.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import type { CaseData } from '../../document-services/base/stored-case-data.ts';
import type { ClaimsData } from '../../document-services/claims/stored-claims.ts';
import type { CompoundData, RGroupData, SequenceData, TermData } from '../../document-services/references/stored-reference-texts.ts';
import { sortTerms } from '../../document-services/references/term-order.ts';
import {
  readCaseData,
  readClaims,
  readCompounds,
  readRGroups,
  readSequences,
  readSpecSections,
  readStyles,
  readTerms,
} from '../../document-services/session/document-readers.ts';
import { isProxySectionEntry, type InlineSectionEntry } from '../../document-services/spec/stored-specification.ts';
import type { PageStyles } from '../../document-services/spec/stored-styles.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import { readPartSeries } from '../../drawings/canvas/read-part-series.ts';
import { loadSheetFromFilesystem, type LoadedSheet } from '../../drawings/canvas/sheet-loading.ts';
import type { FiguresList } from '../../drawings/figures/figures-list.ts';
import { PlainPartsList } from '../../drawings/figures/plain-parts-list.ts';
import { makeFiguresList, type PlainSheet } from '../../drawings/figures/plain-sheets.ts';
import { readDrawingsIndex } from '../../drawings/figures/stored-drawings-index.ts';
import type { StoredPart, StoredPartSeries } from '../../drawings/figures/stored-parts.ts';
import type { RepositoryFile } from '../repository-file.ts';
import type { SearchTexts } from './search-blocks.ts';
import { settleText } from './settle-text.ts';

/** Dates are texts, also in a record that was just read: the cache must not make a difference. */
type AsJson<Value> = Value extends Date
  ? string
  : Value extends readonly (infer Item)[]
    ? readonly AsJson<Item>[]
    : Value extends object
      ? { readonly [Key in keyof Value]: AsJson<Value[Key]> }
      : Value;

/** In this order of fields. */
export interface StoredContents {
  readonly caseData: CaseData;
  readonly terms: readonly AsJson<TermData>[];
  readonly rGroups: readonly AsJson<RGroupData>[];
  readonly sequences: readonly AsJson<SequenceData>[];
  readonly compounds: readonly AsJson<CompoundData>[];
  readonly parts: readonly (Omit<StoredPartSeries, 'parts'> & { readonly parts: readonly (StoredPart & { readonly id: string })[] })[];
  readonly claims: ClaimsData;
  readonly spec: readonly InlineSectionEntry[];
  readonly sheets: readonly LoadedSheet[];
  readonly styles: PageStyles;
  /** SVG text by sheet id; filled when a preview is first drawn. */
  readonly sheetSvgCache: Record<string, string>;
  /** Entries of earlier versions have none. */
  readonly indexedTexts?: SearchTexts;
}

export interface ContentRepositoryTerm extends Pick<TermData, 'id' | 'html' | 'definition' | 'plural' | 'isCustomPlural'> {
  /** The name with subscript and superscript only. */
  readonly richText: string;
}

/** Nothing here can be changed. */
export interface RepositoryContents extends Omit<StoredContents, 'terms' | 'parts' | 'sheets' | 'indexedTexts'> {
  /** In alphabetical order. */
  readonly termsList: { readonly terms: readonly ContentRepositoryTerm[] };
  readonly partsList: PlainPartsList;
  readonly figuresList: FiguresList<PlainSheet>;
  /** Once: the index keeps what it needs of them. */
  takeIndexedTexts(): SearchTexts | undefined;
}

export type DocumentFile = RepositoryFile<RepositoryContents, StoredContents>;

export async function readStoredContents(archive: ZipArchive): Promise<StoredContents> {
  const filesystem = new ZipFilesystem(archive);
  /** All readers together would hold up the window for a moment, at each of a thousand files. */
  const read = async <Data>(reader: (filesystem: Filesystem) => Promise<Data>): Promise<Data> => {
    await pause();
    return reader(filesystem);
  };
  const caseData = await read(readCaseData);
  const { termData } = await read(readTerms);
  const rGroups = await read(readRGroups);
  const { sequences } = await read(readSequences);
  const { compounds } = await read(readCompounds);
  const series = await read((files) => readPartSeries(files));
  const claims = await read(readClaims);
  const { sections } = await read(readSpecSections);
  const sheets: LoadedSheet[] = [];
  for (const [index, file] of (await read(readDrawingsIndex)).files.entries())
    sheets.push(await read((files) => loadSheetFromFilesystem(files, file, index, caseData.isPageSizeA4)));
  const settled = <Text extends { readonly html: string }>(text: Text): Text => ({ ...text, html: settleText(text.html) });
  return {
    caseData: { ...caseData, title: settleText(caseData.title) },
    ...asJson({ terms: termData, rGroups, sequences, compounds }),
    parts: series.map(({ parts, ...rest }) => ({ ...rest, parts: parts.flatMap(({ id, data }) => (data ? { id, ...data } : [])) })),
    claims: { ...claims, claims: claims.claims.map(settled) },
    spec: sections.flatMap((entry) => (isProxySectionEntry(entry) ? [] : settled(entry))),
    sheets: sheets.map(asStored),
    styles: await read(readStyles),
    sheetSvgCache: {},
  };
}

const asJson = <Value>(value: Value): AsJson<Value> => JSON.parse(JSON.stringify(value)) as AsJson<Value>;

const asStored = ({ sheetJson, figures, ...sheet }: LoadedSheet): LoadedSheet => ({
  ...sheet,
  sheetJson: { ...sheetJson, damagedFile: undefined }, // its bytes are no JSON, and nobody writes them back
  figures: figures.map(({ briefDescription, detailedDescription, ...figure }) => ({
    ...figure,
    briefDescription: settleText(briefDescription),
    detailedDescription: settleText(detailedDescription),
  })),
});

export function hydrateContents({ terms, parts, sheets, indexedTexts, ...contents }: StoredContents): RepositoryContents {
  let untaken = indexedTexts;
  const partsList = new PlainPartsList();
  partsList.load(parts.map(({ parts, ...series }) => ({ ...series, parts: parts.map(({ id, ...data }) => ({ id, data })) })));
  const named = terms.map((term): ContentRepositoryTerm => ({ ...term, richText: stripHtmlExceptSubSup(term.html) }));
  return {
    termsList: { terms: sortTerms(named) },
    partsList,
    figuresList: makeFiguresList(sheets, partsList, contents.caseData),
    ...contents,
    takeIndexedTexts() {
      const taken = untaken;
      untaken = undefined;
      return taken;
    },
  };
}
