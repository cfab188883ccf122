/** A part with its reference sign, "the spring housing 12", and the groups into which the names of one sign fall. */
import { OoxmlPropertySet } from '../patent/ooxml-property-set.ts';
import { AnnotatedPhrase } from './annotated-phrase.ts';
import { labelOf, REFERENCE_SIGN } from './labels.ts';
import { PhraseProps } from './phrase-props.ts';

/** Names of one sign that mean the same part. A type, since elements take their attributes from it. */
export type PartNameGroup = {
  /** The sign and the stem of the part: "12-hous". */
  readonly groupId: string;
  readonly isInconsistent: boolean;
  /** The group that nearly all names of the sign belong to. */
  readonly correctGroupId?: string;
  readonly referenceSign: string;
};

const GROUP_ID = 'group-id';
const GROUP = 'group';

export class PartNameProps extends PhraseProps {
  constructor(phrase: Element) {
    if (labelOf(phrase) !== 'np') throw new Error('need noun phrase to create PartNameProps');
    super(phrase, 'partNamePr');
  }
  get groupId(): string {
    return this.getScalar(GROUP_ID) ?? '';
  }
  set groupId(id: string) {
    this.setScalar(GROUP_ID, id);
  }
}

/** Counts the whole text. */
export class PartNameGroupProps extends OoxmlPropertySet {
  constructor(treebank: Element | null | undefined) {
    if (treebank?.localName !== 'treebank') throw new Error('need $treebank to create PartNameGroupProps');
    super(treebank, { propertiesTag: 'partNameGroupPr' });
  }
  get groupAttributes(): readonly PartNameGroup[] {
    return this.getArray(GROUP).map(
      ({ isInconsistent, ...group }) => ({ ...group, isInconsistent: isInconsistent === 'true' }) as unknown as PartNameGroup,
    );
  }
  getGroupAttributes(groupId: string): PartNameGroup | undefined {
    return this.groupAttributes.find((group) => group.groupId === groupId);
  }
  clearGroups(): void {
    this.removeProperty(GROUP);
  }
  pushGroup(group: PartNameGroup): void {
    this.pushToArray(GROUP, group);
  }
}

/** Words that a name may begin with; gerunds are verbs here ("mounting bracket"). */
const nameStart = /^(?:nns?|jjo?|vb)$/;
const noPartOfName = /^(?:another|more|multiple|[ei]\.[ge]\.?)$/i;

export class PartNamePhrase extends AnnotatedPhrase<PartNameProps> {
  readonly properties = new PartNameProps(this.element);

  get groupId(): string {
    return this.properties.groupId;
  }
  set groupId(id: string) {
    this.properties.groupId = id;
  }
  get referenceSignToken(): Element {
    return findSign(this.element)!;
  }
  get referenceSign(): string {
    return this.referenceSignToken.textContent;
  }
  /** Without article and sign. */
  get name(): string {
    const copy = this.element.cloneNode(true) as Element;
    const sign = findSign(copy)!;
    if (sign.previousElementSibling?.getAttribute('type') === 'space') sign.previousElementSibling.remove();
    sign.remove();
    const tokens = [...copy.getElementsByTagName('token')];
    while (tokens.length > 1 && (!nameStart.test(labelOf(tokens[0]!)) || noPartOfName.test(tokens[0]!.textContent))) tokens.shift();
    const name = tokens.map(({ textContent }) => textContent).join('');
    return name.includes('(') ? name : name.replace(/\s*\)$/, '');
  }

  get groupProps(): PartNameGroupProps {
    return new PartNameGroupProps(this.treebank);
  }
  get groupAttributes(): PartNameGroup | undefined {
    return this.groupProps.getGroupAttributes(this.groupId);
  }
  get isInconsistent(): boolean {
    return this.groupAttributes?.isInconsistent ?? false;
  }
  get correctGroupId(): string | undefined {
    return this.groupAttributes?.correctGroupId;
  }
  isConsistentWith(other: PartNamePhrase): boolean {
    return this.lastRequiredComponent?.stem === other.lastRequiredComponent?.stem;
  }
}

const findSign = (phrase: Element): Element | undefined => [...phrase.children].find((child) => labelOf(child) === REFERENCE_SIGN);

export const isPartName = (phrase: Element): boolean => labelOf(phrase) === 'np' && !!findSign(phrase);
