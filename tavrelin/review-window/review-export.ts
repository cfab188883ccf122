/** The reviewed text as a Word file with its comments and changes, or as a new application. */
import { HiddenChemdrawEditor } from '../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { exportFileName } from '../common/files/export-file-name.ts';
import { entryPaths } from '../document-services/storage/entry-paths.ts';
import { readRecord } from '../document-services/storage/stored-record.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import { serializeDocx } from '../export/serialize-docx.ts';
import { writeReviewCommentsToSourceDocx } from '../export/write-review-comments.ts';
import type { ReviewController } from './review-controller.ts';

const LEFT_OUT = 'New pictures and tables, and changes in text boxes and footnotes, are not in the Word file. Make them there.';

export async function exportReview(window: ReviewController): Promise<void> {
  const { services, fileService, messages, windowSyncingManager } = window;
  const { review, caseData } = services;
  windowSyncingManager.flushPendingChanges();
  const isFromWord = review.sourceFileFormat === '.docx' && review.sourceFile;
  const warnings: string[] = [];
  const file = isFromWord
    ? await writeReviewCommentsToSourceDocx(services, () => warnings.push(LEFT_OUT))
    : await writeNewFile(window, warnings);
  const path = file && (await fileService.exportFileAs.perform(file, exportFileName(caseData, 'Specification-Marked-Up.docx')));
  if (path && warnings.length) messages.warning(warnings[0]!);
}

async function writeNewFile({ services, appConfig, metrics }: ReviewController, warnings: string[]): Promise<Blob> {
  const kit = appConfig.features.ChemDrawJS ? new HiddenChemdrawEditor((event) => metrics.trackEvent(event)) : undefined;
  try {
    const { blob, warning } = await serializeDocx(services, {
      annotationOptions: { includeHighlights: true, includeComments: true, suggestionsMode: 'suggestions' },
      ...(kit && { getChemDrawEditor: () => kit.load() }),
    });
    if (warning) warnings.push(warning);
    return blob;
  } finally {
    kit?.destroy();
  }
}

export async function openAsApplication({ fileService, windowSyncingManager }: ReviewController): Promise<void> {
  const copy = new ZipFilesystem();
  windowSyncingManager.writeToFilesystem(copy);
  // it could never leave review mode
  const caseData = { ...(await readRecord(copy, entryPaths.caseData)), contentMode: 'preparation', isInReviewMode: false };
  copy.createFile(entryPaths.caseData).setJson(caseData);
  const initialDataBlob = new Blob([await copy.zipObj.generateAsync({ compression: 'DEFLATE' })]);
  await fileService.newFile.perform('drafting', { initialDataBlob });
}
