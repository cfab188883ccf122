/** The lists that a Word package keeps of its parts: their content types, and the relationships of the main document. */
import { parse } from '../dom/dom-nodes.ts';
import { contentTypesNamespace, relationshipsNamespace } from '../dom/namespaces.ts';
import { emptyParts, isPartKind, parsePart, type PartData, type PartKind } from './package-parts.ts';
import { folderOf, listRelationships } from './package-relationships.ts';
import { parseXml } from '../dom/parse-xml.ts';
import { w } from '../dom/selector-makers.ts';

const fileNameOf = (path: string): string => path.slice(folderOf(path).length);

export class PackageIndex {
  readonly #types: Document;
  readonly #relationships: Document;
  readonly #parts: PartData;
  readonly #mainPath: string;
  hasNewTypes = false;
  hasNewRelationships = false;

  constructor(contentTypes: string, mainRelationships: string, parts: PartData) {
    this.#types = parseXml(contentTypes);
    this.#relationships = parseXml(mainRelationships || `<Relationships xmlns="${relationshipsNamespace}"/>`);
    this.#parts = parts;
    this.#mainPath = parts['document.xml'].path;
  }

  get contentTypesXml(): string {
    return new XMLSerializer().serializeToString(this.#types.documentElement);
  }
  get relationshipsXml(): string {
    return new XMLSerializer().serializeToString(this.#relationships.documentElement);
  }

  /** Strict readers refuse a package that lists parts which it lacks. */
  removeMissing(isThere: (path: string) => boolean): void {
    const known = new Set(Object.values(this.#parts).map(({ path }) => path));
    const isGone = (path: string | undefined) => path !== undefined && known.has(path) && !isThere(path);
    for (const override of this.#findOverrides()) {
      if (!isGone(override.getAttribute('PartName')?.slice(1))) continue;
      override.remove();
      this.hasNewTypes = true;
    }
    const elements = this.#relationships.querySelectorAll('*|Relationship');
    for (const [index, { path }] of listRelationships(this.#relationships, this.#mainPath).entries()) {
      if (!isGone(path)) continue;
      elements[index]!.remove();
      this.hasNewRelationships = true;
    }
  }

  /** Lists the content type of a part that we know by its file name. False when nothing was to be done. */
  declare(path: string): boolean {
    const kind = fileNameOf(path);
    const contentType = isPartKind(kind) ? this.#parts[kind].contentType : undefined;
    if (!contentType || this.#findOverrides().some((override) => override.getAttribute('PartName') === `/${path}`)) return false;
    defineContentType(this.#types.documentElement, path, contentType);
    this.hasNewTypes = true;
    return true;
  }

  /** Links a part to the main document unless it is. */
  relate(kind: PartKind): void {
    const { path, relationshipType } = this.#parts[kind];
    if (listRelationships(this.#relationships, this.#mainPath).some((relationship) => relationship.path === path)) return;
    appendRelationship(this.#relationships.documentElement, path, relationshipType);
    this.hasNewRelationships = true;
  }

  #findOverrides(): Element[] {
    return [...this.#types.querySelectorAll('*|Override')];
  }
}

export function defineContentType(types: Element, path: string, contentType: string): void {
  const override = types.ownerDocument.createElementNS(contentTypesNamespace, 'Override');
  override.setAttribute('PartName', `/${path}`);
  override.setAttribute('ContentType', contentType);
  types.append(override);
}

export function appendRelationship(relationships: Element, path: string, type: string | undefined): void {
  if (!type) throw new Error(`can't add relationship for ${path}`);
  const numbers = Array.from(relationships.children, (element) => Number(/^\D*(\d+)/.exec(element.getAttribute('Id') ?? '')?.[1] ?? 0));
  const relationship = relationships.ownerDocument.createElementNS(relationshipsNamespace, 'Relationship');
  relationship.setAttribute('Id', `rId${Math.max(0, ...numbers) + 1}`);
  relationship.setAttribute('Type', type);
  relationship.setAttribute('Target', fileNameOf(path));
  relationships.append(relationship);
}

/** In order of appearance. */
export const findPackageAuthors = (comments: string): string[] => {
  const authors = Array.from(
    parsePart('comments', comments).querySelectorAll(w`[author]`),
    (element) => element.getAttribute('w:author') ?? '',
  );
  return [...new Set(authors)];
};

export function makePeople(authors: readonly string[]): string {
  const people = parse(emptyParts.people, 'text/xml');
  const root = people.documentElement;
  for (const author of authors) {
    const person = people.createElementNS(root.namespaceURI, 'w15:person');
    person.setAttributeNS(root.namespaceURI, 'w15:author', author);
    root.append(person);
  }
  return new XMLSerializer().serializeToString(people);
}
