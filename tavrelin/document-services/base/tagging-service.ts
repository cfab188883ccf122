/** Keeps every mention of an object in step with the object, in all editors of the document. */
import type { Editor } from 'ckeditor5';
import type { Emitter } from '../../common/emitter.ts';
import { atOnce, nextTurn, pause } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import type { TagType } from '../../editor/tag-data.ts';
import { listContainerBlocks } from '../../editor/tagging/tag-processing.ts';
import { TaggableSet, type Tag, type Taggable } from '../../editor/taggable.ts';
import { renewBesideUndo } from '../../editor/undo-step.ts';

/** An object whose mentions in the text are tagged, and its ways of being written ("default" first). */
export interface TaggableObject {
  readonly tagType: TagType;
  /** Its id. */
  readonly tagValue: string;
  readonly tagRenderings: readonly Taggable[];
  readonly defaultRendering: Taggable;
  getRendering(name: string): Taggable | undefined;
}

export interface TagProvider extends Emitter<{ taggablesDirty: [] }> {
  /** Gives the same list object while nothing in it has changed: caches hang on it. */
  getTaggables(): readonly Taggable[];
}

/** Objects may stand in each other's names, so that one change leads to the next. Beyond this they go round in a circle. */
const MOST_PASSES = 50;

/** Each takes a millisecond or more. */
const TAGS_PER_STEP = 25;

export class TaggingService {
  private readonly getEditors: () => readonly Editor[];
  private readonly inTurn: typeof atOnce;
  private readonly onManyUpdated: () => Promise<void>;
  private readonly providers: TagProvider[] = [];
  private renderings: { readonly lists: readonly (readonly Taggable[])[]; readonly all: readonly Taggable[] } = { lists: [], all: [] };
  private scheduled: object | undefined;
  private wasStuck = false;

  /** `inTurn` waits until this window may write. `onManyUpdated` may go on in steps. */
  constructor(getEditors: () => readonly Editor[], inTurn = atOnce, onManyUpdated = async () => {}) {
    this.getEditors = getEditors;
    this.inTurn = inTurn;
    this.onManyUpdated = onManyUpdated;
  }

  get tagProviders(): readonly TagProvider[] {
    return this.providers;
  }

  /** The renderings of all providers, in the order of their registration. The same list object while all of theirs are the same. */
  get tagRenderings(): readonly Taggable[] {
    const lists = this.providers.map((provider) => provider.getTaggables());
    const known = this.renderings.lists;
    if (lists.length !== known.length || lists.some((list, index) => list !== known[index])) this.renderings = { lists, all: lists.flat() };
    return this.renderings.all;
  }

  /** Live editors that can hold tags. */
  get tagProcessors(): readonly Editor[] {
    return this.getEditors().filter(({ commands }) => commands.get('insertTag'));
  }

  registerTagProvider(provider: TagProvider): void {
    if (this.providers.includes(provider)) return captureException('tag provider service already registered');
    this.providers.push(provider);
    provider.on('taggablesDirty', this.scheduleUpdateTags);
  }

  unregisterTagProvider(provider: TagProvider): void {
    const index = this.providers.indexOf(provider);
    if (index < 0) return captureException('tag provider service not registered');
    this.providers.splice(index, 1);
    provider.off('taggablesDirty', this.scheduleUpdateTags);
  }

  /** Finds and tags these renderings everywhere. Pauses now and then, so that the page stays alive and the user can go on elsewhere. */
  tagThings({ tagRenderings = this.tagRenderings }: { readonly tagRenderings?: readonly Taggable[] } = {}): Promise<void> {
    return this.inTurn(() => this.findAndTag(tagRenderings));
  }

  private async findAndTag(tagRenderings: readonly Taggable[]): Promise<void> {
    const { tagProcessors } = this;
    if (!tagProcessors.length) return;
    const taggables = TaggableSet.fromTaggables(tagRenderings);
    for (const editor of tagProcessors) {
      if (editor.state === 'destroyed') continue; // it was still there when this began
      if (editor.commands.get('findAndTagInAllContainers')) await tagContainers(editor, taggables);
      else
        renewBesideUndo(editor, () => {
          editor.execute('findAndTag', editor.model.createRangeIn(editor.model.document.getRoot()!), taggables);
        });
      await pause();
    }
    await nextTurn(); // copies of tagged texts follow then
  }

  untagThings(objects: readonly Pick<TaggableObject, 'tagValue'>[]): void {
    const values = objects.map(({ tagValue }) => tagValue);
    for (const editor of this.tagProcessors) editor.execute('untagTags', values);
  }

  replaceAllTags(from: Pick<TaggableObject, 'tagValue'>, to: Pick<TaggableObject, 'tagValue'>): void {
    const { tagRenderings } = this;
    for (const editor of this.tagProcessors) editor.execute('replaceTags', from.tagValue, to.tagValue, tagRenderings);
  }

  /** False when the texts keep changing each other. */
  updateTags(): boolean {
    for (let pass = 0; pass < MOST_PASSES; pass++) if (!this.updateOnce()) return true;
    if (!this.wasStuck) captureException('updateTags() appears to be stuck in a loop');
    this.wasStuck = true;
    return false;
  }

  /**
   * Renews tags at once, as long as they are few. Of hundreds that have changed together, the others follow piece by piece, so that the
   * page answers meanwhile, and the result ends with them. Whoever needs all of them calls `updateTags`, also before that.
   */
  updateTagsInSteps(run: (step: () => void) => void = (step) => step()): Promise<void> | undefined {
    const renew = (editor: Editor) => {
      let rest = 0;
      run(() => (rest = editor.execute('updateSomeTags', TAGS_PER_STEP)));
      return rest;
    };
    const waiting = [...this.tagProcessors];
    let rest = 0;
    while (waiting.length && !(rest = renew(waiting[0]!))) waiting.shift();
    if (!waiting.length) return undefined;
    return (async () => {
      for (const editor of waiting) {
        do await pause();
        while (
          // counted, since tags may keep changing each other
          editor.state !== 'destroyed' &&
          (rest = Math.min(rest - TAGS_PER_STEP, renew(editor))) > 0
        );
        rest = Infinity;
      }
      await this.onManyUpdated();
    })();
  }

  /** Writes the tags that pass anew, also those that read as they should. */
  forceUpdateTags(filter: (tag: Tag) => boolean): void {
    if (this.updateOnce(filter)) this.updateTags();
  }

  /** Soon, and once for all that ask within this turn. */
  readonly scheduleUpdateTags = (): void => {
    if (this.scheduled) return;
    const request = (this.scheduled = {});
    queueMicrotask(async () => {
      if (this.scheduled !== request) return;
      this.scheduled = undefined;
      try {
        const steps = this.updateTagsInSteps();
        if (steps) await steps;
        if (!this.updateTags()) this.scheduled = undefined; // whoever asked meanwhile would go round the same circle
      } catch (error) {
        captureException(error);
      }
    });
  };

  private updateOnce(filter?: (tag: Tag) => boolean): boolean {
    let isChanged = false;
    for (const editor of this.tagProcessors) isChanged = editor.execute('updateTags', filter) || isChanged;
    return isChanged;
  }
}

async function tagContainers(editor: Editor, taggables: TaggableSet): Promise<void> {
  const blocks = listContainerBlocks(editor.model);
  while (blocks.length && editor.state !== 'destroyed') {
    editor.execute('findAndTagInAllContainers', taggables, blocks);
    await pause();
  }
}
