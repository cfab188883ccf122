/**
 * Breaks a paragraph into lines. They end at blanks, behind the hyphen of "subject-matter" but not of "1-3", and between Chinese or
 * Japanese characters; a word that is longer than a line ends where the line does. Places are points from the left end of the column.
 */
import type { ParagraphBlock, PicturePiece, Piece, TextLook } from './print-blocks.ts';
import { EDGE, isRightToLeft, orderParts } from './right-to-left.ts';

export interface LinePart {
  readonly content: string | PicturePiece;
  readonly look: TextLook;
  x: number;
  readonly width: number;
}

export interface Line {
  readonly parts: readonly LinePart[];
  /** Ended by the text itself, so its words are not spread. */
  readonly isLast: boolean;
  readonly left: number;
  readonly right: number;
}

export interface Measures {
  widthOf(text: string, look: TextLook): number;
  /** In place of `PageNumberPiece`. */
  readonly pageNumber: string;
}

interface Token extends LinePart {
  readonly canBreakBefore: boolean;
}

export const IDEOGRAPH = String.raw`[\u2e80-\u9fff\uac00-\ud7af\uf900-\ufaff\uff00-\uffef]`;
const TOKENS = /[\t\r]|[ \u2002-\u2009\u3000]+|[^\t\r \u2002-\u2009\u3000]+/g;
const INSIDE_WORDS = new RegExp(String.raw`(?<=\p{L}[-‐—–])(?=\p{L})|(?<=${IDEOGRAPH})|(?=${IDEOGRAPH})|${EDGE}`, 'u');
const isIdeograph = new RegExp(IDEOGRAPH, 'u');
const isBlank = ({ content }: LinePart): boolean => typeof content === 'string' && /^[ \u2002-\u2009\u3000]/.test(content);
const DEFAULT_STOPS = 36;

export const isPicture = (piece: Piece | string): piece is PicturePiece => typeof piece === 'object' && 'picture' in piece;

export function breakLines(paragraph: ParagraphBlock, columnWidth: number, measures: Measures): Line[] {
  return new LineBreaker(paragraph, columnWidth, measures).run();
}

class LineBreaker {
  private readonly paragraph: ParagraphBlock;
  private readonly right: number;
  private readonly measures: Measures;
  private readonly tokens: readonly Token[];
  private readonly lines: Line[] = [];
  private parts: LinePart[] = [];
  private left: number;
  private x: number;

  constructor(paragraph: ParagraphBlock, columnWidth: number, measures: Measures) {
    this.paragraph = paragraph;
    this.right = columnWidth - paragraph.right;
    this.measures = measures;
    this.tokens = paragraph.pieces.flatMap((piece) => this.tokensOf(piece));
    this.left = this.x = Math.max(0, paragraph.left + paragraph.firstLine);
  }

  run(): Line[] {
    const { tokens } = this;
    for (let index = 0; index < tokens.length; index++) {
      const token = tokens[index]!;
      if (token.content === '\r') this.endLine(true);
      else if (token.content === '\t') this.goToStop(index);
      else if (isBlank(token)) this.add(token);
      else {
        let end = index + 1;
        while (end < tokens.length && !tokens[end]!.canBreakBefore) end++;
        this.addWord(tokens.slice(index, end));
        index = end - 1;
      }
    }
    this.endLine(true);
    return this.lines;
  }

  private tokensOf(piece: Piece): Token[] {
    const { look } = this.paragraph;
    if (isPicture(piece)) {
      const canBreakBefore = piece.word === undefined || isIdeograph.test(piece.word);
      return [{ content: piece, look, x: 0, width: piece.isOver ? 0 : piece.width, canBreakBefore }];
    }
    const text = 'text' in piece ? piece.text.replaceAll('\u00ad', '') : this.measures.pageNumber;
    const ownLook = piece.look;
    return (text.match(TOKENS) ?? []).flatMap((token, place) =>
      token.split(INSIDE_WORDS).map((content, index, word) => ({
        content,
        look: ownLook,
        x: 0,
        width: /[\t\r]/.test(content) ? 0 : this.measures.widthOf(content, ownLook),
        canBreakBefore: index ? isRightToLeft(word[index - 1]!) === isRightToLeft(content) : place > 0 || /^\s/.test(content),
      })),
    );
  }

  private add(part: LinePart): void {
    this.parts.push({ ...part, x: this.x });
    this.x += part.width;
  }

  private addWord(word: readonly LinePart[]): void {
    const width = word.reduce((sum, part) => sum + part.width, 0);
    const isTooLong = width > this.right - this.paragraph.left;
    if (this.x + width > this.right + 0.01 && !isTooLong && this.parts.some((part) => !isBlank(part))) this.endLine(false);
    for (const part of word)
      if (isTooLong) this.addInPieces(part);
      else this.add(part);
  }

  private addInPieces(part: LinePart): void {
    if (typeof part.content !== 'string') return this.add(part);
    let text = '';
    let width = 0;
    for (const character of part.content) {
      const own = this.measures.widthOf(character, part.look);
      if (this.x + width + own > this.right && (text || this.parts.length)) {
        if (text) this.add({ ...part, content: text, width });
        this.endLine(false);
        [text, width] = ['', 0];
      }
      text += character;
      width += own;
    }
    this.add({ ...part, content: text, width });
  }

  /** The indent of the lines behind the first is a stop, too: there begins the text of a list's item. */
  private goToStop(index: number): void {
    const { left, tabStops } = this.paragraph;
    const stops = [...tabStops, { type: 'left' as const, position: left }].sort((one, other) => one.position - other.position);
    const next = stops.find(({ position }) => position > this.x + 0.5);
    if (!next) this.x = (Math.floor(this.x / DEFAULT_STOPS + 0.01) + 1) * DEFAULT_STOPS;
    else {
      const rest = this.tokens.slice(index + 1);
      const end = rest.findIndex(({ content }) => content === '\t' || content === '\r');
      const width = (end < 0 ? rest : rest.slice(0, end)).reduce((sum, token) => sum + token.width, 0);
      this.x = Math.max(this.x, next.position - (next.type === 'right' ? width : next.type === 'center' ? width / 2 : 0));
    }
  }

  private endLine(isLast: boolean): void {
    this.lines.push({ parts: this.parts, isLast, left: this.left, right: this.right });
    this.parts = [];
    this.left = this.x = this.paragraph.left;
  }
}

/** Moves the parts to where they are printed. Blanks at the end of a line take no room. */
export function alignLine({ parts, isLast, left, right }: Line, alignment: ParagraphBlock['alignment']): readonly LinePart[] {
  const end = parts.findLastIndex((part) => !isBlank(part)) + 1;
  const shown = orderParts(parts.slice(0, end));
  const last = shown.at(-1);
  if (!last || alignment === 'left') return shown;
  const room = right - (last.x + last.width);
  if (alignment !== 'justify') {
    const shift = alignment === 'right' ? room : (left + right - shown[0]!.x - last.x - last.width) / 2;
    return shown.map((part) => ({ ...part, x: part.x + Math.max(shift, -left) }));
  }
  const gaps = shown.filter(isBlank).length;
  if (isLast || !gaps || room <= 0) return shown;
  let passed = 0;
  return shown.map((part) => {
    const moved = { ...part, x: part.x + (passed * room) / gaps };
    if (isBlank(part)) passed++;
    return moved;
  });
}
