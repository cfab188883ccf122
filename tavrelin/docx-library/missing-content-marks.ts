/** Drawings, pictures, objects and formulas, which our HTML cannot carry: marks stand for them until an import replaces them. */
import type { Docx } from './docx.ts';

export interface MissingContent {
  /** Finds the mark in its paragraph. */
  readonly className: string;
  readonly text: string;
}

const names: Readonly<Record<string, string>> = { drawing: 'DRAWING', pict: 'GRAPHIC', OLEObject: 'OBJECT', oMath: 'EQUATION' };

export function findMissingContent(docx: Docx, paragraph: Element, index: number, item: Element, text: string): MissingContent | undefined {
  const content = docx.getNonTextContent(item).find((each) => isOwn(item, each) && !holdsOnlyTextBoxes(each) && !isPlainLine(each));
  if (!content) return undefined;
  const isObject = content.localName === 'OLEObject';
  const node = isObject ? content : item;
  const hash = hashText(new XMLSerializer().serializeToString(node)).toString(36);
  const className = `${isObject ? 'missingoleobject' : 'missingcontent'}__${paragraph.localName}_${index}__${node.localName}_${hash}`;
  return { className, text: readText(content, text) || `MISSING ${names[content.localName] ?? item.localName.toUpperCase()}` };
}

function readText(content: Element, itemText: string): string {
  const equation = content.localName === 'oMath' ? content : content.querySelector('*|oMath');
  if (equation) return equation.textContent;
  if (content.localName === 'oMathPara') return '';
  return itemText || Array.from(findOwn(content, '*|t'), (element) => element.textContent).join('');
}

/** Their text is read beside the paragraph. */
const holdsOnlyTextBoxes = (content: Element): boolean =>
  content.querySelector('*|txbxContent') !== null && !findOwn(content, '*|blip, *|imagedata').length;

/** Drawn to part paragraphs or to sign on: nothing is missing without it. */
function isPlainLine(content: Element): boolean {
  const shapes = [
    ...content.querySelectorAll('*|line, *|rect, *|oval, *|roundrect, *|polyline, *|shape, *|wsp, *|graphicData > :not(*|wsp)'),
  ];
  const isLine = (shape: Element) =>
    shape.localName === 'line' ||
    shape.getAttribute('o:hr') === 't' ||
    /^#_x0000_t(?:20|32)$/.test(shape.getAttribute('type') ?? '') ||
    /^(?:line|straightConnector1)$/.test(shape.querySelector('*|prstGeom')?.getAttribute('prst') ?? '');
  return shapes.length > 0 && shapes.every(isLine);
}

const findOwn = (content: Element, selector: string): Element[] =>
  [...content.querySelectorAll(selector)].filter((element) => isOwn(content, element));

/** Not in a text box there. */
const isOwn = (content: Element, element: Element): boolean => !content.contains(element.closest('*|txbxContent'));

function hashText(text: string): number {
  let hash = 5381;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code < 0xdc00 || code > 0xdfff) hash = Math.imul(hash, 33) ^ code; // each character once, also above FFFF
  }
  return hash >>> 0;
}
