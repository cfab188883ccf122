/** Checks a written Word file as strict readers do. Every test that writes one ends with this. */
import { commands } from 'vitest/browser';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { parse } from '../dom/dom-nodes.ts';
import { resolveTarget } from '../package/package-relationships.ts';
import { findMisplaced } from '../dom/schema-order.ts';

/** What is wrong; nothing when the file is good. */
export async function findFaults(bytes: Uint8Array): Promise<string[]> {
  const zip = await ZipArchive.open(bytes);
  const paths = new Set(zip.entries.map(({ path }) => path));
  const faults: string[] = [];
  const trees = new Map<string, Document>();
  for (const entry of zip.entries) {
    if (!/\.(xml|rels)$/.test(entry.path)) continue;
    try {
      trees.set(entry.path, parse(await entry.text(), 'text/xml'));
    } catch (error) {
      faults.push(`${entry.path} is not well formed: ${(error as Error).message}`);
    }
  }

  const types = trees.get('[Content_Types].xml')!;
  const extensions = new Set(Array.from(types.querySelectorAll('Default'), (el) => el.getAttribute('Extension')!.toLowerCase()));
  const declared = Array.from(types.querySelectorAll('Override'), (el) => el.getAttribute('PartName')!.slice(1));
  for (const path of declared) if (!paths.has(path)) faults.push(`the content type of ${path} is declared, but the part is missing`);
  if (new Set(declared).size < declared.length) faults.push('a content type is declared twice');
  for (const path of paths) {
    if (path !== '[Content_Types].xml' && !declared.includes(path) && !extensions.has(path.split('.').at(-1)!.toLowerCase())) {
      faults.push(`${path} has no content type`);
    }
  }

  const targets = new Set<string>();
  for (const [path, tree] of trees) {
    if (!path.endsWith('.rels')) continue;
    const source = path.replace('_rels/', '').replace(/\.rels$/, '');
    const relationships = [...tree.querySelectorAll('Relationship')];
    const ids = relationships.map((el) => el.getAttribute('Id'));
    if (new Set(ids).size < ids.length) faults.push(`${path} has an id twice`);
    for (const relationship of relationships) {
      if (relationship.getAttribute('TargetMode') === 'External') continue;
      const target = resolveTarget(source, relationship.getAttribute('Target')!.replace(/#.*/, ''));
      if (!paths.has(target)) faults.push(`${path} leads to ${target}, which is missing`);
      targets.add(target);
    }
    const used = Array.from(trees.get(source)?.querySelectorAll('*') ?? []).flatMap((el) =>
      [...el.attributes].filter(({ name }) => /^r:(id|embed|link)$/.test(name)).map(({ value }) => value),
    );
    for (const id of new Set(used)) if (id && !ids.includes(id)) faults.push(`${source} uses the relationship ${id}, which is missing`);
  }
  for (const path of declared)
    if (paths.has(path) && !targets.has(path) && !path.endsWith('.rels')) faults.push(`nothing leads to ${path}`);

  for (const [path, tree] of trees) if (path.startsWith('word/') && !path.endsWith('.rels')) faults.push(...findMarkupFaults(path, tree));
  return [...faults, ...findLostNames(trees)];
}

/** Styles, lists and comments that the text names, and that other parts define. */
function findLostNames(trees: ReadonlyMap<string, Document>): string[] {
  const valuesOf = (tree: Document | undefined, selector: string, attribute: string) =>
    new Set(Array.from(tree?.querySelectorAll(selector) ?? [], (element) => element.getAttribute(attribute)));
  const text = trees.get('word/document.xml');
  const names = [
    ['style', valuesOf(text, '*|pStyle', 'w:val'), valuesOf(trees.get('word/styles.xml'), '*|style', 'w:styleId')],
    ['list', valuesOf(text, '*|numId', 'w:val'), valuesOf(trees.get('word/numbering.xml'), '*|num', 'w:numId').add('0')],
    ['comment', valuesOf(text, '*|commentReference', 'w:id'), valuesOf(trees.get('word/comments.xml'), '*|comment', 'w:id')],
    ['end of the comment', valuesOf(text, '*|commentRangeStart', 'w:id'), valuesOf(text, '*|commentRangeEnd', 'w:id')],
  ] as const;
  return names.flatMap(([kind, used, known]) =>
    [...used].filter((name) => !known.has(name)).map((name) => `the ${kind} ${name} is missing`),
  );
}

function findMarkupFaults(path: string, tree: Document): string[] {
  const faults: string[] = [];
  const seen = new Set<string>();
  const count = (kind: string, id: string | null) => {
    if (id !== null && seen.has(`${kind} ${id}`)) faults.push(`${path} has the ${kind} ${id} twice`);
    seen.add(`${kind} ${id}`);
  };
  for (const element of tree.querySelectorAll('*')) {
    const { localName, tagName } = element;
    if (!element.namespaceURI) faults.push(`${path}: ${tagName} is no element of Word`);
    if (localName === 'tc' && !/^(?:p|sdt)$/.test(element.lastElementChild?.localName ?? ''))
      faults.push(`${path}: a cell ends without a paragraph`);
    const id = element.getAttribute('w:id');
    if (tagName.startsWith('w:') && id !== null && (!/^-?\d+$/.test(id) || Math.abs(Number(id)) >= 2 ** 31))
      faults.push(`${path}: ${tagName} has the id ${id}`);
    if (['ins', 'del', 'rPrChange', 'pPrChange'].includes(localName) && tagName.startsWith('w:')) count('change', id);
    if (['comment', 'bookmarkStart', 'commentRangeStart', 'commentReference'].includes(localName)) count(localName, id);
    if (localName === 'docPr') count('drawing', element.getAttribute('id'));
    if (localName === 'p') count('paragraph id', element.getAttribute('w14:paraId'));
    const misplaced = tagName.startsWith('w:') ? findMisplaced(element) : undefined;
    if (misplaced) faults.push(`${path}: ${misplaced.tagName} stands in the wrong place of ${tagName}`);
    if (localName === 'p' && element.querySelector(':scope > *|pPr') && element.firstElementChild!.localName !== 'pPr') {
      if (!element.firstElementChild!.tagName.startsWith('qv:')) faults.push(`${path}: w:pPr is not first in its paragraph`);
    }
    if (tagName === 'w:t' && element.closest('*|del')) faults.push(`${path}: w:t inside a deletion`);
  }
  return faults;
}

/** How LibreOffice reads the file: its text, its comments and its tracked changes. Undefined where it is not installed. */
export async function readWithOffice(bytes: Uint8Array): Promise<OfficeReading | undefined> {
  const base64 = btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
  const xml = await commands.convertWithOffice(base64, 'docx', 'fodt');
  if (xml === null) return undefined;
  const tree = parse(xml, 'text/xml');
  return {
    comments: Array.from(tree.querySelectorAll('*|annotation'), (el) =>
      Array.from(el.querySelectorAll('*|p'), (paragraph) => paragraph.textContent).join('\n'),
    ),
    changes: Array.from(
      tree.querySelectorAll('*|changed-region > *'),
      (el) => `${el.localName} by ${el.querySelector('*|creator')?.textContent}`,
    ),
    text: tree.querySelector('*|body > *|text')?.textContent ?? '',
  };
}

export interface OfficeReading {
  readonly comments: readonly string[];
  /** Such as "deletion by Ann". */
  readonly changes: readonly string[];
  readonly text: string;
}
