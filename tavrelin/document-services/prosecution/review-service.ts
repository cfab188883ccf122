/** The reviewed Word file and the checks chosen for it. */
import { trackedObject } from '@ember/reactive/collections';
import type { ParagraphMap, ParagraphMapEntry } from '../base/text-places.ts';
import { entryPaths, reviewSourcePath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readRecord, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import { stored } from './stored-property.ts';
import { WholeService } from './whole-service.ts';

/** In stored order. */
export interface ValidationOptionValues {
  antecedentBasis: boolean;
  unsupportedConcepts: boolean;
  acronyms: boolean;
  formalities: boolean;
  partNameConsistency: boolean;
  profanities: boolean;
  /** Word list of the profanity check; may be empty. */
  profanityList: string;
  predictiveAnalytics: boolean;
}

/** What a new review checks. */
const defaultChecks = {
  antecedentBasis: true,
  unsupportedConcepts: true,
  acronyms: true,
  formalities: true,
  partNameConsistency: true,
  profanities: true,
  predictiveAnalytics: false,
};

/** Stored with every review: who switches all checks off keeps them off. */
const reviewMigrations = { setDefaults: true } as const;

/** Setting an option marks the document changed. */
export class ValidationOptions implements ValidationOptionValues {
  /**
   * The declare keyword matters: a real class field would be defined on the instance and hide the
   * accessor that stored puts on the prototype.
   */
  @stored declare antecedentBasis: boolean;
  @stored declare unsupportedConcepts: boolean;
  @stored declare acronyms: boolean;
  @stored declare formalities: boolean;
  @stored declare partNameConsistency: boolean;
  @stored declare profanities: boolean;
  @stored declare profanityList: string;
  @stored declare predictiveAnalytics: boolean;
  /**
   * The accessors made by stored look up values and setDirty by name, so neither can be renamed
   * here alone.
   */
  private readonly values: ValidationOptionValues;
  readonly setDirty: () => void;

  /**
   * A check missing from the record becomes false, so {} switches them all off. The defaults for a
   * new review come from takeOver, not from here. Unknown keys are dropped.
   */
  constructor(record: StoredRecord | Partial<ValidationOptionValues>, setDirty: () => void) {
    const { profanityList, ...checks } = record as StoredRecord;
    this.values = trackedObject({
      antecedentBasis: !!checks['antecedentBasis'],
      unsupportedConcepts: !!checks['unsupportedConcepts'],
      acronyms: !!checks['acronyms'],
      formalities: !!checks['formalities'],
      partNameConsistency: !!checks['partNameConsistency'],
      profanities: !!checks['profanities'],
      profanityList: storedText(profanityList),
      predictiveAnalytics: !!checks['predictiveAnalytics'],
    });
    this.setDirty = setDirty;
  }

  /**
   * JSON.stringify calls this by itself. Without it the options would be nested under a "values"
   * key, because the accessors are not own properties of the instance.
   */
  toJSON(): ValidationOptionValues {
    return { ...this.values };
  }
}

export interface ReviewServiceData {
  readonly sourceFile: Uint8Array | undefined;
  /** Extension in lower case with its dot: ".docx". */
  readonly sourceFileFormat: string | undefined;
  readonly validationOptions: ValidationOptionValues;
  readonly docxParagraphMap: ParagraphMap;
}

/** With its dot. It becomes part of a path. */
type FileFormat = `.${string}`;
/**
 * Only one dot followed by word characters passes: ".docx" does, while "docx", ".tar.gz" and
 * "../a" give undefined. So no separator gets into the path. Upper case is not converted.
 */
const asFormat = (value: unknown): FileFormat | undefined => (/^\.\w+$/.test(storedText(value)) ? (value as FileFormat) : undefined);

interface Values {
  sourceFile: Uint8Array | undefined;
  sourceFileFormat: string | undefined;
  docxParagraphMap: ParagraphMap;
  validationOptions: ValidationOptions;
}

/**
 * What read hands to takeOver. The values in the record are still unchecked.
 */
interface StoredReview {
  readonly review: StoredRecord;
  readonly sourceFile: Uint8Array | undefined;
}

/**
 * The options have no stored property here, because they change inside their own object, which
 * reports to the service through the callback from makeOptions.
 */
export class ReviewService extends WholeService<Values, StoredReview> {
  @stored declare sourceFile: Uint8Array | undefined;
  @stored declare sourceFileFormat: string | undefined;
  @stored declare docxParagraphMap: ParagraphMap;

  constructor() {
    // makeOptions needs "this", which exists only after super has returned, so the values start
    // incomplete and the next line adds the options, with every check off.
    super({ docxParagraphMap: [] } as unknown as Values);
    this.values.validationOptions = this.makeOptions({});
  }

  get validationOptions(): ValidationOptions {
    return this.values.validationOptions;
  }

  /** All of it at once, to carry it over a load. */
  get serviceData(): ReviewServiceData {
    // Only the options are copied. The file bytes and the paragraph map are handed on by
    // reference.
    const { sourceFile, sourceFileFormat, docxParagraphMap } = this;
    return { sourceFile, sourceFileFormat, validationOptions: this.validationOptions.toJSON(), docxParagraphMap };
  }
  set serviceData({ sourceFile, sourceFileFormat, validationOptions, docxParagraphMap = [] }: ReviewServiceData) {
    // This goes past the property setters, so one dirty event covers all four values. The options
    // object is replaced, and one held from before no longer changes what gets stored.
    Object.assign(this.values, { sourceFile, sourceFileFormat, docxParagraphMap, validationOptions: this.makeOptions(validationOptions) });
    this.setDirty();
  }

  writeToFilesystem(filesystem: Filesystem): void {
    const { sourceFileFormat, validationOptions, docxParagraphMap, sourceFile } = this;
    const index = { sourceFileFormat, validationOptions, docxParagraphMap, migrations: reviewMigrations };
    filesystem.createFile(entryPaths.reviewIndex).setJson(index);
    const format = asFormat(sourceFileFormat);
    // The bytes are written only together with a usable format, since read finds the file again by
    // the format in the index.
    if (sourceFile && format) filesystem.createFile(reviewSourcePath(format)).setArrayBuffer(sourceFile);
  }

  protected async read(filesystem: Filesystem): Promise<StoredReview> {
    const review = await readRecord(filesystem, entryPaths.reviewIndex);
    const format = asFormat(review['sourceFileFormat']);
    // All waiting happens here, so takeOver can replace the values in one go. Without a valid
    // format or a matching entry the source file is undefined.
    const file = format && filesystem.getFile(reviewSourcePath(format));
    return { review, sourceFile: file ? await file.getArrayBuffer() : undefined };
  }

  protected takeOver({ review, sourceFile }: StoredReview): void {
    const { validationOptions, migrations, docxParagraphMap } = review;
    const options = isRecord(validationOptions) ? validationOptions : {};
    // The defaults apply only if the record lacks the setDefaults mark and no option is truthy. So
    // {} gets them, { acronyms: true } stays as it is, and a marked record with all checks off
    // keeps them off.
    const isNew = !(isRecord(migrations) && migrations['setDefaults']) && !Object.values(options).some(Boolean);
    // Assigned to the values directly, so that loading does not mark the document changed.
    Object.assign(this.values, {
      sourceFile,
      sourceFileFormat: asFormat(review['sourceFileFormat']),
      docxParagraphMap: storedRecords<ParagraphMapEntry>(docxParagraphMap),
      validationOptions: this.makeOptions(isNew ? { ...options, ...defaultChecks } : options),
    });
  }

  private makeOptions(values: StoredRecord | Partial<ValidationOptionValues>): ValidationOptions {
    return new ValidationOptions(values, () => this.setDirty());
  }
}
