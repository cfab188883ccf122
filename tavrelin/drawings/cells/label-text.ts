/**
 * The words of a cell: its own label or the name of its part, as plain text with the style of its pieces.
 * A paragraph that holds only a no-break space reads as CARRIAGE_RETURN: the number behind the label starts a line of its own there.
 */
import { applyStatusCase } from '../../claim-language/claims/status-case.ts';
import type { ElementAttributes, RuntimeAttributes } from './cell-attributes.ts';
import type { DisplayCase } from './cell-styles.ts';

export const CARRIAGE_RETURN = '\r';

/** SVG attributes of a piece of the text. Later ones lie over earlier ones. */
export interface TextAnnotation {
  readonly start: number;
  readonly end: number;
  readonly attrs: Readonly<Record<string, string>>;
}

export interface TextRendering {
  readonly bold?: boolean | undefined;
  readonly italic?: boolean | undefined;
  readonly underline?: boolean | undefined;
  readonly strikethrough?: boolean | undefined;
}

export interface LabelText {
  readonly text: string;
  readonly textAnnotations: readonly TextAnnotation[];
}

export interface LabelTextOptions {
  /** Shows a part. */
  readonly isNumbered: boolean;
  /** HTML, as the name of the part. */
  readonly label?: string | undefined;
  readonly partName?: string | undefined;
  readonly displayCase?: DisplayCase | undefined;
  readonly textRendering?: TextRendering | undefined;
}

type LabelledCell = Partial<Pick<ElementAttributes, 'label' | 'partId' | 'displayCase' | TextStyleName>> & Partial<RuntimeAttributes>;
type TextStyleName = 'textBold' | 'textItalic' | 'textUnderline' | 'textStrikethrough';

export const labelTextOf = (cell: LabelledCell): LabelText =>
  labelTextFromHtml({ ...cell, isNumbered: Boolean(cell.partId), textRendering: textRenderingOf(cell) });

export const textRenderingOf = (cell: LabelledCell): TextRendering => ({
  bold: cell.textBold,
  italic: cell.textItalic,
  underline: cell.textUnderline,
  strikethrough: cell.textStrikethrough,
});

export function labelTextFromHtml({ isNumbered, label, partName, displayCase, textRendering = {} }: LabelTextOptions): LabelText {
  const html = (typeof label === 'string' || !isNumbered ? label : partName) ?? '';
  const isUpper = displayCase === 'uppercase';
  const textAnnotations: TextAnnotation[] = [];
  let text = '';
  let endsParagraph = false;
  const read = (node: Node, elements: readonly string[]) => {
    if (endsParagraph) text += '\n';
    endsParagraph = false;
    const name = node.nodeName.toLowerCase();
    if (name === 'br') text += '\n';
    else if (node.nodeType === Node.TEXT_NODE) {
      const start = text.length;
      const own = node.nodeValue === '\u00a0' ? CARRIAGE_RETURN : node.nodeValue!;
      text += isUpper ? toCapitals(own) : own; // piece by piece: "ß" becomes two letters
      const attrs = annotationOf(elements);
      if (attrs && text.length > start) textAnnotations.push({ start, end: text.length, attrs });
    } else {
      for (const child of node.childNodes) read(child, [...elements, name]);
      endsParagraph ||= name === 'p';
    }
  };
  for (const node of bodyOf(html).childNodes) read(node, []);
  if (displayCase === 'titlecase') text = applyStatusCase(text, 'title');
  const whole = renderingAttributes(textRendering);
  if (text && whole) textAnnotations.push({ start: 0, end: text.length, attrs: whole });
  return { text, textAnnotations };
}

/** "10 µF" and "λ" mean something else in capitals, unlike a word in Greek. */
const toCapitals = (text: string): string => text.replace(/[^µ\p{Script=Greek}]+|\p{Script=Greek}{2,}/gu, (words) => words.toUpperCase());

/** Inert: nothing in it loads or runs. */
function bodyOf(html: string): ParentNode {
  if (!/[<&]/.test(html)) return plainText(html);
  return new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
}

function plainText(text: string): DocumentFragment {
  const fragment = document.createDocumentFragment();
  if (text) fragment.append(text);
  return fragment;
}

function annotationOf(elements: readonly string[]): TextAnnotation['attrs'] | undefined {
  const has = (...names: string[]) => names.some((name) => elements.includes(name));
  const attrs = {
    ...(has('sup')
      ? { 'baseline-shift': '.45em', style: 'font-size: 75%;' }
      : has('sub') && { 'baseline-shift': '-0.20em', style: 'font-size: 75%;' }),
    ...renderingAttributes({ bold: has('strong', 'b'), italic: has('i', 'em'), underline: has('u'), strikethrough: has('s') }),
  };
  return Object.keys(attrs).length ? attrs : undefined;
}

function renderingAttributes({ bold, italic, underline, strikethrough }: TextRendering): TextAnnotation['attrs'] | undefined {
  const decoration = [underline && 'underline', strikethrough && 'line-through'].filter(Boolean).join(' ');
  if (!bold && !italic && !decoration) return undefined;
  return {
    ...(bold && { 'font-weight': 'bold' }),
    ...(italic && { 'font-style': 'italic' }),
    ...(decoration && { 'text-decoration': decoration }),
  };
}

/** Mentions of parts become plain text: a cell that names its part by a tag would name itself. */
export const stripDrawingObjectTags = (html: string): string =>
  html.includes('drawingObject') ? unwrapTags(html, ({ dataset }) => dataset['type'] === 'drawingObject') : html;

/** Some tags become plain text. */
export function unwrapTags(html: string, isUnwanted: (tag: HTMLElement) => boolean): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  for (const tag of body.querySelectorAll<HTMLElement>('[data-role="tag"]')) if (isUnwanted(tag)) tag.replaceWith(...tag.childNodes);
  return body.innerHTML;
}
