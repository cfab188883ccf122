/** Reads the claims of a Word file into a document of their own, with their formulas and pictures. */
import { HiddenChemdrawEditor } from '../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { Author } from '../common/author.ts';
import shellBridge from '../common/shell-bridge.ts';
import { getMissingContentHandlers } from '../docx-import/missing-content.ts';
import { QvZipFlex } from '../docx-import/qv-zip-flex.ts';
import { QvClaimset } from '../docx-import/zip-claimset.ts';
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';

export interface WordClaimsOptions {
  readonly isChemDrawJsEnabled: boolean;
  /** Changes of the file stay changes. */
  readonly trackChanges: boolean;
  readonly treatDeletionsAsEmpty?: boolean;
  /** Before the claims are read. */
  readonly prepare?: (document: DecoratedDocx, authors: Author[]) => Promise<void>;
  readonly trackEvent?: (event: { readonly event: string }) => void;
}

export async function readWordClaims(
  file: Blob,
  { isChemDrawJsEnabled, trackChanges, treatDeletionsAsEmpty = true, prepare, trackEvent }: WordClaimsOptions,
): Promise<{ readonly zip: QvZipFlex; readonly claimset: QvClaimset }> {
  const docxZip = await DocxZip.loadFromZip(await ZipArchive.open(new Uint8Array(await file.arrayBuffer())));
  const document = new DecoratedDocx(docxZip.docx, { treatDeletionsAsEmpty });
  const zip = await QvZipFlex.new();
  await prepare?.(document, (await zip.getAuthorsManager()).authors);
  const kit = new HiddenChemdrawEditor(trackEvent);
  try {
    const handlers = getMissingContentHandlers(docxZip, {
      ...(isChemDrawJsEnabled && { getChemDrawEditor: () => kit.load() }),
      convertWithBiovia: (bytes) => shellBridge.invokeIpcCommand('convertWithBiovia', bytes),
      convertEmfToPng: (bytes, suffix) => shellBridge.invokeIpcCommand('convertEmfToPng', bytes, suffix),
    });
    const options = { withClaimTags: false, skipMissingClaims: false, trackChanges };
    const { claimset } = await QvClaimset.fromDocx(zip, document, undefined, handlers, [], options);
    for (const { paragraphs } of claimset.claims) {
      for (const paragraph of paragraphs) if (!paragraph.textContent.trim() && !paragraph.querySelector('img, math')) paragraph.remove();
    }
    return { zip, claimset };
  } finally {
    kit.destroy();
  }
}
