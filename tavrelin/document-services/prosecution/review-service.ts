/** The reviewed Word file and the checks chosen for it. */
import type { DocumentService } from '../base/document-service.ts';
import type { ParagraphMap } from '../base/text-places.ts';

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

/** Setting an option marks the document changed. */
export interface ValidationOptions extends ValidationOptionValues {
  toJSON(): ValidationOptionValues;
}

export interface ReviewServiceData {
  readonly sourceFile: Uint8Array | undefined;
  /** Extension in lower case with its dot: ".docx". */
  readonly sourceFileFormat: string | undefined;
  readonly validationOptions: ValidationOptionValues;
  readonly docxParagraphMap: ParagraphMap;
}

export interface ReviewService extends DocumentService {
  sourceFile: Uint8Array | undefined;
  sourceFileFormat: string | undefined;
  docxParagraphMap: ParagraphMap;
  readonly validationOptions: ValidationOptions;
  /** All of it at once, to carry it over a load. */
  serviceData: ReviewServiceData;
  setDirty(): void;
}
