/**
 * The functions that read a document's entries into plain records. They only read, bring older forms up to date and fill in what is missing.
 * The document services load through them, and so do screens that look into documents without opening them.
 */
import type { Filesystem, FilesystemFile } from '../storage/filesystem.ts';
import type { CaseData } from '../base/stored-case-data.ts';
import type { ClaimReferenceWordings, ClaimsData, TransformationTemplates } from '../claims/stored-claims.ts';
import type { CompoundData, RGroupData, SequenceData, StoredSequencesIndex, TermData } from '../references/stored-reference-texts.ts';
import type { SectionEntry, SpecSectionsData, StaticSectionsData } from '../spec/stored-specification.ts';
import type { PageStyles } from '../spec/stored-styles.ts';

type Read<Result> = (filesystem: Filesystem) => Promise<Result>;

export interface DocumentReaders {
  readCaseData: Read<CaseData>;
  /** Without conversions, for reloads. */
  readClaimsIndex: Read<ClaimsData>;
  readClaims(filesystem: Filesystem, options?: { readonly migrateSuggestionAuthorsTo?: { readonly uuid: string } }): Promise<ClaimsData>;
  readTransformationTemplates: Read<TransformationTemplates>;
  readClaimTagTemplates: Read<ClaimReferenceWordings | null>;
  readCompounds: Read<{ readonly prefix: string; readonly compounds: readonly CompoundData[] }>;
  readRGroups: Read<readonly RGroupData[]>;
  readSequences: Read<Omit<StoredSequencesIndex, 'sequences'> & { readonly sequences: readonly SequenceData[] }>;
  /** Without conversions, for reloads. */
  readTermFiles: Read<readonly TermData[]>;
  readTerms: Read<{ readonly termData: readonly TermData[]; readonly didMigrateDefinitionTemplates: boolean }>;
  findMediaEntries(filesystem: Filesystem, folder: string): Promise<readonly MediaEntry[]>;
  /** Without conversions, for reloads. */
  readSpecSectionEntries: Read<readonly SectionEntry[]>;
  readSpecSections: Read<SpecSectionsData>;
  /** The Word header and footer decide whether the defaults have page numbers. */
  readStaticSections(
    filesystem: Filesystem,
    styles: { readonly headerXml?: string; readonly footerXml?: string },
  ): Promise<StaticSectionsData>;
  readStyles: Read<PageStyles>;
}

/** `media/<hash>/index.json`, written once and never changed. */
export interface StoredMediaIndex {
  readonly contentType: string;
  readonly filename: string;
}

export interface MediaEntry {
  readonly hash: string;
  readonly indexFile: FilesystemFile;
  readonly originalFile: FilesystemFile;
}
