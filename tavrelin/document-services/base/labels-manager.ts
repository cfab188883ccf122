/** The numbered labels of equations, images and tables in the specification. Numbers count per label name, in document order. */
import type { Editor, ModelElement, ViewElement } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { captureException } from '../../common/report.ts';
import type { InsertionsConfig } from '../../editor/editor-config.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { isInStruckText } from '../../editor/tagging/struck-text.ts';
import { TextTagRendering } from './tag-rendering.ts';
import type { TaggableObject, TaggingService, TagProvider } from './tagging-service.ts';

/**
 * A view on one label element of a text: the id is copied once, while name and number are read
 * from the element at each access, so a kept Label shows later edits.
 */
export class Label implements TaggableObject {
  readonly tagType = 'label';
  /** Its id. */
  readonly tagValue: string;
  readonly node: ModelElement;
  readonly containingEditor: Editor;
  /**
   * Field initializers run before the constructor's body, so the rendering receives a label whose
   * `tagValue` and `node` are not set yet; it can keep the reference, but must read from it later.
   */
  readonly tagRenderings: readonly [Taggable] = [new LabelTagRendering(this)];

  constructor(node: ModelElement, containingEditor: Editor) {
    this.tagValue = node.getAttribute('labelValue') as string;
    this.node = node;
    this.containingEditor = containingEditor;
  }

  get id(): string {
    return this.tagValue;
  }
  /**
   * Joins the direct text children; other children add nothing.
   */
  get name(): string {
    return Array.from(this.node.getChildren(), (child) => (child.is('$text') ? child.data : '')).join('');
  }
  get viewNode(): ViewElement | undefined {
    return this.containingEditor.editing.mapper.toViewElement(this.node);
  }
  /** 0 before the first numbering. */
  get number(): number {
    // The number lives in the view, as an attribute of a UI element inside the label, so it can
    // differ between what was counted and what is shown. No view, no such element or an unreadable
    // value gives 0.
    const shown = Array.from(this.viewNode?.getChildren() ?? []).find((child) => child.is('uiElement') && child.hasAttribute(NUMBER));
    return shown?.is('uiElement') ? Number(shown.getAttribute(NUMBER)) || 0 : 0;
  }

  get defaultRendering(): Taggable {
    return this.tagRenderings[0];
  }
  getRendering(): Taggable {
    return this.defaultRendering;
  }
}

const NUMBER = 'data-label-number';

/** "Equation 2" */
class LabelTagRendering extends TextTagRendering<Label> {
  get tagText(): string {
    const { name, number } = this.taggableObject;
    // A label not numbered yet gives "Equation" alone, not "Equation 0".
    return number ? `${name} ${number}` : name;
  }
}

export class LabelsManager extends EventEmitter<{ taggablesDirty: [] }> implements TagProvider {
  private readonly tagging: Pick<TaggingService, 'registerTagProvider'>;
  /** The texts of the specification, in reading order. */
  private readonly getTexts: () => readonly SleepingText[];
  /**
   * One Label for each model element, so that recomputing `labels` gives the same objects again
   * until the cache is cleared.
   */
  private known = new WeakMap<ModelElement, Label>();
  private readonly followed = new WeakSet<SleepingText>();
  /** What editors ask about labels. */
  readonly insertions: InsertionsConfig = {
    getLabelNames: () => this.labelNames,
    clearLabelsCache: () => void (this.known = new WeakMap()),
    isLabelTaken: (id, editor) =>
      this.labels.some(({ tagValue, node, containingEditor: { model } }) => {
        // Labels in the asking editor's own model do not count, nor do those in struck text, so an
        // id may be used again once its other occurrence is struck.
        return tagValue === id && model !== editor.model && !isInStruckText(model, model.createRangeOn(node));
      }),
  };

  constructor(tagging: LabelsManager['tagging'], getTexts: LabelsManager['getTexts']) {
    super();
    this.tagging = tagging;
    this.getTexts = getTexts;
  }

  initialize(): void {
    this.tagging.registerTagProvider(this);
  }

  /**
   * Computing the list also subscribes to each text in it, so a text is followed from the first
   * time its labels are read. Elements without an id drop out through `?? []`.
   */
  @cached
  get labels(): readonly Label[] {
    return this.getTexts().flatMap((text) => {
      this.follow(text);
      return text.content.labels.flatMap((node) => this.labelOf(node, text.content.editor) ?? []);
    });
  }
  /** Each once. */
  get labelNames(): readonly string[] {
    return [...new Set(this.labels.map(({ name }) => name))];
  }

  @cached
  private get taggables(): readonly Taggable[] {
    return this.labels.flatMap(({ tagRenderings }) => tagRenderings);
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }

  /**
   * Labels named Equation, Table, Equation get 1, 1, 2. If the first Equation goes, the other
   * still shows 2, its count is now 1, and the command runs for that label alone.
   */
  updateNumbers(): void {
    const counts = new Map<string, number>();
    let isChanged = false;
    for (const { name, number, node, containingEditor } of this.labels) {
      const count = (counts.get(name) ?? 0) + 1;
      counts.set(name, count);
      // The count is stored before this check, because labels that are already right must still
      // push the later ones up.
      if (number === count) continue;
      containingEditor.execute('updateLabelNumber', node, count);
      isChanged = true;
    }
    // Fired once, after the last label, so listeners find all numbers in place.
    if (isChanged) this.fire('taggablesDirty');
  }

  private labelOf(node: ModelElement, editor: Editor): Label | undefined {
    const known = this.known.get(node);
    if (known) return known;
    // Missing and empty ids are both refused, which keeps the cast in Label's constructor true.
    // Nothing is remembered for such an element, so it is reported again at the next computation.
    if (!node.getAttribute('labelValue')) return void captureException('Cannot initialize a label without a value');
    const label = new Label(node, editor);
    this.known.set(node, label);
    return label;
  }

  /** An editor that was just made shows no numbers yet. */
  private follow(text: SleepingText): void {
    // `labels` calls this for each text whenever it is recomputed; without the check, listeners
    // would pile up.
    if (this.followed.has(text)) return;
    this.followed.add(text);
    text.on('moved', () => this.updateNumbers());
  }
}
