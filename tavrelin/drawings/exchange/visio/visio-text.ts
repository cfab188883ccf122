/** The text of a Visio shape as an SVG text: a span for each line, in it a span for each run of one format. */
import { textWidth } from '../../cells/text-lines.ts';
import type { VisioRow, VisioShape } from './visio-shape.ts';
import { svgNode } from './visio-svg.ts';

interface Run {
  readonly text: string;
  readonly format: VisioRow | undefined;
}

interface Line {
  readonly runs: readonly Run[];
  readonly paragraph: VisioRow | undefined;
}

/** In inches. */
interface TextBlock {
  readonly width: number;
  readonly height: number;
}

/**
 * CSS pixels to the inch. Visio's cells hold inches, while the SVG and the measuring of text work
 * in pixels.
 */
const PIXELS = 96;
/** Left, centred, right, justified, spread. */
const ALIGNMENTS = ['start', 'middle', 'end', 'start', 'start'] as const;
/**
 * Bits of the "Style" cell, which add up: 3 is bold and italic, 5 bold and underlined.
 */
const BOLD = 1;
const ITALIC = 2;
const UNDERLINE = 4;
/** Visio's usual fonts stand on few other machines. */
const SUBSTITUTES: Readonly<Record<string, string>> = { Calibri: 'Carlito', Cambria: 'Caladea' };

/** Undefined for a shape without text. `box` is the block as it stands on the page: letters keep their size in scaled drawings. */
export function drawText(shape: VisioShape, box: TextBlock, color: (value: string | undefined) => string): SVGElement | undefined {
  // Hidden text gives no lines, so that the next check ends the method just as it does for blank
  // text.
  const lines = shape.number('HideText') ? [] : layoutTextLines(shape, box);
  if (!lines.some(({ runs }) => runs.some(({ text }) => text.trim()))) return undefined;

  const heights = lines.map(lineHeight);
  const height = heights.reduce((sum, line) => sum + line, 0);
  const [above, below] = [shape.number('TopMargin') * PIXELS, shape.number('BottomMargin') * PIXELS];
  // Negative when the text is higher than its block. Centred text then sticks out equally above
  // and below instead of being cut.
  const free = box.height * PIXELS - above - below - height;
  // Example without margins: in a block of 96 pixels, two lines of 19.2 leave 57.6 free, so text
  // in the middle starts at 28.8. An alignment other than 0, 1 or 2 starts at the top.
  let y = above + ([0, free / 2, free][shape.number('VerticalAlign', 1)] ?? 0);
  const text = svgNode('text', { style: 'white-space: pre' });
  for (const [index, { runs, paragraph }] of lines.entries()) {
    const align = ALIGNMENTS[paragraph?.number('HorzAlign') ?? 1] ?? 'middle';
    const [left, right] = [shape.number('LeftMargin') * PIXELS, (box.width - shape.number('RightMargin')) * PIXELS];
    // The largest letters of the line set its baseline, so that runs of different sizes share one.
    const size = Math.max(...runs.map(fontSize), 0);
    // The baseline lies 0.35 of the letter size below the middle of the line, which centres the
    // letters by eye. A line of 19.2 pixels with letters of 16 has it at 9.6 + 5.6 = 15.2.
    const line = svgNode('tspan', {
      class: 'v-line',
      x: { start: left, middle: (left + right) / 2, end: right }[align],
      y: y + heights[index]! / 2 + size * 0.35,
      'text-anchor': align,
    });
    line.append(...runs.map((run) => drawRun(run, color)));
    text.append(line);
    y += heights[index]!;
  }
  return text;
}

function drawRun(run: Run, color: (value: string | undefined) => string): SVGElement {
  const style = run.format?.number('Style') ?? 0;
  const span = svgNode('tspan', { 'font-family': fontFamily(run), 'font-size': fontSize(run), fill: color(run.format?.text('Color')) });
  if (style & BOLD) span.setAttribute('font-weight', 'bold');
  if (style & ITALIC) span.setAttribute('font-style', 'italic');
  if (style & UNDERLINE) span.setAttribute('text-decoration', 'underline');
  span.textContent = run.text;
  return span;
}

/**
 * A size of 0 counts as missing, hence "||". The fallback of 1/6 inch is 16 pixels.
 */
const fontSize = ({ format }: Run) => (format?.number('Size') || 1 / 6) * PIXELS;

