/** Stretches of text with one look, and the HTML made of them. */
import { findChildByTag, getOoxAttr } from './ooxml-functions.ts';
import { claimTextClass, type OoxmlClaimTag } from './patent/claim-tags.ts';
import type { StyleInspectors } from './formatting/style-inspectors.ts';

export interface HtmlWrapper {
  readonly name: 'ins' | 'del' | 'mark' | 'span';
  readonly className?: string;
  readonly attributes?: Readonly<Record<string, string>>;
}

export interface HtmlPiece {
  readonly key: string;
  readonly formats: readonly HtmlWrapper[];
  readonly claimTags: readonly OoxmlClaimTag[];
  /** The first one is the innermost. */
  readonly wrappers: readonly HtmlWrapper[];
  text: string;
}

interface PieceOptions {
  readonly style?: StyleInspectors;
  readonly claimTags?: readonly OoxmlClaimTag[];
  readonly wrappers?: readonly HtmlWrapper[];
}

/** Each look that HTML carries; later ones stand around earlier ones. */
function readFormats(style: StyleInspectors): HtmlWrapper[] {
  const formats: object[] = [];
  const color = style.getAttr('highlightColor');
  if (color && color !== 'none') formats.push({ name: 'mark', attributes: { 'data-oox-highlight-color': color } });
  const position = style.getAttr('vertAlign') ?? moved(style);
  if (position === 'superscript' || position === 'subscript') formats.push({ name: position === 'superscript' ? 'sup' : 'sub' });
  if (style.getAttr('inserted')) formats.push({ name: 'ins' });
  if (style.getAttr('deleted')) formats.push({ name: 'del' });
  if (style.getAttr('italic')) formats.push({ name: 'i' });
  if (style.getAttr('bold')) formats.push({ name: 'b' });
  return formats as HtmlWrapper[];
}

/** Other programs write "H₂O" with a small 2 that is moved down by half points. A moved text of full size is only put straight. */
function moved({ subject }: StyleInspectors): 'superscript' | 'subscript' | undefined {
  const properties = findChildByTag(subject, 'w:rPr');
  const by = Number(getOoxAttr(findChildByTag(properties, 'w:position'), 'w:val'));
  return by && findChildByTag(properties, 'w:sz') ? (by > 0 ? 'superscript' : 'subscript') : undefined;
}

export function makePiece(text: string, { style, claimTags = [], wrappers = [] }: PieceOptions): HtmlPiece {
  const formats = style ? readFormats(style) : [];
  const looks = [...formats, ...wrappers].map(
    ({ name, className = '', attributes }) => `${name}.${className}${Object.values(attributes ?? {})}`,
  );
  const isTabs = /^\t+$/.test(text);
  return { key: [...looks, ...claimTags, isTabs ? 'tab' : ''].join(';'), formats, claimTags, wrappers, text };
}

/** Joins it with the last piece when both look the same. Marks stand for one thing each. */
export function pushPiece(pieces: HtmlPiece[], piece: HtmlPiece): void {
  if (!piece.text && !/\b(?:claim|comment)/.test(piece.key)) return;
  const last = pieces.at(-1);
  const isMark = piece.wrappers.some(({ name }) => name === 'mark');
  if (last?.key === piece.key && !isMark) last.text += piece.text;
  else pieces.push(piece);
}

export function renderPieces(pieces: readonly HtmlPiece[]): HTMLParagraphElement {
  const paragraph = document.createElement('p');
  for (const { text, claimTags, wrappers, formats } of pieces) {
    const content = text
      .split('\r')
      .flatMap((line, index): (string | Node)[] => [...(index > 0 ? [document.createElement('br')] : []), ...(line ? [line] : [])]);
    const spans: HtmlWrapper[] = claimTags.length ? [{ name: 'span', className: claimTags.map(claimTextClass).join(' ') }] : [];
    const around = [...wrappers, ...spans, ...formats];
    paragraph.append(...around.reduce<(string | Node)[]>((inner, wrapper) => [wrap(inner, wrapper)], content));
  }
  joinEqualSiblings(paragraph);
  return paragraph;
}

function wrap(content: readonly (string | Node)[], { name, className, attributes = {} }: HtmlWrapper): Element {
  const element = document.createElement(name);
  if (className) element.className = className;
  for (const key in attributes) element.setAttribute(key, attributes[key]!);
  element.append(...content);
  return element;
}

/** "<b>a</b><b><i>b</i></b>" becomes "<b>a<i>b</i></b>". */
function joinEqualSiblings(paragraph: Element): void {
  for (const element of paragraph.querySelectorAll('ins, del, i, b')) {
    for (let next = element.nextSibling; next && isEqualElement(element, next); next = element.nextSibling) {
      element.append(...next.childNodes);
      (next as Element).remove();
    }
    if (!element.firstChild) element.remove();
  }
}

const isEqualElement = (element: Element, node: Node): boolean =>
  node.nodeName === element.nodeName && element.cloneNode().isEqualNode(node.cloneNode());
