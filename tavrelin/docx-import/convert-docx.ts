/** Turns Word files into documents: for drafting, and for reviews, whose claims get their terms at once. Loaded when first needed. */
import type Owner from '@ember/owner';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { StatusMessage, SystemMessages } from '../common/status-message.ts';
import { initializeServicesManager } from '../document-services/session/services-manager.ts';
import type { ParagraphMap } from '../document-services/base/text-places.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import { docxImport, type DocxImportOptions } from './docx-import.ts';

export interface TagCreationOptions {
  readonly createAndTagTerms: boolean;
  readonly createAndTagParts: boolean;
}

/** `message` tells of a long conversion; the caller dismisses it. */
export interface ConvertedDocx {
  readonly blob: Blob;
  readonly paragraphMap: ParagraphMap;
  /** What the user should know of the result. */
  readonly notices: readonly string[];
  readonly message: StatusMessage | undefined;
}

export interface ConversionOptions {
  readonly owner: Owner;
  readonly systemMessage: SystemMessages;
  /** Absent: chemistry objects are converted later. */
  readonly chemistry?: { readonly isChemDrawJsEnabled: boolean };
  readonly tagCreationOptions?: TagCreationOptions | undefined;
  /** Shown during a long conversion. */
  readonly largeFileMessage?: string;
}

export async function convertDocxToQv(
  path: string,
  {
    owner,
    systemMessage,
    chemistry,
    tagCreationOptions,
    largeFileMessage = 'This file may take a while to process and convert. Please wait...',
  }: ConversionOptions,
): Promise<ConvertedDocx> {
  let message: StatusMessage | undefined;
  let shown = 0;
  const options: DocxImportOptions = {
    owner,
    onProgress: (percent) => {
      if (!message || percent < shown + 10) return;
      shown = Math.floor(percent);
      message = systemMessage.loading(`${largeFileMessage} ${shown}%`);
    },
    onLargeFileDetected: async () => {
      message = systemMessage.loading(largeFileMessage);
      await new Promise((painted) => setTimeout(painted, 1));
    },
    convertEmfToPng: (bytes, suffix) => shellBridge.invokeIpcCommand('convertEmfToPng', bytes, suffix),
    ...(tagCreationOptions && { tagCreationOptions }),
    ...(chemistry
      ? { ...chemistry, convertWithBiovia: (bytes) => shellBridge.invokeIpcCommand('convertWithBiovia', bytes) }
      : { deferLoadingChemObjects: true }),
  };
  try {
    return { ...(await docxImport.docxToQvBlob(path, options)), message };
  } catch (error) {
    message?.dismiss();
    throw error;
  }
}

export interface ReviewContent {
  readonly fs: ZipFilesystem;
  readonly message?: StatusMessage | undefined;
}

export async function convertDocxForReview(path: string, options: ConversionOptions): Promise<ReviewContent> {
  const { blob, paragraphMap, message } = await convertDocxToQv(path, options);
  try {
    const fs = new ZipFilesystem(await ZipArchive.open(new Uint8Array(await blob.arrayBuffer())));
    const services = await initializeServicesManager();
    try {
      await services.load(fs);
      const known = new Set(services.terms.terms);
      await docxImport.identifyAndCreateTerms(services);
      const added = services.terms.terms.filter((term) => !known.has(term));
      await services.tagging.tagThings({ tagRenderings: added.flatMap((term) => term.tagRenderings) });
      services.review.docxParagraphMap = paragraphMap;
      services.write(fs);
    } finally {
      await services.destroy();
    }
    return { fs, message };
  } catch (error) {
    message?.dismiss();
    throw error;
  }
}