function fontFamily({ format }: Run): string {
  // Quotes and backslashes go, since the name is put between quotes below.
  const name = format?.text('Font')?.replace(/["\\]/g, '') ?? '';
  // A name of digits alone, an empty one and "Themed" name no font and give Arial. "Calibri"
  // becomes "Calibri", "Carlito", sans-serif; a font without a substitute is followed by Arial.
  return [...(/\D/.test(name) && name !== 'Themed' ? [name, SUBSTITUTES[name] ?? 'Arial'] : ['Arial']), 'sans-serif']
    .map((family) => (family === 'sans-serif' ? family : `"${family}"`))
    .join(', ');
}

/** Positive spacing is a length, negative a share of the letters' height. */
function lineHeight({ runs, paragraph }: Line): number {
  // With letters of 16 pixels, -1.2 gives a line of 19.2, while 0.25 gives 24 whatever the
  // letters. 0 counts as missing.
  const spacing = paragraph?.number('SpLine') || -1.2;
  return spacing > 0 ? spacing * PIXELS : -spacing * Math.max(...runs.map(fontSize), 0);
}

function layoutTextLines(shape: VisioShape, box: TextBlock): Line[] {
  // Half a pixel of tolerance, so that rounding does not wrap a line that just fits.
  const room = (box.width - shape.number('LeftMargin') - shape.number('RightMargin')) * PIXELS + 0.5;
  return hardLines(shape).flatMap(({ runs, paragraph }) => {
    const lines: Run[][] = [[]];
    let width = 0;
    // A word ends after a blank or hyphen, which stays with it. The width runs on from one run to
    // the next, as they share the line.
    for (const run of runs)
      for (const word of run.text.split(/(?<=[ -])/)) {
        // The blank after a word may reach over the edge, so it does not count here, though it
        // does for the words that follow.
        const wordWidth = widthOf({ ...run, text: word.trimEnd() });
        // Without the check for a width, a first word that is wider than the block would leave an
        // empty line above it.
        if (width && width + wordWidth > room) {
          lines.push([]);
          width = 0;
        }
        const line = lines.at(-1)!;
        const last = line.at(-1);
        // Words of the same format row join into one run again, so that a line gets one span for
        // each format and not for each word.
        if (last && last.format === run.format) line[line.length - 1] = { ...run, text: last.text + word };
        else line.push({ ...run, text: word });
        width += widthOf({ ...run, text: word });
      }
    return lines.map((line) => ({ runs: line, paragraph }));
  });
}

function widthOf(run: Run): number {
  const style = run.format?.number('Style') ?? 0;
  // A CSS font shorthand, built from the same size and family as in drawRun, so that the measured
  // letters are those drawn.
  return textWidth(`${style & ITALIC ? 'italic ' : ''}${style & BOLD ? 'bold ' : ''}${fontSize(run)}px ${fontFamily(run)}`, run.text);
}

/** "cp" and "pp" between the words switch to another row of formats; "fld" holds a computed text, such as a page number. */
function hardLines(shape: VisioShape): Line[] {
  const text = shape.child('Text')?.element;
  const formats = shape.rows('Character');
  const paragraphs = shape.rows('Paragraph');
  let [format, paragraph] = [formats[0], paragraphs[0]];
  const lines: { runs: Run[]; paragraph: VisioRow | undefined }[] = [];
  let isOpen = false;
  for (const node of text?.childNodes ?? []) {
    const name = (node as Element).localName;
    // Used for "cp" and "pp" only: the other nodes may be plain text, which has no attributes.
    const isNamed = ({ key }: VisioRow) => key === (node as Element).getAttribute('IX');
    if (name === 'cp') format = formats.find(isNamed) ?? formats[0];
    else if (name === 'pp') paragraph = paragraphs.find(isNamed) ?? paragraphs[0];
    else
      for (const piece of (node.textContent ?? '').replaceAll('\t', ' ').split(/(\r\n?|[\n\u2028])/)) {
        // The split keeps the line breaks as pieces of their own, and leaves empty ones between
        // two breaks.
        if (!piece) continue;
        // A line keeps the paragraph format that holds when it opens; a "pp" further on in it
        // counts from the next line.
        if (!isOpen) lines.push({ runs: [], paragraph });
        // A break closes the line it stands in, or opens and closes an empty one. "a\n\nb" gives
        // three lines, "a\n" only one.
        isOpen = !/^[\r\n\u2028]/.test(piece);
        const line = lines.at(-1)!;
        // A break leaves an empty run, whose format gives an empty line its height.
        line.runs.push({ text: !isOpen ? '' : format?.number('Case') === 1 ? piece.toUpperCase() : piece, format });
      }
  }
  return lines;
}
