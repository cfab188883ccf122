/** Draws actors side by side with their life lines, and the messages between them from top to bottom. */
import { textParagraph } from '../../common/html-text.ts';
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
const END = 10;
const BEND = 25;
/** Or the words of the next message cover the edge of the note. */
const BELOW_NOTE = 15;

export function drawSequenceDiagram(figure: Figure, { actors, messages }: SequenceDiagram): void {
  const { width, height } = figure.canvas;
  const columnWidth = (width - GAP * (actors.length - 1)) / actors.length;
  const bottom = figure.element.position.y - GAP;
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
    const target = { x: centreOf(actor), y: bottom > ACTOR_TOP + ACTOR_HEIGHT ? bottom : height };
    figure.addLink({ source: { id: element.id }, target, strokeStyle: 'dashed', linkStart: 'none', linkEnd: 'none' }, { addToPart: false });
  });

  let y = ACTOR_TOP + ACTOR_HEIGHT;
  const drawMessage = ({ from, to, message, isDotted, linkEndArrowhead }: SequenceMessage) => {
    const isToItself = from === to;
    const endY = isToItself ? y + ROW : y;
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
    // its words stand beside the life line, not on it
    const bend = centreOf(from) + Math.max(BEND, END + linkLabelWidth(link.model.drawn) / 2);
    link.vertices = [y, endY].map((place) => ({ x: bend, y: place }));
    y = endY;
  };
  for (const message of messages) {
    y += ROW;
    if (!message.isNote) drawMessage(message);
    else {
      add('rectangle', { x: centreOf(message.from), y }, { width: columnWidth, height: ROW }, message.message);
      y += BELOW_NOTE;
    }
  }
}

/** "WebServer2" reads "Web Server 2"; "API" stays. */
const separateWords = (name: string): string => name.replace(/(?<=\p{Ll})(?=[\p{Lu}\d])/gu, ' ');
