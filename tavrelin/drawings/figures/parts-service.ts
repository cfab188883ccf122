/** The document's parts, in one series per figure group. */
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText, RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { Part } from './part.ts';
import type { PartSeries, PartsList } from './part-series.ts';
import type { AutoValue } from '../../document-services/base/auto-value.ts';
import type { DocumentService } from '../../document-services/base/document-service.ts';
import type { StoredPart } from './stored-parts.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';

/** A part whose name is rich text and whose mentions are tagged. */
export interface DocumentPart extends Part, TaggableObject {
  readonly tagType: 'drawingObject';
  readonly service: PartsService;
  readonly series: DocumentPartSeries;
  /** Holds the name. */
  readonly domContainer: RichTextContainer;
  readonly domContainers: readonly RichText[];
  readonly pluralManager: AutoValue;
  readonly pluralNameRichText: string;
  /** Plural and full number; empty without a plural. */
  readonly pluralReference: string;
  readonly isDestroyed: boolean;
  setAutoPlural(): void;
  setCustomPlural(html: string): void;
  loadFromJSON(record: StoredPart): void;
  withoutDirty<Result>(action: () => Result): Result;
}

export interface DocumentPartSeries extends PartSeries<DocumentPart> {
  readonly service: PartsService;
  restorePart(id: string, record: StoredPart, index?: number): DocumentPart;
  delete(): void;
  withoutDirty<Result>(action: () => Result): Result;
}

export interface PartsService extends DocumentService {
  readonly partsList: PartsList<DocumentPartSeries>;
  readonly seriesList: readonly DocumentPartSeries[];
  /** Series by series. */
  readonly parts: readonly DocumentPart[];
  readonly partGroupRoots: readonly DocumentPart[];
  /** Off-screen; holds the names. */
  readonly partsEditor: RichTextEditor;
  /** Parts that share their full number with another. */
  readonly duplicateNumberParts: readonly DocumentPart[];
  /** Those that share number and name. */
  readonly duplicateReferenceParts: readonly DocumentPart[];

  findPartById(id: string): DocumentPart | undefined;
  createSeries(index?: number): DocumentPartSeries;
  deleteSeries(series: DocumentPartSeries): void;
  reorderSeriesList(seriesList: readonly DocumentPartSeries[]): void;
  getTaggables(): readonly Taggable[];
  onPartDirty(part: DocumentPart, flags: ChangeFlags): void;
  setDirty(): void;
}
