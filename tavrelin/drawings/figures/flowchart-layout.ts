/** Sizes and places the steps of a generated flowchart on one page: in a column, or in two when a plain sequence is longer than the page. */
import { figureLabelSize } from '../canvas/sheet-canvas.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { FlowchartItem } from './diagram-text.ts';
import type { Figure } from './figure.ts';
import { leavesSideways, roomForWords } from './flowchart-arrows.ts';
import { connectorSize, flowchartGap } from './flowchart-connectors.ts';

/** Centimetres. Texts are estimated, not measured: the width is chosen before anything is drawn. */
const LETTER_WIDTH = 0.225;
const LINE_HEIGHT = 0.556;
const PADDING = 0.16;
const SPACE = 0.5;
const columnWidths = [6, 7, 8, 9, 10, 11, 12, 13];
const MOST_HEIGHT = 15;

/** Pixels. */
const TOP = pixelsPerCm;
const MINIMUM_HEIGHT = 0.75 * pixelsPerCm;

/**
 * Gives how many steps have room here; the others go to the next page. `routine` is the number of the whole, which stands at the top on
 * the right of the first page.
 */
export function placeSteps(
  { canvas }: Figure,
  items: readonly FlowchartItem[],
  steps: readonly ElementCell[],
  { routine, isContinued = false }: { readonly routine?: ElementCell | undefined; readonly isContinued?: boolean } = {},
): number {
  const { drawingTextStyles: styles } = canvas;
  const gaps = items.map((item, index) => Math.max(flowchartGap, roomForWords(item, items[index + 1], styles.cell.fontSize)));
  const bottom = canvas.height - figureLabelSize(styles).height - flowchartGap;
  const highest = isContinued ? TOP + connectorSize + flowchartGap : TOP;
  const belowRoutine = routine ? routine.position.y + routine.size.height + flowchartGap : highest;
  const fit = (width: number) => {
    for (const step of steps) {
      step.position = { x: 0, y: 0 }; // it grows no further than the page
      step.resize(width, 10);
      canvas.autosizeElement(step, 'vertical');
      step.resize(width, Math.max(step.size.height, MINIMUM_HEIGHT));
    }
  };
  /** Gives the number of steps that stay above the end. The first one always does: a step can't be longer than its page. */
  const stack = (from: number, centre: number, top: number, gapBelow: (index: number) => number, end = bottom): number => {
    let y = top;
    let count = 0;
    for (const [index, step] of steps.entries()) {
      if (index < from) continue;
      if (index === from) step.resize(step.size.width, Math.min(step.size.height, end - y));
      step.position = { x: centre - step.size.width / 2, y };
      if (y + step.size.height <= end) count++;
      y += step.size.height + gapBelow(index);
    }
    return count;
  };

  const width = flowchartColumnWidth(items.map(({ $label }) => $label.textContent)) * pixelsPerCm;
  const middle = canvas.width / 2;
  const isFree = !routine || (middle + width / 2 < routine.position.x && !leavesSideways(items[0]!, items[1]));
  const top = isFree ? highest : belowRoutine;
  const largest = Math.max(...gaps);
  fit(width);
  const ownGap = (index: number) => gaps[index]!;
  const isComplete = [() => largest, ownGap].some((gapBelow) => stack(0, middle, top, gapBelow) === steps.length);
  if (isComplete) return steps.length;
  const lastEnd = bottom - connectorSize - largest;
  if (items.some((item, index) => leavesSideways(item, items[index + 1]))) return stack(0, middle, belowRoutine, ownGap, lastEnd);
  fit(Math.min(width, middle - 2 * flowchartGap));
  const inFirst = stack(0, middle / 2, belowRoutine, ownGap);
  const inSecond = stack(inFirst, middle * 1.5, belowRoutine, ownGap);
  return inFirst + (inFirst + inSecond < steps.length ? stack(inFirst, middle * 1.5, belowRoutine, ownGap, lastEnd) : inSecond);
}

/** The narrowest with which the steps fit on a page and have few lines. In centimetres. */
export function flowchartColumnWidth(labels: readonly string[]): number {
  const scores = columnWidths.map((width) => {
    const lines = labels.map((label) => countLines(label, width));
    const height = lines.reduce((sum, count) => sum + LINE_HEIGHT * count + PADDING + SPACE, 0);
    return Math.max(0, height - MOST_HEIGHT) + lines.reduce((sum, count) => sum + Math.max(0, count - 3), 0);
  });
  return columnWidths[scores.indexOf(Math.min(...scores))]!;
}

function countLines(label: string, width: number): number {
  let lines = 1;
  let used = 0;
  for (const { length } of label.trim().split(/\s+(?=.*\w)/)) {
    const needed = length * LETTER_WIDTH;
    if (used && used + needed > width) {
      lines++;
      used = 0;
    }
    used += needed + LETTER_WIDTH;
  }
  return lines;
}
