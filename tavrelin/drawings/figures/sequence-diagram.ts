/** Draws actors side by side with their life lines, and the messages between them from top to bottom. */
import { textParagraph } from '../../common/text/html-text.ts';
import type { Point } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import { linkLabelWidth } from '../cells/link-looks.ts';
import type { SequenceDiagram, SequenceMessage } from './diagram-text.ts';
import type { Figure } from './figure.ts';

/** Pixels. */
const GAP = 10;
const ACTOR_TOP = 55;
const ACTOR_HEIGHT = 70;
const ROW = 30;
/** Below it, words of one message would touch those of the next. */
const LEAST_ROW = 22;
const END = 10;
const BEND = 25;
/** Or the words of the next message cover the edge of the note. */
const BELOW_NOTE = 15;

export function drawSequenceDiagram(figure: Figure, diagram: SequenceDiagram): void {
  figure.canvas.withPaper(() => draw(figure, diagram));
}

function draw(figure: Figure, { actors, messages }: SequenceDiagram): void {
  const { width, height } = figure.canvas;
  const columnWidth = (width - GAP * (actors.length - 1)) / actors.length;
  const label = figure.element.position.y - GAP;
  const top = ACTOR_TOP + ACTOR_HEIGHT;
  const bottom = label > top ? label : height;
  const rows = messages.reduce((count, { isNote, from, to }) => count + (isNote || from === to ? 2 : 1), 0);
  const row = Math.max(LEAST_ROW, Math.min(ROW, (bottom - top) / (rows + 0.5)));
  const leftOf = (column: number) => column * (columnWidth + GAP);
  const centreOf = (actor: string) => leftOf(actors.indexOf(actor)) + columnWidth / 2;

  const add = (shape: string, { x, y }: Point, size: { readonly width: number; readonly height: number }, partName?: string) =>
    figure.addCell(
      createElementForShape(shape, { position: { x, y }, size }),
      partName === undefined ? { addToPart: false } : { partName: textParagraph(partName) },
    ) as ElementCell;

  actors.forEach((actor, column) => {
    const box = { width: columnWidth, height: ACTOR_HEIGHT };
    const element = add('roundedRectangle', { x: leftOf(column), y: ACTOR_TOP }, box, separateWords(actor));
    const target = { x: centreOf(actor), y: bottom };
    figure.addLink({ source: { id: element.id }, target, strokeStyle: 'dashed', linkStart: 'none', linkEnd: 'none' }, { addToPart: false });
  });

  let y = top;
  const drawMessage = ({ from, to, message, isDotted, linkEndArrowhead }: SequenceMessage) => {
    const isToItself = from === to;
    const endY = isToItself ? y + row : y;
    const [source, target] = [
      { x: centreOf(from), y },
      { x: centreOf(to), y: endY },
    ].map((end) => add('rectangle', { x: end.x - END / 2, y: end.y - END / 2 }, { width: END, height: END }));
    const link = figure.addLink(
      {
        source: { id: source!.id },
        target: { id: target!.id },
        strokeStyle: isDotted ? 'dotted' : 'solid',
        linkEnd: linkEndArrowhead ? 'arrow' : 'none',
      },
      { partName: textParagraph(message) },
    );
    if (!isToItself) return;
    // its words stand beside the life line, not on it, and on the page
    const words = linkLabelWidth(link.model.drawn) / 2;
    const bend = Math.max(BEND, END + words);
    const x = centreOf(from) + (centreOf(from) + bend + words > width ? -bend : bend);
    link.vertices = [y, endY].map((place) => ({ x, y: place }));
    y = endY;
  };
  for (const message of messages) {
    y += row;
    if (!message.isNote) drawMessage(message);
    else {
      const x = Math.min(centreOf(message.from), width - columnWidth);
      const note = add('rectangle', { x, y }, { width: columnWidth, height: row }, message.message);
      figure.canvas.autosizeElement(note, 'vertical');
      note.resize(columnWidth, Math.max(note.size.height, row));
      y += note.size.height - row + BELOW_NOTE;
    }
  }
}

/** "WebServer2" reads "Web Server 2"; "API" stays. */
const separateWords = (name: string): string => name.replace(/(?<=\p{Ll})(?=[\p{Lu}\d])/gu, ' ');
