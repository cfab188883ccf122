/** The fonts of a PDF. All of them are embedded, as patent offices ask for, and as wide as those that Word documents name. */
import type { jsPDF } from 'jspdf';
import { bytesToBase64 } from '../../common/files/base64.ts';
import serifBold from '../../../tarnel/fonts/LiberationSerif-Bold.ttf?url';
import serifBoldItalic from '../../../tarnel/fonts/LiberationSerif-BoldItalic.ttf?url';
import serifItalic from '../../../tarnel/fonts/LiberationSerif-Italic.ttf?url';
import serifRegular from '../../../tarnel/fonts/LiberationSerif-Regular.ttf?url';
import monoBold from './fonts/LiberationMono-Bold.ttf?url';
import monoRegular from './fonts/LiberationMono-Regular.ttf?url';
import sansBold from './fonts/LiberationSans-Bold.ttf?url';
import sansBoldItalic from './fonts/LiberationSans-BoldItalic.ttf?url';
import sansItalic from './fonts/LiberationSans-Italic.ttf?url';
import sansRegular from './fonts/LiberationSans-Regular.ttf?url';
import type { FontFamily, TextLook } from './print-blocks.ts';
import { UnseenText } from './unseen-text.ts';

/** Regular, bold, italic, bold italic. */
const files: Readonly<Record<FontFamily, readonly string[]>> = {
  serif: [serifRegular, serifBold, serifItalic, serifBoldItalic],
  sans: [sansRegular, sansBold, sansItalic, sansBoldItalic],
  mono: [monoRegular, monoBold, monoRegular, monoBold],
};

const serifNames = /^(?:times|cambria|georgia|garamond|book antiqua|bookman|palatino|century schoolbook|constantia|symbol)/i;
const monoNames = /^(?:courier|lucida console|consolas)/i;

export const fontFamilyOf = (name: string | null): FontFamily =>
  name && monoNames.test(name) ? 'mono' : !name || serifNames.test(name) ? 'serif' : 'sans';

type FontKey = `${FontFamily}${number}`;
const keyOf = ({ family, bold, italic }: TextLook): FontKey => `${family}${Number(bold) + 2 * Number(italic)}`;

/** What the PDF library knows of an embedded font. Glyphs are as wide as thousandths of its size. */
interface FontMetrics {
  readonly head: { readonly unitsPerEm: number };
  readonly hhea: { readonly ascender: number; readonly decender: number; readonly lineGap: number };
  characterToGlyph(character: number): number;
  widthOfGlyph(glyph: number): number;
}

interface PdfFont {
  readonly metrics: FontMetrics;
  /** In ems, by character. */
  readonly widths: Map<string, number>;
}

export class PdfFonts {
  private readonly pdf: jsPDF;
  private readonly fonts = new Map<FontKey, PdfFont>();
  private unseen: UnseenText | undefined;

  constructor(pdf: jsPDF) {
    this.pdf = pdf;
  }

  /** Before any text of this look is measured. */
  async load(looks: Iterable<TextLook>): Promise<void> {
    for (const look of looks) {
      const key = keyOf(look);
      if (this.fonts.has(key)) continue;
      const file = files[look.family][Number(look.bold) + 2 * Number(look.italic)]!;
      const bytes = await (await fetch(file)).arrayBuffer();
      this.pdf.addFileToVFS(key, bytesToBase64(new Uint8Array(bytes)));
      this.pdf.addFont(key, key, 'normal');
      this.pdf.setFont(key);
      this.fonts.set(key, { metrics: (this.pdf.getFont() as unknown as { metadata: FontMetrics }).metadata, widths: new Map() });
    }
  }

  /** Lies over words that are drawn. */
  get unseenText(): UnseenText {
    return (this.unseen ??= new UnseenText(this.pdf, this.fonts.keys().next().value!));
  }

  use(look: TextLook): void {
    this.pdf.setFont(keyOf(look));
    this.pdf.setFontSize(look.size);
  }

  widthOf(text: string, look: TextLook): number {
    const { metrics, widths } = this.fonts.get(keyOf(look))!;
    let width = 0;
    for (const character of text) {
      let own = widths.get(character);
      if (own === undefined) {
        own = metrics.widthOfGlyph(metrics.characterToGlyph(character.codePointAt(0)!)) / 1000;
        widths.set(character, own);
      }
      width += own;
    }
    return width * look.size;
  }

  /** Whether the font has all letters of a text. */
  has(text: string, look: TextLook): boolean {
    const { metrics } = this.fonts.get(keyOf(look))!;
    return Array.from(text).every((character) => metrics.characterToGlyph(character.codePointAt(0)!) > 0);
  }

  /** Measures a line with single spacing. */
  lineOf(look: TextLook): { readonly ascent: number; readonly height: number } {
    const { head, hhea } = this.fonts.get(keyOf(look))!.metrics;
    const scale = look.size / head.unitsPerEm;
    return { ascent: (hhea.ascender + hhea.lineGap) * scale, height: (hhea.ascender - hhea.decender + hhea.lineGap) * scale };
  }
}
