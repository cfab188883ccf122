/** HTML of the editor as runs of a Word part: text with its formats, pictures and bookmarks. */
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { createImage, createRun, LOCAL_DPI_EXTENSION } from '../../docx-library/templates/template-elements.ts';
import { takeBookmarkId } from './bookmark-ids.ts';
import type { RelMap } from './template-data.ts';

/** Run properties by tag. */
const formats: Readonly<Record<string, readonly [name: string, value: string]>> = {
  sub: ['vertAlign', 'subscript'],
  sup: ['vertAlign', 'superscript'],
  u: ['u', 'single'],
  s: ['strike', 'true'],
  i: ['i', 'true'],
  em: ['i', 'true'],
  b: ['b', 'true'],
  strong: ['b', 'true'],
  mark: ['highlight', 'red'],
};

interface Piece {
  readonly tags: readonly string[];
  readonly bookmark: string | undefined;
  text: string;
  readonly picture?: RelMap[string];
}

/** Pictures that the file does not have are left out. The HTML is parsed where nothing in it runs. */
export function htmlRunProperties(part: Document, html: string, relMap: RelMap = {}): Element[] {
  const pieces: Piece[] = [];
  const read = (node: Node, tags: readonly string[], bookmark: string | undefined): void => {
    if (node.nodeType === Node.TEXT_NODE) addText(pieces, { tags, bookmark, text: node.textContent! });
    else if (!(node instanceof Element)) return;
    else if (node.localName === 'img') {
      const picture = relMap[node.getAttribute('data-src-hash') ?? ''];
      if (picture) pieces.push({ tags, bookmark, text: '', picture });
    } else {
      const inner = node.localName in formats ? [...tags, node.localName] : tags;
      for (const child of node.childNodes) read(child, inner, node.getAttribute('data-bookmark') ?? bookmark);
    }
  };
  read(new DOMParser().parseFromString(`<body>${html}`, 'text/html').body, [], undefined);

  let pictureCount = 0;
  return pieces.flatMap(({ tags, bookmark, text, picture }) => {
    const run = picture ? makePicture(part, picture, ++pictureCount) : createRun(part, text, makeProperties(part, tags));
    return bookmark === undefined ? [run] : wrapInBookmark(part, bookmark, run);
  });
}

function addText(pieces: Piece[], piece: Piece): void {
  const last = pieces.at(-1);
  const joins =
    last && !last.picture && last.bookmark === undefined && piece.bookmark === undefined && last.tags.join() === piece.tags.join();
  if (joins) last.text += piece.text;
  else pieces.push(piece);
}

function makeProperties(part: Document, tags: readonly string[]): Element | null {
  if (!tags.length) return null;
  const properties = part.createElementNS(wordNamespace, 'w:rPr');
  for (const [name, value] of new Map(tags.map((tag) => formats[tag]!))) {
    const property = part.createElementNS(wordNamespace, `w:${name}`);
    property.setAttributeNS(wordNamespace, 'w:val', value);
    insertInOrder(properties, property);
  }
  return properties;
}

function makePicture(part: Document, { rId, cx, cy }: RelMap[string], pictureCount: number): Element {
  const uniqueInt = `1${String(Math.floor(Math.random() * 1e9)).padStart(9, '0')}`;
  return createImage(part, { cx: `${cx}`, cy: `${cy}`, uniqueInt, pictureCount, rEmbed: rId, uri: LOCAL_DPI_EXTENSION });
}

/** Counted on from the document's bookmarks: Word drops one whose id is taken. */
function wrapInBookmark(part: Document, name: string, run: Element): Element[] {
  const id = takeBookmarkId(part);
  const [start, end] = ['bookmarkStart', 'bookmarkEnd'].map((tagName) => part.createElementNS(wordNamespace, `w:${tagName}`));
  for (const mark of [start!, end!]) mark.setAttributeNS(wordNamespace, 'w:id', id);
  start!.setAttributeNS(wordNamespace, 'w:name', name);
  return [start!, run, end!];
}
