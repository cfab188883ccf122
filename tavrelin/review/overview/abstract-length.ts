/** The finding about the abstract as a whole. It is commented, ignored and shown like every other. */
import type { ModelElement, ModelNode, ModelRange } from 'ckeditor5';
import type { EditorPlace } from '../../../shell/ipc/events.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { AuthoringPhrase } from '../checks/authoring-phrase.ts';
import type { ValidationProblem } from '../validation-problem.ts';

/** What the US office takes. */
const MOST_WORDS = 150;

type Spec = Pick<ServicesManager['spec'], 'inlineSections'>;

const isText = (node: ModelNode | undefined): node is ModelElement => !!node?.is('element') && !node.name.startsWith('heading');

/** No words, but all of the section below its heading. */
class AbstractPhrase extends AuthoringPhrase {
  private readonly spec: Spec;

  constructor(spec: Spec) {
    super();
    this.spec = spec;
  }
  private get section() {
    return this.spec.inlineSections.find(({ options }) => options.isAbstract);
  }
  override get paragraphRef(): string {
    return 'Abstract Section';
  }
  override get path(): string | undefined {
    return this.section?.path;
  }
  override get domContainer(): RichText | undefined {
    return this.section?.domContainer;
  }
  override get ckRange(): ModelRange | undefined {
    if (!this.domContainer) return undefined;
    const { model, modelRoot } = this.domContainer;
    const blocks = [...modelRoot.getChildren()];
    const [first, last] = [blocks.find(isText), blocks.at(-1)];
    return first && isText(last) ? model.createRange(model.createPositionAt(first, 0), model.createPositionAt(last, 'end')) : undefined;
  }
  /** Only the caret goes there: whoever types on must not replace the abstract. */
  override get place(): EditorPlace | undefined {
    const place = super.place;
    return place && { ...place, range: { start: place.range.start, end: place.range.start } };
  }
  /** So the overview shows how it begins. */
  override get succeedingText(): string {
    if (!this.domContainer) return '';
    const { model, modelRange } = this.domContainer;
    this.domContainer.follow();
    return getRangeText(model, modelRange, ({ parent }) => isText(parent as ModelElement)).trim();
  }
  /** Undefined without an abstract. */
  get wordCount(): number | undefined {
    return this.domContainer && (this.succeedingText.match(/\S+/g)?.length ?? 0);
  }
}

export class AbstractLength implements ValidationProblem {
  readonly key = 'claim-format';
  readonly type = 'abstract';
  readonly target: AbstractPhrase;

  constructor(spec: Spec) {
    this.target = new AbstractPhrase(spec);
  }
  get wordCount(): number | undefined {
    return this.target.wordCount;
  }
  get isWrong(): boolean {
    return !(this.wordCount! <= MOST_WORDS);
  }
  get content(): string {
    return this.wordCount === undefined ? 'No abstract found' : `High abstract word count (${this.wordCount} words)`;
  }
}
