/** A review that is about to begin: the chosen file, and the way of its content into the document. */
import { tracked } from '@glimmer/tracking';
import { dropTask } from 'ember-concurrency';
import type { ProfanityList } from '../../shell/ipc/shell-settings.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import shellBridge from '../common/shell-bridge.ts';
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import type { ReviewController } from './review-controller.ts';

export class NewReview {
  @tracked file: File | undefined;
  @tracked profanityLists: readonly ProfanityList[];
  private readonly window: ReviewController;

  constructor(window: ReviewController, profanityLists: readonly ProfanityList[]) {
    this.window = window;
    this.profanityLists = profanityLists;
  }

  get options() {
    return this.window.services.review.validationOptions;
  }
  setProfanityLists = (lists: readonly ProfanityList[]): void => void (this.profanityLists = lists);
  setFile = (file?: File): void => void (this.file = file);

  readonly begin = dropTask(async (): Promise<void> => {
    const { file, options, window } = this;
    if (!file) return;
    const { services, windowSyncingManager, fileService, messages, metrics } = window;
    let message = messages.loading('Loading file for review...');
    try {
      if (options.profanities) options.profanityList ||= this.profanityLists[0]?.list ?? '';
      const content = await fileService.loadFileDataForReview.perform(shellBridge.getPathForFile(file));
      message = content?.message ?? message;
      if (!content) return;
      const sourceFileFormat = file.name.slice(file.name.lastIndexOf('.')).toLowerCase();
      const sourceFile = sourceFileFormat === '.docx' ? await readWordFile(file) : undefined;
      const { serviceData } = services.review;
      await windowSyncingManager.reloadFromFilesystem.perform(async () => content.fs);
      const { docxParagraphMap } = services.review;
      services.review.serviceData = { ...serviceData, sourceFile, sourceFileFormat, docxParagraphMap };
      services.caseData.contentMode = 'review';
      fileService.markDirty(); // what changes right after a load does not count as an edit
      const checks = Object.entries(serviceData.validationOptions).filter(([, value]) => typeof value === 'boolean');
      metrics.amplitude?.trackEvent({ event: 'review.openNewDocument', fileType: sourceFileFormat, ...Object.fromEntries(checks) });
      await window.openWindow.perform({ type: 'document' });
    } finally {
      message.dismiss();
    }
  });
}

/** Its paragraphs have the ids by which comments find them again. */
async function readWordFile(file: File): Promise<Uint8Array> {
  const docxZip = await DocxZip.loadFromZip(await ZipArchive.open(new Uint8Array(await file.arrayBuffer())));
  await DecoratedDocx.make(docxZip.docx);
  docxZip.updateZip();
  return docxZip.generateAsync();
}
