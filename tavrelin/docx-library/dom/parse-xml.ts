/**
 * Parses the XML of large Word parts some five times as fast as the browser, by copying elements whose start tags it has seen before.
 * It knows plain elements, attributes and text only. Anything else, and whatever is not well formed, goes to the browser's own parser.
 */
import { parse } from './dom-nodes.ts';

const NAME = String.raw`[A-Za-z_][\w.-]*(?::[A-Za-z_][\w.-]*)?`;
const ROOT = new RegExp(`^(\\ufeff?\\s*(?:<\\?xml[^>]*\\?>)?\\s*<(${NAME})(?:\\s[^<>]*)?)>`);
const START_TAG = new RegExp(`^(${NAME})((?:\\s+${NAME}\\s*=\\s*(?:"[^"<]*"|'[^'<]*'))*)\\s*(\\/?)$`);
const ATTRIBUTE = new RegExp(`(${NAME})\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'g');
/** Characters that XML does not allow. */
const FORBIDDEN = /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/;
/** Below it the browser is as fast. */
const SMALL = 5000;

/** The browser refuses what could exhaust its memory. */
const DEEPEST = 1000;

const XMLNS = 'http://www.w3.org/2000/xmlns/';

/** Refuses document types, which Word never writes: they could make a small file expand without end. */
export function parseXml(xml: string): Document {
  if (xml.includes('<!DOCTYPE')) throw new Error('document types are not allowed');
  return (xml.length > SMALL && parsePlain(xml)) || parse(xml, 'text/xml');
}

/** What stands between the last declaration of a namespace and the next. */
interface Scope {
  readonly namespaces: ReadonlyMap<string, string>;
  readonly elements: Map<string, Element>;
}

/** Undefined for what is not plain. */
export function parsePlain(xml: string): Document | undefined {
  const root = ROOT.exec(xml);
  if (!root || root[1]!.endsWith('/') || FORBIDDEN.test(xml) || xml.includes(']]>')) return undefined;
  const document = new DOMParser().parseFromString(`${root[1]}/>`, 'text/xml');
  let parent: Element = document.documentElement;
  if (parent.nodeName !== root[2]) return undefined;

  let scope = makeScope(new Map([['xml', parent.lookupNamespaceURI('xml') ?? '']]), parent);
  const scopes: Scope[] = [];
  const names: string[] = [root[2]!];
  for (let at = root[0].length; ;) {
    const start = xml.indexOf('<', at);
    if (start < 0) return undefined;
    if (start > at) {
      const text = decode(xml.slice(at, start));
      if (text === undefined) return undefined;
      parent.append(text);
    }
    const end = xml.indexOf('>', start);
    if (end < 0) return undefined;
    at = end + 1;

    if (xml.charCodeAt(start + 1) === 47) {
      if (xml.slice(start + 2, end) !== names.pop()) return undefined;
      if (!names.length) return xml.slice(at).trim() ? undefined : document;
      parent = parent.parentElement!;
      scope = scopes.pop()!;
      continue;
    }
    const tag = xml.slice(start + 1, end);
    let element = scope.elements.get(tag);
    let inner = scope;
    if (!element) {
      const declares = tag.includes('xmlns');
      const made = makeElement(document, tag, scope);
      if (!made) return undefined;
      element = made;
      if (declares) inner = makeScope(scope.namespaces, element);
      else scope.elements.set(tag, element);
    }
    const copy = inner === scope ? (element.cloneNode() as Element) : element;
    parent.append(copy);
    if (tag.endsWith('/')) continue;
    if (names.length === DEEPEST) return undefined;
    names.push(copy.nodeName);
    scopes.push(scope);
    scope = inner;
    parent = copy;
  }
}

function makeScope(outer: ReadonlyMap<string, string>, element: Element): Scope {
  const attributes = Array.from(element.attributes, ({ name, value }) => [name, value] as const);
  return { namespaces: withDeclarations(outer, attributes), elements: new Map() };
}

function withDeclarations(outer: ReadonlyMap<string, string>, attributes: readonly (readonly [string, string | undefined])[]) {
  const namespaces = new Map(outer);
  for (const [name, value] of attributes) {
    if (name === 'xmlns') namespaces.set('', value!);
    else if (name.startsWith('xmlns:')) namespaces.set(name.slice(6), value!);
  }
  return namespaces;
}

function makeElement(document: Document, tag: string, scope: Scope): Element | undefined {
  const parts = START_TAG.exec(tag);
  if (!parts) return undefined;
  const [, qualifiedName = '', list = ''] = parts;
  const prefix = qualifiedName.slice(0, Math.max(0, qualifiedName.indexOf(':')));
  if (/[\t\n\r]/.test(list)) return undefined; // they would become blanks
  const attributes = Array.from(list.matchAll(ATTRIBUTE), ([, name, double, single]) => [name!, decode(double ?? single!)] as const);
  if (attributes.some(([, value]) => value === undefined)) return undefined;
  const declared = list.includes('xmlns') ? withDeclarations(scope.namespaces, attributes) : scope.namespaces;
  const namespace = declared.get(prefix);
  if (prefix && !namespace) return undefined;
  const element = document.createElementNS(namespace || null, qualifiedName);
  for (const [name, value] of attributes) {
    const colon = name.indexOf(':');
    const isDeclaration = name === 'xmlns' || name.startsWith('xmlns:');
    const uri = isDeclaration ? XMLNS : colon < 0 ? null : declared.get(name.slice(0, colon));
    if (uri === undefined || element.hasAttributeNS(uri, name.slice(colon + 1))) return undefined;
    element.setAttributeNS(uri, name, value!);
  }
  return element;
}

const entities: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Undefined for entities that only a document type could declare. */
function decode(text: string): string | undefined {
  if (text.includes('\r')) text = text.replace(/\r\n?/g, '\n');
  if (!text.includes('&')) return text;
  let isKnown = true;
  const decoded = text.replace(/&(?:#(\d{1,7}|x[\da-f]{1,6});|(\w+);)?/gi, (_, code: string | undefined, name: string | undefined) => {
    const number = code && Number(`0${code}`.replace(/^0(?=\d)/, ''));
    const character = number && number <= 0x10ffff ? String.fromCodePoint(number) : Object.hasOwn(entities, name ?? '') && entities[name!];
    if (!character || FORBIDDEN.test(character)) isKnown = false;
    return character || '';
  });
  return isKnown ? decoded : undefined;
}
