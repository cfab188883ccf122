/**
 * The specification as far as it is built: one section. Other sections stay as they are. An index without a list of sections
 * stands for the fixed sections of an older document; such a document is left alone.
 */
import { tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { sectionFeatureConfigs } from '../../editor/feature-sets.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { DocumentService, DocumentServiceEvents, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { StoredInlineSection, StoredSpecIndex } from '../spec/stored-specification.ts';
import { entryPaths, specSectionPath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';

const section: StoredInlineSection = {
  path: specSectionPath('plain-text'),
  featureConfigName: 'description',
  title: 'Description',
  options: {},
};

interface OneSectionData {
  readonly index: Partial<StoredSpecIndex> | undefined;
  /** Absent when no other window has written it. */
  readonly html?: string;
}

export class OneSection extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  /**
   * Set by initialize, which must have finished before anything else here is used.
   */
  private text!: SleepingText;
  @tracked private index: OneSectionData['index'];
  private isChanged = false;

  async initialize(editorsManager: EditorsManager): Promise<void> {
    const texts = await editorsManager.createSleepingTexts(sectionFeatureConfigs.description);
    this.text = texts.create(section.path, '<p></p>');
    this.text.on('change', ({ noDirty }) => {
      // Loading sets the text with the noDirty flag, so only changes from elsewhere mark the
      // section as changed.
      if (noDirty) return;
      this.isChanged = true;
      this.fire('dirty');
    });
  }

  get dynamicSections() {
    const { path, title, options } = section;
    return this.isOlder ? [] : [{ id: path, title, options, fields: [{ path, text: this.text }] }];
  }
  get domContainers(): readonly RichText[] {
    return [this.text.content];
  }
  private get isOlder(): boolean {
    // Without any index the document is not older but new, and the section is shown and written.
    return !!this.index && !this.index.sections;
  }

  async prepareLoadFromFilesystem(filesystem: Filesystem): Promise<OneSectionData> {
    // A missing or empty file gives one empty paragraph, the same content with which the text is
    // created.
    return {
      index: (await filesystem.getFile(entryPaths.spec.index)?.getJson()) as OneSectionData['index'],
      html: (await filesystem.getFile(section.path)?.getHtml()) || '<p></p>',
    };
  }
  loadFromFilesystem({ index, html }: OneSectionData): void {
    this.index = index;
    const { content } = this.text;
    // Absent html means that the current text stays. Equal html is not set again, which spares the
    // editor a needless change.
    if (html !== undefined && html !== content.html) content.withChangeFlags({ noDirty: true }, () => (content.html = html));
  }

  async prepareReloadFromFilesystem(filesystem: Filesystem, { since = 0 }: ReloadOptions): Promise<OneSectionData> {
    const { index, html } = await this.prepareLoadFromFilesystem(filesystem);
    // A missing file counts as -1 and so is never new, even with the default of 0. A file written
    // exactly at the given time does count as new.
    const isNew = (filesystem.getFile(section.path)?.getLastModified() ?? -1) >= since;
    // Spreading false adds nothing, so html is then absent and loading leaves the text alone,
    // while the index is still replaced.
    return { index, ...(isNew && { html }) };
  }
  reloadFromFilesystem(data: OneSectionData): void {
    this.loadFromFilesystem(data);
  }

  async prepareMergeFromFilesystem(): Promise<void> {}
  mergeFromFilesystem(): void {}

  writeToFilesystem(filesystem: Filesystem, { incremental = false }: WriteOptions): void {
    // An older document is never written, not even by a full write.
    if (this.isOlder || (incremental && !this.isChanged)) return;
    const sections = this.index?.sections ?? [];
    // Entries may lack a path, so its presence is tested first.
    const isListed = sections.some((other) => 'path' in other && other.path === section.path);
    // A section that is already listed keeps its place and its stored entry; otherwise it is added
    // at the end. Keeping the result in the field lets the next write find it listed.
    this.index = { ...this.index, sections: isListed ? sections : [...sections, section] };
    filesystem.createFile(entryPaths.spec.index).setJson(this.index);
    filesystem.createFile(section.path).setHtml(this.text.content.html);
    this.isChanged = false;
  }

  destroy(): void {
    void this.text.destroy();
  }
}
