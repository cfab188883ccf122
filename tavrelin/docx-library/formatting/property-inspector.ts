/** Reads and writes one format in one place of a Word document, such as `w:b` in the `w:rPr` of one run. */
import type { InspectorKey, StyleAttributes } from './inspector-keys.ts';
import { findChildByTag, ooxmlEl, setOoxAttr } from '../ooxml-functions.ts';
import type { PropertiesSubject } from './property-subjects.ts';
import { insertInOrder } from '../dom/schema-order.ts';

/** How a format is stored. Reading gets its element only when that exists. */
export interface PropertyFormat<Value> {
  readonly tagName: string;
  readonly defaultValue: Value | null;
  read(element: Element): Value | null;
  /** Never gets null: the element is removed then, unless `clear` says otherwise. */
  write(inspector: PropertyInspector, value: Value): void;
  clear?(inspector: PropertyInspector): void;
  equals?(a: Value | null, b: Value | null): boolean;
}

export class PropertyInspector<Key extends InspectorKey = InspectorKey> {
  readonly subject: PropertiesSubject;
  readonly key: Key;
  readonly #format: PropertyFormat<StyleAttributes[Key]>;

  constructor(subject: PropertiesSubject, key: Key, format: PropertyFormat<StyleAttributes[Key]>) {
    this.subject = subject;
    this.key = key;
    this.#format = format;
  }

  get tagName(): string {
    return this.#format.tagName;
  }
  get defaultValue(): StyleAttributes[Key] | null {
    return this.#format.defaultValue;
  }

  /** Null where nothing is written. */
  get value(): StyleAttributes[Key] {
    const element = this.attrEl;
    return (element && this.#format.read(element)) as StyleAttributes[Key];
  }
  set value(value: StyleAttributes[Key] | null | undefined) {
    if (value !== null && value !== undefined) this.#format.write(this as unknown as PropertyInspector, value);
    else if (this.#format.clear) this.#format.clear(this as unknown as PropertyInspector);
    else this.removeAttrEl();
  }

  get propertiesEl(): Element | null {
    return this.subject.getPropertiesChild();
  }
  ensurePropertiesEl(): Element {
    return this.subject.ensurePropertiesChild();
  }
  get attrEl(): Element | null {
    return findChildByTag(this.propertiesEl, this.tagName);
  }
  ensureAttrEl(): Element {
    const found = this.attrEl;
    if (found) return found;
    const created = this.newAttrEl();
    insertInOrder(this.ensurePropertiesEl(), created);
    return created;
  }
  newAttrEl(): Element {
    return ooxmlEl(this.tagName);
  }
  removeAttrEl(): void {
    this.attrEl?.remove();
  }

  getAttrVal(element?: Element | null): string | null {
    return this.getAttr('val', element);
  }
  getAttr(name: string, element: Element | null = this.attrEl): string | null {
    return element?.getAttribute(`w:${name.replace(/^w:/, '')}`) ?? null;
  }
  /** An element left without attributes goes. */
  setAttr(name: string, value: string | null | undefined, element?: Element): void {
    const localName = name.replace(/^w:/, '');
    if (value) {
      setOoxAttr(element ?? this.ensureAttrEl(), localName, value);
      return;
    }
    const target = element ?? this.attrEl;
    target?.removeAttribute(`w:${localName}`);
    if (target?.attributes.length === 0) target.remove();
  }

  isEquivalent(other: PropertyInspector): boolean {
    return (
      (this.key as string) === other.key &&
      this.tagName === other.tagName &&
      this.subject.element === other.subject.element &&
      this.propertiesEl === other.propertiesEl &&
      this.attrEl === other.attrEl
    );
  }
}
