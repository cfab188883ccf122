/** Our stored values in a Word document, in a namespace that Word is told to ignore. */
import { DEFAULT_PROPERTY_OWNER } from './claim-tags.ts';
import type { Docx } from '../docx.ts';
import { namespaces } from '../dom/namespaces.ts';
import { declareNs } from '../ooxml-functions.ts';
import { OoxmlPropertySet, type PropertyAttributes } from './ooxml-property-set.ts';

const PREFIX = 'qv';
const IGNORABLE = 'mc:Ignorable';
const wordsOf = (element: Element, attribute: string): string[] => element.getAttribute(attribute)?.split(/\s+/).filter(Boolean) ?? [];

/** `owner` names the container: "docx" (also when absent) or `TAGS.specificationPropertyOwner`. */
export class DocxPropertyManager {
  ignorePropertiesNamespace({ wDocument }: Docx): void {
    declareNs(wDocument, PREFIX);
    declareNs(wDocument, 'mc');
    const ignorable = wordsOf(wDocument, IGNORABLE);
    if (!ignorable.includes(PREFIX)) wDocument.setAttributeNS(namespaces.mc, IGNORABLE, [...ignorable, PREFIX].join(' '));
  }
  removeNamespace({ wDocument }: Docx): void {
    wDocument.removeAttribute(`xmlns:${PREFIX}`);
    const ignorable = wordsOf(wDocument, IGNORABLE);
    if (!ignorable.includes(PREFIX)) return;
    const others = ignorable.filter((word) => word !== PREFIX);
    if (others.length) wDocument.setAttributeNS(namespaces.mc, IGNORABLE, others.join(' '));
    else wDocument.removeAttribute(IGNORABLE);
  }
  hasNamespace({ wDocument }: Docx): boolean {
    return wDocument.lookupNamespaceURI(PREFIX) !== null;
  }

  getPropertyManager(element: Element, owner: string = DEFAULT_PROPERTY_OWNER): OoxmlPropertySet {
    return new OoxmlPropertySet(element, { prefix: PREFIX, propertiesTag: owner.endsWith('Pr') ? owner : `${owner}Pr` });
  }
  getScalarProperty(element: Element, name: string, owner?: string): string | null {
    return this.getPropertyManager(element, owner).getScalar(name);
  }
  setScalarProperty(element: Element, name: string, value: unknown, owner?: string): void {
    this.getPropertyManager(element, owner).setScalar(name, value);
  }
  getBoolProperty(element: Element, name: string, owner?: string): boolean {
    return this.getPropertyManager(element, owner).getBool(name);
  }
  setBoolProperty(element: Element, name: string, value: boolean, owner?: string): void {
    this.getPropertyManager(element, owner).setBool(name, value);
  }
  getHashProperty(element: Element, name: string, owner?: string): Record<string, string> {
    return this.getPropertyManager(element, owner).getHash(name);
  }
  setHashProperty(element: Element, name: string, attributes: PropertyAttributes, owner?: string): void {
    this.getPropertyManager(element, owner).setHash(name, attributes);
  }
  getArrayProperty(element: Element, name: string, owner?: string): Record<string, string>[] {
    return this.getPropertyManager(element, owner).getArray(name);
  }
  setArrayProperty(element: Element, name: string, list: readonly PropertyAttributes[], owner?: string): void {
    this.getPropertyManager(element, owner).setArray(name, list);
  }
  pushToArrayProperty(element: Element, name: string, attributes: PropertyAttributes, owner?: string): void {
    this.getPropertyManager(element, owner).pushToArray(name, attributes);
  }
}
