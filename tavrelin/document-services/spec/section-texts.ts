/** Makes the texts of sections, and says which objects may be tagged in each: claims and abstracts name parts as "lever (12)". */
import type { EditorConfig } from 'ckeditor5';
import { isForClaims, isForDescriptions, partWordingOnPaste } from '../../drawings/figures/part-wordings.ts';
import { sectionFeatureConfigs, type SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { SleepingTexts } from '../base/sleeping-texts.ts';
import type { TaggingService } from '../base/tagging-service.ts';

/**
 * Texts of one kind share one `SleepingTexts`. The abstract is a kind of its own because it tags
 * parts differently, although its features may be those of another section: in the fixed layout it
 * is "unnumbered", like the claims introduction.
 */
type Kind = SectionFeatureConfigName | 'abstract';

interface NewText {
  readonly path: string;
  readonly featureConfigName: SectionFeatureConfigName;
  readonly options?: { readonly isAbstract?: boolean };
}

const kindOf = ({ featureConfigName, options }: Omit<NewText, 'path'>): Kind => (options?.isAbstract ? 'abstract' : featureConfigName);

/**
 * Hands out texts from one `SleepingTexts` for each kind, made when first needed. Making one is
 * asynchronous and `create` is not, so `prepare` must have finished for a kind before `create` is
 * called for it.
 */
export class SectionTexts {
  readonly forSpec: () => readonly Taggable[];
  readonly forAbstract: () => readonly Taggable[];
  private readonly editorsManager: Pick<EditorsManager, 'createSleepingTexts'>;
  private readonly ready = new Map<Kind, SleepingTexts>();
  /**
   * Holds the promise from the moment the making starts, so that a second `prepare` meanwhile
   * waits for the same one and does not make another; `ready` is filled when it is done.
   */
  private readonly making = new Map<Kind, Promise<void>>();

  constructor(tagging: Pick<TaggingService, 'tagRenderings'>, editorsManager: SectionTexts['editorsManager']) {
    this.editorsManager = editorsManager;
    // The list is read through a function at each call, since reading it here once would miss
    // later changes.
    this.forSpec = chosenFrom(() => tagging.tagRenderings, isForDescriptions);
    this.forAbstract = chosenFrom(() => tagging.tagRenderings, isForClaims);
  }

  /** Before texts like these are created. */
  async prepare(texts: Iterable<Omit<NewText, 'path'>>): Promise<void> {
    for (const text of texts) {
      const kind = kindOf(text);
      if (!this.making.has(kind)) this.making.set(kind, this.make(kind, text.featureConfigName));
      await this.making.get(kind);
    }
  }

  create(text: NewText, config?: EditorConfig, html = '<p></p>'): SleepingText {
    // Throws for a kind that `prepare` has not finished.
    return this.ready.get(kindOf(text))!.create(text.path, html, config);
  }

  /** Creates and fills many in one change of each hidden editor. */
  fillTogether(run: () => void): void {
    // Nests the calls: with kinds A and B ready, B's `fillTogether` runs A's, which runs `run`, so
    // `run` happens inside both. With none ready, it is simply called.
    const fill = [...this.ready.values()].reduce((inner, texts) => () => texts.fillTogether(inner), run);
    fill();
  }

  /**
   * Runs once for each kind, so all abstracts share the features of the first one that was
   * prepared.
   */
  private async make(kind: Kind, name: SectionFeatureConfigName): Promise<void> {
    const isAbstract = kind === 'abstract';
    const tagging = {
      getTaggables: isAbstract ? this.forAbstract : this.forSpec,
      renderingConversionOnPaste: isAbstract ? partWordingOnPaste.claims : partWordingOnPaste.descriptions,
    };
    const texts = await this.editorsManager.createSleepingTexts(sectionFeatureConfigs[name], { tagging }, !isAbstract);
    this.ready.set(kind, texts);
  }
}

/** The same list while nothing in it changes: editors ask at every key. */
function chosenFrom(getAll: () => readonly Taggable[], isWanted: (taggable: Taggable) => boolean): () => readonly Taggable[] {
  // Compares the list itself, not what is in it: a changed list must arrive as a new array, or the
  // old choice is returned. The first call finds `from` undefined and filters.
  let from: readonly Taggable[] | undefined;
  let chosen: readonly Taggable[] = [];
  return () => {
    const all = getAll();
    if (all !== from) chosen = all.filter(isWanted);
    from = all;
    return chosen;
  };
}
