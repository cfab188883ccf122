/**
 * Brings the content of another file into the window's document, or just the comments and changes of a reviewed Word file.
 * Each step has a dialog: which file, what of it, and what to do with comments and changes that found no place.
 */
import type Owner from '@ember/owner';
import { task, timeout } from 'ember-concurrency';
import type { FeatureFlags } from '../../../lib/service-interfaces/feature-flags.ts';
import { countOf } from '../../common/text/count-of.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { mergeableServiceNames } from '../../document-services/base/service-names.ts';
import { claimTagTemplatesMatch } from '../../document-services/claims/read-claims.ts';
import { tagTypedReferences } from '../../document-services/claims/typed-references.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import type {
  MergeableCounts,
  MergeContext,
  MergeDocxContext,
  MergeDocxRevisionsContext,
  UnmergedDocxContext,
} from '../../docx-import/merge-context.ts';
import type { MergedRevisions } from '../../docx-import/revision-merge.ts';
import { addEditorUsers } from '../../editor/annotations/collaboration.ts';

/** What a merge asks of its window. */
export interface MergeWindow {
  readonly services: ServicesManager;
  readonly messageService: SystemMessages;
  readonly features: FeatureFlags;
  readonly modals: { open(name: string, context?: unknown): void; close(): void };
  readonly getZippedContent: () => ZipFilesystem['zipObj'];
  readonly reloadFile: { perform(make: () => Promise<ZipFilesystem>): Promise<unknown> };
  readonly exportBlobTask: { perform(blob: Blob, name: string): Promise<unknown> };
}

export const MERGE_FILE_TYPES = ['.kv', '.qv', '.docx'];

export const validateMergeFile = ({ name }: Pick<File, 'name'>): boolean =>
  MERGE_FILE_TYPES.some((extension) => name.toLowerCase().endsWith(extension));

export class FileMerge {
  private readonly owner: Owner;
  private readonly window: MergeWindow;

  constructor(owner: Owner, window: MergeWindow) {
    this.owner = owner;
    this.window = window;
  }

  chooseFile = (): void => this.window.modals.open('import');

  onImportFile = ({ file }: { readonly file: File }): void => void this.triggerMergeFileTask.perform(file).catch(captureException);

  triggerMergeFileTask = task(async (file: File): Promise<void> => {
    const { modals, messageService } = this.window;
    const mergeName = file.name.split('.')[0]!;
    const message = messageService.loading('Uploading file...');
    try {
      const context = await this.readFile(file, mergeName).finally(() => message.dismiss());
      modals.open('mergeExternalFile', context);
    } catch (error) {
      captureException(error);
      modals.close();
      messageService.error(
        `Unable to read the contents of "${mergeName}". Please ensure it's a valid .docx, .kv, or .qv file, or contact Kelvo support for assistance.`,
      );
    }
  });

  submitMergeModal = (context: MergeContext): void => {
    this.window.modals.close();
    const merge =
      'mergeRevisions' in context && context.mergeRevisions
        ? this.window.services.inTurn(() => this.mergeRevisionsTask.perform(context as MergeDocxRevisionsContext))
        : this.window.services.inTurn(() => this.mergeFileTask.perform(context));
    merge.catch((error: unknown) => {
      captureException(error);
      this.window.messageService.error(
        `It wasn't possible to merge the file "${context.mergefileName}". Please try again or another file.`,
      );
    });
  };

  mergeFileTask = task(async (context: MergeContext): Promise<void> => {
    const { filesystem, userOptions, mergeableItems } = context;
    const { services, modals } = this.window;
    const { includeClaims, includeDrawingsAndSpec, includeStyles } = userOptions;
    const message = this.window.messageService.loading('Merging content...');
    try {
      await timeout(1); // so that the message is painted
      const leftOut = new Set<string>([
        ...(includeDrawingsAndSpec ? [] : ['drawings', 'parts', 'spec']),
        ...(includeClaims ? [] : ['claims']),
        ...(includeStyles ? [] : ['styles']),
      ]);
      const [first, ...others] = services.claims.claims;
      const isPlaceholder = first && !others.length && !first.text.trim();
      if (includeClaims && isPlaceholder && mergeableItems.claimCount) services.claims.deleteClaim(first);

      const tagTerms = includeClaims && mergeableItems.claimCount > 0 && userOptions.tagTerms;
      const tagParts = includeDrawingsAndSpec && userOptions.tagParts;
      const termsBefore = new Set(services.terms.terms.map(({ tagValue }) => tagValue));
      const flags = await services.merge(filesystem, { onlyServices: mergeableServiceNames.filter((name) => !leftOut.has(name)) });
      await this.tagMergedThings(tagTerms, tagParts, termsBefore);
      if (flags.didBreakDefinitions) modals.open('brokenDefinitions', { isMerge: true });
      const notice = 'notices' in context ? (context as MergeDocxContext).notices.join(' ') : '';
      if (notice) this.window.messageService.info(notice);
    } finally {
      message.dismiss();
    }
  });

