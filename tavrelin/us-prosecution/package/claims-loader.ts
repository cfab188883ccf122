/** Brings the most recent claims of the application into the package, from a Word file or a PDF. */
import type { ServiceUrls } from '../../../lib/service-interfaces/service-urls.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { textParagraph } from '../../common/text/html-text.ts';
import { DOCX_MIME_TYPE, PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { FILE_MS } from '../../common/outside/patient-fetch.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { UsageEvent } from '../../common/outside/usage-event.ts';
import { Docx } from '../../docx-library/docx.ts';
import { claimsListHtml, getClaimsDocxFromPdf, importClaimsFromDocx } from '../claims-import.ts';
import { orNull } from './outside-services.ts';
import { PackageBuilderError, telling } from './package-builder-error.ts';
import type { Package } from './package.ts';

const NO_CLAIMS =
  'We were unable to extract claims from this document. The full text of the document is below. Please ensure claims follow standard formatting (e.g., "Claim 1." or "1." followed by claim text on the same line)';

export interface ClaimsLoaderOptions {
  readonly fetch: typeof globalThis.fetch;
  readonly urls: ServiceUrls;
  readonly messages: SystemMessages;
  readonly isChemDrawJsEnabled: boolean;
  readonly trackEvent: (event: UsageEvent) => void;
}

export class ClaimsLoader {
  private readonly package: Package;
  private readonly options: ClaimsLoaderOptions;

  constructor(responsePackage: Package, options: ClaimsLoaderOptions) {
    this.package = responsePackage;
    this.options = options;
  }

  async loadFromDocx(source: Blob | Uint8Array): Promise<void> {
    const name = source instanceof File && source.name ? source.name : 'The provided file';
    const file = source instanceof Blob ? source : new Blob([source as BlobPart]);
    const bytes = new Uint8Array(await file.arrayBuffer());
    const { services, sourceFiles } = this.package;
    try {
      await checkWordFile(bytes, name);
      await telling(`Sorry, we could not parse ${name}. Please contact Kelvo support.`, () =>
        services.inTurn(async () => {
          const { isChemDrawJsEnabled, trackEvent } = this.options;
          await importClaimsFromDocx(file, services, { forRollover: true, isChemDrawJsEnabled }, trackEvent);
          services.prosecutionPackage.claimsHtml = services.claims.claims.length
            ? claimsListHtml(services.claims.claims)
            : await this.readWholeText(bytes);
        }),
      );
      sourceFiles.claimsDocx = bytes;
    } catch (error) {
      sourceFiles.claimsDocx = null;
      throw error;
    }
  }

  /** The user finds the claims in it. */
  private async readWholeText(bytes: Uint8Array): Promise<string> {
    const docx = await Docx.fromZipBuffer(bytes);
    this.options.messages.error(NO_CLAIMS);
    return docx
      .getVisibleParagraphs()
      .map((paragraph) => textParagraph(docx.text(paragraph)))
      .join('');
  }

  /** The server reads the text of the PDF. */
  async loadFromPdf(source: Blob | Uint8Array): Promise<void> {
    const { flatApplicationNumber: appNum, sourceFiles } = this.package;
    const file = source instanceof Blob ? source : new Blob([source as BlobPart], { type: PDF_MIME_TYPE });
    await telling('Something went wrong trying to parse the claims from a pdf.', async () => {
      const docx = await getClaimsDocxFromPdf(file, this.options, { ocrUrl: this.options.urls.ocrClaims, appNum });
      sourceFiles.claimsPdf = new Uint8Array(await file.arrayBuffer());
      await this.loadFromDocx(docx);
    });
  }

  /** From the first address that answers. */
  async fetchAndLoad(): Promise<void> {
    for (const address of this.package.packageService.claimsDocUrls) {
      const isDocx = /docx$/i.test(address);
      if (!isDocx && !/pdf$/i.test(address)) continue;
      const request = { headers: { Accept: isDocx ? DOCX_MIME_TYPE : PDF_MIME_TYPE }, signal: AbortSignal.timeout(FILE_MS) };
      const answer = await orNull(this.options.fetch(address, request), { address });
      if (!answer?.ok) continue;
      const file = await answer.blob();
      return isDocx ? this.loadFromDocx(file) : this.loadFromPdf(file);
    }
    throw new PackageBuilderError('Something went wrong trying to fetch the claims.');
  }
}

/** Nobody has to hear of a file that is none of Word's. */
async function checkWordFile(bytes: Uint8Array, name: string): Promise<void> {
  const fail = (displayMessage: string) => {
    throw new PackageBuilderError(displayMessage, { report: false });
  };
  const oldFormat = `${name} is in the old .doc format. Please open the file in Word and 'Save As...' in the .docx file format.`;
  const notWord = `${name} is not a valid Word document. Please upload a valid .docx file.`;
  const zip = await ZipArchive.open(bytes).catch(() => undefined);
  if (!zip) return fail(/\.doc$/i.test(name) ? oldFormat : notWord);
  await Docx.loadFromZipFile(zip).catch(() => fail(notWord));
}
