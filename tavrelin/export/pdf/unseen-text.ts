/**
 * Text that nobody sees, over words that are drawn as pictures: they can be searched and copied. Any letter can be written with any glyph,
 * as long as no other letter has the same one.
 */
import type { jsPDF } from 'jspdf';
import { isRightToLeft } from './right-to-left.ts';

/** The PDF library changes Arabic letters and their order, but not these, which stand for the letters until the file says what they mean. */
const FIRST_STAND_IN = 0xe000;
/** The ones before are no letters in every font. */
const FIRST_GLYPH = 3;
const NAME = 'unseen';

/** What the PDF library knows of an embedded font. */
interface Font {
  readonly cmap: { readonly unicode: { readonly codeMap: Record<number, number> } };
  readonly maxp: { readonly numGlyphs: number };
  /** By glyph, the letter that a reader finds. */
  readonly toUnicode: Record<number, number>;
  widthOfGlyph(glyph: number): number;
}

interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  /** The size of the letters. */
  readonly size: number;
}

export class UnseenText {
  private readonly pdf: jsPDF;
  private readonly font: Font;
  private readonly glyphs = new Map<string, number>();

  /** `file`: any font that the PDF has. */
  constructor(pdf: jsPDF, file: string) {
    this.pdf = pdf;
    pdf.addFont(file, NAME, 'normal');
    pdf.setFont(NAME);
    this.font = (pdf.getFont() as unknown as { metadata: Font }).metadata;
  }

  write(word: string, { x, y, width, size }: Place): void {
    const { font, pdf } = this;
    const letters = Array.from(isRightToLeft(word) ? [...word].reverse() : word).filter((letter) => this.glyphOf(letter));
    const ownWidth = letters.reduce((sum, letter) => sum + font.widthOfGlyph(this.glyphOf(letter)!), 0) * (size / 1000);
    if (!ownWidth) return;
    pdf.saveGraphicsState();
    pdf.setFont(NAME);
    pdf.setFontSize(size);
    const standIns = letters.map((letter) => String.fromCharCode(FIRST_STAND_IN + this.glyphOf(letter)!));
    pdf.text(standIns.join(''), x, y, { renderingMode: 'invisible', horizontalScale: width / ownWidth });
    pdf.restoreGraphicsState();
    for (const letter of letters) font.toUnicode[this.glyphOf(letter)!] = letter.charCodeAt(0);
  }

  /** None for a letter that takes two codes, or once all glyphs are taken. */
  private glyphOf(letter: string): number | undefined {
    const known = this.glyphs.get(letter);
    const glyph = known ?? FIRST_GLYPH + this.glyphs.size;
    if (known || letter.length > 1 || glyph >= this.font.maxp.numGlyphs) return known;
    this.glyphs.set(letter, glyph);
    this.font.cmap.unicode.codeMap[FIRST_STAND_IN + glyph] = glyph;
    return glyph;
  }
}