  /** The merge stands, whatever happens here. */
  private async tagMergedThings(includeTerms: boolean, includeParts: boolean, allowedTermTagValues: ReadonlySet<string>): Promise<void> {
    if (!includeTerms && !includeParts) return;
    const { services } = this.window;
    try {
      const { identifyAndCreateTerms, filterTagRenderings } = await import('../../docx-import/docx-import.ts');
      if (includeTerms) await identifyAndCreateTerms(services);
      const options = { includeTerms, includeParts, includeOtherTagTypes: false, allowedTermTagValues };
      await services.tagging.tagThings({ tagRenderings: filterTagRenderings(services.tagging.tagRenderings, options) });
    } catch (error) {
      captureException(error);
    }
  }

  mergeRevisionsTask = task(async ({ reviewed, annotations, docxZip, mergefileName }: MergeDocxRevisionsContext): Promise<void> => {
    const { services, modals, messageService } = this.window;
    const message = messageService.loading('Merging revisions...');
    try {
      await timeout(1); // so that the message is painted
      const { QvZipFlex } = await import('../../docx-import/qv-zip-flex.ts');
      const claimsBefore = new Set(services.claims.claims.map(({ id }) => id));
      let result!: MergedRevisions;
      await this.window.reloadFile.perform(async () => {
        const merged = new QvZipFlex(this.window.getZippedContent());
        result = await merged.mergeRevisions(reviewed, annotations);
        await merged.updateZipObj();
        return merged.filesystem;
      });
      for (const claim of services.claims.claims) if (!claimsBefore.has(claim.id)) tagTypedReferences(claim);

      const answers = result.newCommentsForOldThreads;
      addEditorUsers(
        services.documentEditorContext,
        answers.map(({ author }) => author),
      );
      for (const { threadId, content, author } of answers) {
        const thread = services.comments.threads.find(({ guid }) => guid === threadId);
        if (thread) thread.addComment(crypto.randomUUID(), content, {}, author);
        else captureException('An answer has lost its thread');
      }
      message.dismiss();
      const { length } = result.annotations;
      const successMessage = length
        ? `${describe(result.annotations)} ${length === 1 ? 'was' : 'were'} successfully moved out of the Word document and into this Kelvo file.`
        : 'No comment or suggestion could be moved into this Kelvo file.';
      if (!result.skipped.length) return void messageService.success(successMessage);
      modals.open('downloadUnmergedAnnotations', {
        docxZip,
        filename: mergefileName,
        successMessage,
        errorMessage: `${describe(result.skipped)} ${result.skipped.length === 1 ? 'remains' : 'remain'} in the Word document.`,
        mergedAnnotations: [...result.annotations, ...result.known],
      } satisfies UnmergedDocxContext);
    } finally {
      message.dismiss();
    }
  });

  downloadUnmergedRevisionsTask = task(async (context: UnmergedDocxContext): Promise<void> => {
    const message = this.window.messageService.loading();
    try {
      const { makeUnmergedDocument } = await import('../../docx-import/unmerged-document.ts');
      const path = await this.window.exportBlobTask.perform(await makeUnmergedDocument(context), `${context.filename}-unmerged.docx`);
      if (path) this.window.modals.close();
    } finally {
      message.dismiss();
    }
  });

  private async readFile(file: File, mergeName: string): Promise<MergeContext> {
    const { services, features } = this.window;
    const [{ newMergeContext }, { QvZipFlex }] = await Promise.all([
      import('../../docx-import/merge-context.ts'),
      import('../../docx-import/qv-zip-flex.ts'),
    ]);
    return newMergeContext(
      file,
      mergeName,
      {
        countItems: (filesystem) => countItems(services, filesystem),
        hasDifferentClaimTagTemplates: async (filesystem) => !(await claimTagTemplatesMatch(filesystem, services.claims)),
        countRevisions: (reviewed, annotations) =>
          new QvZipFlex(this.window.getZippedContent()).countMergeableRevisions(reviewed, annotations),
        isCopy: (document) => new QvZipFlex(this.window.getZippedContent()).isCopiedIn(document),
      },
      {
        owner: this.owner,
        isChemDrawJsEnabled: !!features.ChemDrawJS,
        convertWithBiovia: (bytes) => shellBridge.invokeIpcCommand('convertWithBiovia', bytes),
        convertEmfToPng: (bytes, suffix) => shellBridge.invokeIpcCommand('convertEmfToPng', bytes, suffix),
      },
    );
  }
}

async function countItems(services: ServicesManager, filesystem: ZipFilesystem): Promise<MergeableCounts> {
  const { claims, drawings, terms, sequences, compounds, rGroups } = services;
  const { sheets, figures } = await drawings.countInFilesystem(filesystem);
  return {
    claimCount: await claims.countInFilesystem(filesystem),
    sheetCount: sheets,
    figuresCount: figures,
    termCount: await terms.countInFilesystem(filesystem),
    sequenceCount: await sequences.countInFilesystem(filesystem),
    compoundCount: await compounds.countInFilesystem(filesystem),
    rGroupCount: await rGroups.countInFilesystem(filesystem),
  };
}

/** "2 comments and 1 suggestion" */
function describe(annotations: readonly { readonly type: string }[]): string {
  const comments = annotations.filter(({ type }) => type === 'comment').length;
  const suggestions = annotations.length - comments;
  return [comments && countOf(comments, 'comment'), suggestions && countOf(suggestions, 'suggestion')].filter((part) => part).join(' and ');
}
