/** Signs with a letter, at which an arrow leaves one page of a flowchart and comes back on another. */
import { g } from '@joint/core';
import { textParagraph } from '../../common/text/html-text.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import type { FlowchartItem } from './diagram-text.ts';
import type { Figure } from './figure.ts';

export interface FlowchartPage {
  readonly figure: Figure;
  readonly items: readonly FlowchartItem[];
  readonly steps: readonly ElementCell[];
}

/** Pixels. */
export const connectorSize = 0.9 * pixelsPerCm;
/** What would be cut off an outline at the edge of the page. */
const LINE = 1;
/** Between steps that follow each other. */
export const flowchartGap = Math.round(0.5 * pixelsPerCm);

/** Those of one page. */
export class PageConnectors {
  private readonly figure: Figure;
  private readonly taken: g.Rect[] = [];

  constructor(figure: Figure) {
    this.figure = figure;
  }

  /** At the edge of the page they stand as near to their step as there is room. */
  add(letter: string, step: ElementCell, side: 'above' | 'below' | 'left' | 'right', gap = flowchartGap): ElementCell {
    const { canvas } = this.figure;
    const [box, size] = [step.getBBox(), connectorSize];
    const { x, y } = box.center().offset(-size / 2, -size / 2);
    const place = (left: number, top: number) => new g.Rect(left, top, size, size);
    const beside = (left: number) => {
      const tops = Array.from({ length: 40 }, (_, index) => y + (index % 2 ? 1 : -1) * Math.ceil(index / 2) * (size + 4));
      const places = tops.filter((top) => top >= 0 && top + size <= canvas.height).map((top) => place(left, top));
      return places.find((free) => !this.taken.some((other) => other.intersect(free))) ?? places[0]!;
    };
    const found = {
      above: () => place(x, box.y - gap - size),
      below: () => place(x, box.corner().y + gap),
      left: () => beside(LINE),
      right: () => beside(canvas.width - size - LINE),
    }[side]();
    this.taken.push(found);
    const attributes = { position: { x: found.x, y: found.y }, size: { width: size, height: size }, label: textParagraph(letter) };
    return this.figure.addCell(createElementForShape('flowchartPageConnector', attributes), { addToPart: false }) as ElementCell;
  }
}
