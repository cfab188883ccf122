/** Relationships between the parts of a package. Targets may be relative to the part that names them, or absolute. */
import { parseXml } from '../dom/parse-xml.ts';

export interface Relationship {
  readonly id: string;
  readonly type: string;
  /** As written. */
  readonly target: string;
  /** In the package; undefined for a target outside of it. */
  readonly path: string | undefined;
}

export const folderOf = (path: string): string => path.slice(0, path.lastIndexOf('/') + 1);

export const relationshipsPathOf = (path: string): string => `${folderOf(path)}_rels/${path.slice(folderOf(path).length)}.rels`;

export function resolveTarget(sourcePath: string, target: string): string {
  const segments: string[] = [];
  for (const segment of (target.startsWith('/') ? target : folderOf(sourcePath) + target).split('/')) {
    if (segment === '..') segments.pop();
    else if (segment && segment !== '.') segments.push(segment);
  }
  return segments.join('/');
}

export const readRelationships = (xml: string | undefined, sourcePath: string): Relationship[] =>
  xml ? listRelationships(parseXml(xml), sourcePath) : [];

export const listRelationships = (relationships: Document, sourcePath: string): Relationship[] =>
  Array.from(relationships.querySelectorAll('*|Relationship'), (element) => {
    const target = element.getAttribute('Target') ?? '';
    const path = element.getAttribute('TargetMode') === 'External' ? undefined : resolveTarget(sourcePath, target);
    return { id: element.getAttribute('Id') ?? '', type: element.getAttribute('Type') ?? '', target, path };
  });
