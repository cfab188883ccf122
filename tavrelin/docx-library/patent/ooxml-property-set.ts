/** Small values that we keep inside an element of a Word document, in a container that is its first child. */
import { attributesOf } from '../dom/dom-nodes.ts';
import { pageQuery } from '../dom/dom-query.ts';
import type { DOMArray } from '../dom/dom-array.ts';
import { resolvePrefix } from '../dom/namespace-of-prefix.ts';
import { makeNSTagSelector, type SelectorMaker } from '../dom/selector-makers.ts';

/** Written as text; absent values are left out. */
export type PropertyAttributes = Readonly<Record<string, unknown>>;

let createdContainers = 0;

/** Found by local name, whatever the prefix. The document must declare the prefix before anything is written. */
export class OoxmlPropertySet {
  readonly root: Element;
  /** Ends in "Pr". */
  readonly propertiesTag: string;
  readonly prefix: string;
  readonly makeNSSelector: SelectorMaker;
  readonly propertiesCache = new Map<string, Element[]>();
  _Pr: Element | undefined;

  constructor(root: Element, { propertiesTag, prefix = '' }: { readonly propertiesTag: string; readonly prefix?: string }) {
    if (!propertiesTag.endsWith('Pr')) throw new Error('propertiesTag must end in "Pr"');
    this.root = root;
    this.propertiesTag = propertiesTag;
    this.prefix = prefix;
    this.makeNSSelector = makeNSTagSelector(prefix);
  }

  ensureNamespace(name: string): string {
    return !this.prefix || name.startsWith(`${this.prefix}:`) ? name : `${this.prefix}:${name}`;
  }
  toSelector(name: string): string {
    return this.makeNSSelector`${name}`;
  }

  /** The container, once it exists. */
  get $Pr(): DOMArray | null {
    return this.findPr();
  }
  findPr(): DOMArray | null {
    const container = this.#findContainer();
    return container ? pageQuery(container) : null;
  }
  ensurePr(): DOMArray {
    return pageQuery(this.#ensureContainer());
  }
  html(): string {
    return this.#findContainer()?.outerHTML ?? '';
  }
  createElement(name: string): Element {
    const namespace = name.includes(':') ? resolvePrefix(this.root, name) : null;
    return this.root.ownerDocument.createElementNS(namespace, name);
  }

  findProperty(name: string, { noCache = false }: { readonly noCache?: boolean } = {}): DOMArray | null {
    const found = this.#findAll(name, noCache);
    return found.length ? pageQuery(found) : null;
  }
  ensureProperty(name: string): Element {
    const [found] = this.#findAll(name);
    if (found) return found;
    const element = this.createElement(this.ensureNamespace(name));
    this.#ensureContainer().append(element);
    this.propertiesCache.set(name, [element]);
    return element;
  }
  removeProperty(name: string): void {
    for (const element of this.#findAll(name, true)) element.remove();
    this.propertiesCache.delete(name);
  }
  setAttrs(element: Element, attributes: PropertyAttributes): void {
    for (const [name, value] of Object.entries(attributes)) {
      if (value === undefined || value === null) continue;
      element.setAttributeNS(name.includes(':') ? resolvePrefix(element, name) : null, name, String(value));
    }
  }

  getScalar(name: string): string | null {
    return this.#findAll(name)[0]?.getAttribute('val') ?? null;
  }
  setScalar<Value>(name: string, value: Value): Value {
    this.ensureProperty(name).setAttribute('val', String(value));
    return value;
  }
  setOrRemoveScalar<Value>(name: string, value: Value): Value {
    if (value) return this.setScalar(name, value);
    this.removeProperty(name);
    return value;
  }
  getBool(name: string): boolean {
    return this.#findAll(name).length > 0;
  }
  setBool(name: string, value: boolean): boolean {
    if (value) this.ensureProperty(name);
    else this.removeProperty(name);
    return value;
  }
  getHash(name: string): Record<string, string> {
    return attributesOf(this.#findAll(name)[0]);
  }
  setHash(name: string, attributes: PropertyAttributes): PropertyAttributes {
    this.setAttrs(this.ensureProperty(name), attributes);
    return attributes;
  }
  getArray(name: string): Record<string, string>[] {
    return this.#findAll(name, true).map(attributesOf);
  }
  setArray(name: string, list: readonly PropertyAttributes[] = [], parent: Element = this.#ensureContainer()): void {
    this.removeProperty(name);
    for (const attributes of list) this.pushToArray(name, attributes, parent);
  }
  pushToArray(name: string, attributes: PropertyAttributes, parent: Element = this.#ensureContainer()): Element {
    const element = this.createElement(this.ensureNamespace(name));
    parent.append(element);
    this.setAttrs(element, attributes);
    return element;
  }
  copyAs<Other>(Class: new (root: Element) => Other): Other {
    return new Class(this.root);
  }

  /** Containers stand before all other children. */
  #findContainer(): Element | undefined {
    if (this._Pr) return this._Pr;
    const localName = this.propertiesTag.split(':').at(-1)!;
    for (let child = this.root.firstElementChild; child?.tagName.endsWith('Pr'); child = child.nextElementSibling) {
      if (child.localName === localName) return (this._Pr = child);
    }
    return undefined;
  }
  #ensureContainer(): Element {
    const found = this.#findContainer();
    if (found) return found;
    const container = this.createElement(this.ensureNamespace(this.propertiesTag));
    container.setAttribute('id', `xmlProps_${(createdContainers++).toString(36)}`);
    this.root.prepend(container);
    return (this._Pr = container);
  }
  #findAll(name: string, noCache = false): Element[] {
    const known = noCache ? undefined : this.propertiesCache.get(name);
    if (known) return known;
    const localName = name.split(':').at(-1)!;
    const found = [...(this.#findContainer()?.getElementsByTagNameNS('*', localName) ?? [])];
    if (found.length && !noCache) this.propertiesCache.set(name, found);
    return found;
  }
}
