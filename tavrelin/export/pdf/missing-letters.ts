/** Letters that the embedded fonts lack: written with others where that is the same, such as "₂", else drawn as the page shows them. */
import { IDEOGRAPH } from './break-lines.ts';
import type { PdfFonts } from './pdf-fonts.ts';
import type { Piece, PicturePiece, TextLook, TextPiece } from './print-blocks.ts';

const CONTROL = /[\t\r\u00ad\ufe0e\ufe0f]/;
/** How finely letters are drawn, to a point. */
const DOTS = 5;

export function replaceMissingLetters(pieces: readonly Piece[], fonts: PdfFonts): Piece[] {
  return pieces.flatMap((piece) => {
    if (!('text' in piece) || fonts.has(piece.text.replace(/[\t\r\u00ad]/g, ''), piece.look)) return piece;
    const { text, look } = piece;
    const found: Piece[] = [];
    let known = '';
    let missing = '';
    const flush = () => {
      if (known) found.push({ text: known, look });
      if (missing) found.push(drawWord(missing, look));
      known = missing = '';
    };
    for (const character of text) {
      const isKnown = CONTROL.test(character) || fonts.has(character, look);
      const other = isKnown ? undefined : writeWithOthers(character, look, fonts);
      if (isKnown ? missing : known || other || isIdeograph.test(character)) flush();
      if (isKnown) known += character;
      else if (other) found.push(other);
      else missing += character;
    }
    flush();
    return found;
  });
}

/** They stand each for themselves: a line may end between them. */
const isIdeograph = new RegExp(IDEOGRAPH, 'u');

function writeWithOthers(character: string, look: TextLook, fonts: PdfFonts): TextPiece | undefined {
  const text = character.normalize('NFKD');
  if (text === character || !fonts.has(text, look)) return undefined;
  const isLow = /[\u2080-\u208e\u1d62-\u1d6a\u2c7c]/.test(character);
  const isHigh = /[\u2070-\u207f\u02b0-\u02e4\u1d2c-\u1d61]/.test(character);
  if (!isLow && !isHigh) return { text, look };
  return { text, look: { ...look, size: look.size * 0.65, rise: look.rise + look.size * (isLow ? -0.15 : 0.35) } };
}

const drawn = new WeakMap<TextLook, Map<string, PicturePiece>>();
let canvas: HTMLCanvasElement | undefined;

/** From any font of the machine. The letters of some scripts depend on their neighbours, so a word is one picture. */
function drawWord(word: string, look: TextLook): PicturePiece {
  const ofLook = drawn.get(look) ?? new Map<string, PicturePiece>();
  drawn.set(look, ofLook);
  const known = ofLook.get(word);
  if (known) return known;
  canvas ??= document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  const font = `${look.italic ? 'italic ' : ''}${look.bold ? 'bold ' : ''}${look.size * DOTS}px ${look.family === 'sans' ? 'sans-serif' : 'serif'}`;
  context.font = font;
  const { width, fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = context.measureText(word);
  canvas.width = Math.max(1, Math.ceil(width));
  canvas.height = Math.ceil(ascent + descent);
  context.font = font; // a new size resets it
  context.fillText(word, 0, ascent);
  const picture = Uint8Array.from(atob(canvas.toDataURL('image/png').split(',')[1]!), (letter) => letter.charCodeAt(0));
  const piece = { picture, width: width / DOTS, height: canvas.height / DOTS, depth: descent / DOTS - look.rise, isOver: false, word };
  ofLook.set(word, piece);
  return piece;
}
