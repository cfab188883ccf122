/** Elements for Word templates, created in any XML document and without the library's own one. */
import { drawingMLNamespace, pictureNamespace, wordDrawingNamespace, wordNamespace } from '../dom/namespaces.ts';

export function hasTag(node: Node | null | undefined, localName: string): node is Element {
  const element = node as Element | null | undefined;
  return element?.namespaceURI === wordNamespace && element.localName.toLowerCase() === localName.toLowerCase();
}

export const prevSibling = (node: Node): Element | null => (node as Element).previousElementSibling;
export const nextSibling = (node: Node): Element | null => (node as Element).nextElementSibling;

/** Never the node itself. */
export function closestAncestor(node: Node, localName: string): Element | null {
  let ancestor = node.parentNode;
  while (ancestor && !hasTag(ancestor, localName)) ancestor = ancestor.parentNode;
  return ancestor;
}

const specialElements = new Map([
  ['\t', 'w:tab'],
  ['\u2011', 'w:noBreakHyphen'],
  ['\u00ad', 'w:softHyphen'],
]);

export function createRun(document: Document, text: string | null, runProperties?: Element | null): Element {
  const run = document.createElementNS(wordNamespace, 'w:r');
  if (runProperties) run.append(runProperties.cloneNode(true));
  if (text === null || text === undefined) return run;
  for (const piece of String(text).split(/([\t\u2011\u00ad])/)) {
    const special = specialElements.get(piece);
    const element = document.createElementNS(wordNamespace, special ?? 'w:t');
    if (!special) {
      element.setAttribute('xml:space', 'preserve');
      if (piece) element.append(piece);
    }
    run.append(element);
  }
  return run;
}

/** The properties are copied, the child is moved. */
export function createParagraph(document: Document, paragraphProperties?: Element | null, child?: Node | null): Element {
  const paragraph = document.createElementNS(wordNamespace, 'w:p');
  if (paragraphProperties) paragraph.append(paragraphProperties.cloneNode(true));
  if (child) paragraph.append(child);
  return paragraph;
}

export interface TemplateImage {
  /** EMU (914,400 an inch), as text. */
  readonly cx: string;
  readonly cy: string;
  /** Unlike any other drawing's in the document. */
  readonly uniqueInt: string;
  readonly pictureCount: number;
  /** Id of the relationship to the picture. */
  readonly rEmbed: string;
  readonly uri: string;
}

/** `uri` of every picture. */
export const LOCAL_DPI_EXTENSION = '28A0092B-C50C-407E-A947-70E740481C1C';

const drawingNamespaces: Readonly<Record<string, string>> = {
  w: wordNamespace,
  wp: wordDrawingNamespace,
  a: drawingMLNamespace,
  pic: pictureNamespace,
  a14: 'http://schemas.microsoft.com/office/drawing/2010/main',
};

/** A run with the picture in the line of text. The part must declare the prefix "r". */
export function createImage(document: Document, { cx, cy, uniqueInt, pictureCount, rEmbed, uri }: TemplateImage): Element {
  const make = (tagName: string, attributes: Readonly<Record<string, string>> = {}, ...children: Element[]): Element => {
    const element = document.createElementNS(drawingNamespaces[tagName.split(':')[0]!]!, tagName);
    for (const name in attributes) element.setAttribute(name, attributes[name]!);
    element.append(...children);
    return element;
  };
  const identity = { id: uniqueInt, name: `Picture ${pictureCount}` };
  const extension = make('a:ext', { uri: `{${uri}}` }, make('a14:useLocalDpi', { val: '0' }));
  const picture = make(
    'pic:pic',
    {},
    make('pic:nvPicPr', {}, make('pic:cNvPr', identity), make('pic:cNvPicPr')),
    make(
      'pic:blipFill',
      {},
      make('a:blip', { 'r:embed': rEmbed, cstate: 'print' }, make('a:extLst', {}, extension)),
      make('a:stretch', {}, make('a:fillRect')),
    ),
    make(
      'pic:spPr',
      {},
      make('a:xfrm', {}, make('a:off', { x: '0', y: '0' }), make('a:ext', { cx, cy })),
      make('a:prstGeom', { prst: 'rect' }, make('a:avLst')),
    ),
  );
  const inline = make(
    'wp:inline',
    { distT: '0', distB: '0', distL: '0', distR: '0' },
    make('wp:extent', { cx, cy }),
    make('wp:effectExtent', { l: '0', t: '0', r: '0', b: '0' }),
    make('wp:docPr', identity),
    make('wp:cNvGraphicFramePr', {}, make('a:graphicFrameLocks', { noChangeAspect: '1' })),
    make('a:graphic', {}, make('a:graphicData', { uri: pictureNamespace }, picture)),
  );
  return make('w:r', {}, make('w:drawing', {}, inline));
}

/** The old element's children move into the new one. @public */
export function replaceNode(newElement: Element, oldElement: Element): void {
  newElement.append(...oldElement.childNodes);
  oldElement.parentNode?.replaceChild(newElement, oldElement);
}

/** Without the ids of paragraphs and runs, which must not repeat. */
export function deepClone<Copied extends Node>(document: Document, node: Copied): Copied {
  const clone = document.importNode(node, true);
  const isBlockOrRun = (element: Node): element is Element => hasTag(element, 'p') || hasTag(element, 'r');
  const inside = (clone as unknown as Element).querySelectorAll?.('*|p, *|r') ?? [];
  for (const element of [clone, ...inside].filter(isBlockOrRun)) {
    for (const { name } of [...element.attributes]) element.removeAttribute(name);
  }
  return clone;
}

/** Adds the properties that the target does not set itself. */
export function mergeChildElements(document: Document, target: Element, source: Element): void {
  const own = new Set(Array.from(target.children, ({ tagName }) => tagName));
  for (const child of source.children) if (!own.has(child.tagName)) target.append(deepClone(document, child));
}
