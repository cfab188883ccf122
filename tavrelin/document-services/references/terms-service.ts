/** The document's defined terms. */
import { cached } from '@glimmer/tracking';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { LoadFlags, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { renderingNames } from '../base/tag-rendering.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readTermFiles, readTerms, type ReadTerms } from './read-terms.ts';
import type { ReferenceListConfig } from './reference-text-list.ts';
import { nameKey } from './reference-text.ts';
import { ReferenceTextService, type OffscreenEditors, type OnReferenceTextsMerged } from './reference-text-service.ts';
import type { StoredTermMetadata, TermData } from './stored-reference-texts.ts';
import { sortTerms } from './term-order.ts';
import { Term } from './term.ts';

export const termsReferenceConfig: ReferenceListConfig<Term> = {
  directoryPath: entryFolders.terms,
  indexFile: { path: entryPaths.termMetadata, generateJson: (): StoredTermMetadata => ({ definitionTemplate: true }) },
  sortReferences: sortTerms,
  referencesEditorConfig: 'term',
  allowedTagTypes: ['term'],
  markTagsDeleted: false,
};

export interface NewTermOptions {
  readonly definition?: string | undefined;
  readonly plural?: string | undefined;
  readonly flagKeys?: readonly FlagKey[] | undefined;
}

export class TermsService extends ReferenceTextService<Term, TermData> {
  declare pluralsEditor: RichTextEditor;
  declare definitionsEditor: RichTextEditor;

  constructor(tagging: TermsService['tagging'], onReferenceTextsMerged: OnReferenceTextsMerged) {
    super(tagging, onReferenceTextsMerged, termsReferenceConfig);
  }

  override async initialize(editorsManager: OffscreenEditors): Promise<void> {
    await super.initialize(editorsManager);
    const canTag = (containerId: string, { tagValue, name }: Taggable) => {
      const term = this.byCustomPlural.get(containerId);
      return !!term && (tagValue !== term.tagValue || name !== renderingNames.termPlural);
    };
    this.pluralsEditor = await editorsManager.createOffscreenEditor(tagProcessingFeatureConfigs.term, { tagProcessing: { canTag } });
    this.editors.push(this.pluralsEditor);
    this.definitionsEditor = await this.shareEditor(editorsManager, 'definition');
  }

  get terms(): readonly Term[] {
    return this.references;
  }
  get sortedTerms(): readonly Term[] {
    return this.sortedReferences;
  }
  @cached
  get definedTerms(): readonly Term[] {
    return this.terms.filter(({ hasDefinition }) => hasDefinition);
  }
  get singularsEditor(): RichTextEditor {
    return this.referencesEditor;
  }
  /** By the id of the text that holds their plural. Others follow their name: tags in them would be made again and again. */
  @cached
  private get byCustomPlural(): ReadonlyMap<string, Term> {
    return new Map(this.terms.flatMap((term) => (term.pluralDomContainer ? [[term.pluralDomContainer.id, term]] : [])));
  }

  /** Case, outer blanks and formats other than subscript and superscript do not matter. */
  getTerm(html: string): Term | undefined {
    const name = nameKey(html);
    return this.terms.find(({ richText }) => richText.toLowerCase() === name);
  }

  /** Any plural given, even an empty one, counts as set by hand. */
  addTerm(html: string, { definition, plural, flagKeys }: NewTermOptions = {}): Term {
    if (this.getTerm(html)) throw new Error('Term already exists');
    const term = new Term(this, { html, definition, plural, isCustomPlural: plural !== undefined, flagKeys });
    this.append(term);
    return term;
  }

  override prepareLoadFromFilesystem(filesystem: Filesystem): Promise<ReadTerms> {
    return readTerms(filesystem);
  }
  override loadFromFilesystem({ termData, didMigrateDefinitionTemplates, hasGlossary }: ReadTerms, flags: LoadFlags): void {
    this.takeOver(termData);
    if (didMigrateDefinitionTemplates) flags.didMigrateDefinitionTemplates = true;
    // The first write marks the document as converted, so all terms have to be in it
    if (didMigrateDefinitionTemplates || hasGlossary) for (const term of this.terms) this.dirtyObjects.add(term);
  }

  override prepareReloadFromFilesystem(filesystem: Filesystem): Promise<readonly TermData[]> {
    return readTermFiles(filesystem);
  }
  override reloadFromFilesystem(termData: readonly TermData[], options: ReloadOptions): void {
    this.takeOver(termData, options);
  }

  override mergeFromFilesystem({ termData, didMigrateDefinitionTemplates }: ReadTerms, tagMap: MergeTagMap): readonly RichText[] {
    if (didMigrateDefinitionTemplates) tagMap.flags.didMigrateDefinitionTemplates = true;
    return this.changeTogether(() =>
      termData.flatMap((data) => {
        const known = this.getTerm(data.html);
        const term = known ?? new Term(this, { ...data, id: undefined, dateCreated: undefined });
        tagMap.onTaggableMerged(data.id, term.id);
        if (known) return mergeInto(known, data);
        this.append(term);
        return term.domContainers;
      }),
    );
  }

  /** The glossary of an older document has become terms: read once more, it would undo what users did to them since. */
  override writeToFilesystem(filesystem: Filesystem, options?: WriteOptions & { readonly references?: readonly Term[] }): void {
    super.writeToFilesystem(filesystem, options);
    for (const file of filesystem.getFiles()) if (file.directory === entryFolders.glossary) file.delete();
  }

  override async countInFilesystem(filesystem: Filesystem): Promise<number> {
    return (await readTerms(filesystem)).termData.length;
  }

  protected create(data: TermData): Term {
    return new Term(this, data);
  }
  protected renew(term: Term, data: TermData): void {
    term.reload(data);
  }

  /** `overrideDef` becomes the kept term's definition. */
  override mergeObjects(from: Term, into: Term, { overrideDef }: { readonly overrideDef?: string } = {}): void {
    if (overrideDef) into.definition = overrideDef;
    super.mergeObjects(from, into);
    into.withoutDirty(() => {
      const { html, plural } = into; // tags in them that now mean the term itself go when they are set again
      into.html = html;
      if (into.isCustomPlural) into.setCustomPlural(plural);
    });
  }
}

/** Gives the texts that changed. */
function mergeInto(term: Term, { definition, plural, isCustomPlural, flagKeys }: TermData): RichText[] {
  const takesDefinition = !term.hasDefinition && !isEmptyHtml(definition);
  if (takesDefinition) term.definition = definition;
  if (isCustomPlural) term.setCustomPlural(plural);
  else if (term.isCustomPlural) term.setAutoPlural();
  term.flags.replace(flagKeys);
  return [...(takesDefinition ? [term.definitionDomContainer] : []), ...(isCustomPlural ? [term.pluralManager.domContainer] : [])];
}
