/** What terms, R-groups, sequences and compounds have in common: a name that text can tag, flags and a stored record. */
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { findRendering } from '../../editor/tagging/offered-taggables.ts';
import { ObservableFlagSet, type FlagKey } from '../base/flag-set.ts';
import type { TaggableObject } from '../base/tagging-service.ts';
import type { ReferenceTextService } from './reference-text-service.ts';

/** The fields that every stored record has. The id is the name of its file. */
export interface ReferenceRecord {
  readonly flagKeys: readonly FlagKey[];
  /** ISO 8601. */
  readonly dateCreated: string;
}

export interface NewReferenceText {
  readonly html: string;
  /** Default: a new one. */
  readonly id?: string | undefined;
  readonly flagKeys?: readonly FlagKey[] | undefined;
  /** Default: now. */
  readonly dateCreated?: Date | undefined;
}

export abstract class ReferenceText implements TaggableObject {
  abstract readonly tagType: TagType;
  abstract readonly tagRenderings: readonly Taggable[];
  readonly id: string;
  readonly service: ReferenceTextService<any>;
  readonly dateCreated: Date;
  readonly flags: ObservableFlagSet;
  /** Holds the name. */
  readonly domContainer: RichTextContainer;

  constructor(
    service: ReferenceTextService<any>,
    { id = crypto.randomUUID(), html, flagKeys, dateCreated = new Date() }: NewReferenceText,
  ) {
    this.id = id;
    this.service = service;
    this.dateCreated = dateCreated;
    this.flags = new ObservableFlagSet(flagKeys, (flags) => service.onObjectDirty(this, flags));
    this.domContainer = new RichTextContainer(service.referencesEditor, this.validate(html));
    this.domContainer.on('change', (flags) => service.onObjectDirty(this, flags));
  }

  /** The name. What is written is cleaned: one paragraph is unwrapped, tags of other kinds and of itself go. */
  get html(): string {
    return withoutParagraph(this.domContainer.html);
  }
  set html(html: string) {
    this.domContainer.html = this.validate(html);
  }
  private validate(html: string): string {
    const name = this.service.validateHtml(this.id, 'default', html);
    if (this.needsName && isEmptyHtml(name)) throw new Error('Cannot set html to empty');
    return name;
  }
  /** Whether it goes by nothing but its name. */
  protected get needsName(): boolean {
    return false;
  }

  get tagValue(): string {
    return this.id;
  }
  get defaultRendering(): Taggable {
    return this.tagRenderings[0]!;
  }
  getRendering(name: string): Taggable | undefined {
    return this.tagRenderings.find((rendering) => rendering.name === name);
  }

  get domContainers(): readonly RichText[] {
    return [this.domContainer];
  }
  /** Entry path of its record. */
  get contentFilePath(): string {
    return `${this.service.config.directoryPath}/${this.id}.json`;
  }
  abstract getJson(): ReferenceRecord;

  /** Takes away tags whose object or rendering is gone. */
  cleanTags(): void {
    const known = this.service.tagging.tagRenderings;
    for (const text of this.domContainers)
      for (const tag of text.tags)
        if (!findRendering(known, tag.tagData.value, tag.tagData.rendering)) text.editor.execute('untagTag', tag);
  }

  /** Loads and reloads write inside this. */
  withoutDirty<Result>(action: () => Result): Result {
    const silently = this.domContainers.reduce(
      (run, text) => () => text.withChangeFlags({ noDirty: true }, run),
      () => this.flags.suppressNotifications(action),
    );
    return silently();
  }

  delete(): void {
    this.service.deleteObjects([this]);
  }
  destroy(): void {
    for (const text of this.domContainers) text.destroy();
  }
}

/** Names are stored without the paragraph that every text of an editor stands in. */
export function withoutParagraph(html: string): string {
  const isOne = html.startsWith('<p>') && html.endsWith('</p>') && html.indexOf('<p', 1) < 0;
  return isOne ? html.slice('<p>'.length, -'</p>'.length) : html;
}

/** Case, outer blanks and formats other than subscript and superscript make no other name. */
export const nameKey = (html: string): string => stripHtmlExceptSubSup(html).trim().toLowerCase();
