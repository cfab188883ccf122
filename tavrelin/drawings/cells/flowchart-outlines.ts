/**
 * Outlines of flowchart steps. Corners, tips and bars keep their size while a step grows with its text, so the outlines are computed
 * for each size, and with them the places where lead lines can start.
 */
import type { Point, Size } from './cell-attributes.ts';
import { pixelsPerCm } from './cell-styles.ts';

/**
 * A rectangle in the pixels of the step's own box, whose origin is the top left corner.
 */
export interface Area extends Point, Size {}

export interface OutlineTemplate {
  readonly paths: readonly string[];
  readonly labelArea: Area;
  /** Those that leave the quarter points of the box, by number; clockwise from the top centre. */
  readonly connectors?: Readonly<Record<number, readonly [x: number, y: number]>>;
}

const c = pixelsPerCm;

const box = (w: number, h: number): string => `M${w} 0H0V${h}H${w}Z`;

/**
 * Takes the four edges, not a size. Width and height are at least 1, so a step too small for its
 * insets still gets a usable area: with edges at 19 and 11 the width is 1, not -8.
 */
const area = (left: number, top: number, right: number, bottom: number): Area => ({
  x: left,
  y: top,
  width: Math.max(right - left, 1),
  height: Math.max(bottom - top, 1),
});
const between = (left: number, right: number, h: number): Area => area(left, 0.1 * c, right, h - 0.05 * c);

function process(w: number, h: number): OutlineTemplate {
  return { paths: [box(w, h)], labelArea: between(0.1 * c, w - 0.1 * c, h) };
}

/** A diamond with a box inside, which is what most of its text stands on. */
function decision(w: number, h: number): OutlineTemplate {
  // The fixed inset holds while the step is wide enough; below that the percentage takes over, so
  // the two sides can't meet. With 37.8 pixels per cm, 0.6 cm is 22.68: a width of 200 uses that,
  // a width of 100 uses 17.5.
  const [left, right] = [Math.min(0.6 * c, 0.175 * w), Math.max(w - 0.6 * c, 0.825 * w)];
  const [top, bottom] = [Math.min(0.3 * c, 0.175 * h), Math.max(h - 0.3 * c, 0.825 * h)];
  // The corners of the inner box stick out of the diamond, so the connectors beside them lie on
  // the box. Numbers 1, 4, 7 and 10 are left out because the tips of the diamond are the default
  // points already.
  return {
    paths: [`M${w / 2} 0L0 ${h / 2}L${w / 2} ${h}L${w} ${h / 2}Z`, `M${right} ${top}H${left}V${bottom}H${right}Z`],
    labelArea: area(left + 1, top + 0.5, right - 1, bottom - 0.5),
    connectors: {
      ...{ 2: [0.75 * w, top], 3: [right, 0.25 * h], 5: [right, 0.75 * h], 6: [0.75 * w, bottom] },
      ...{ 8: [0.25 * w, bottom], 9: [left, 0.75 * h], 11: [left, 0.25 * h], 12: [0.25 * w, top] },
    },
  };
}

function loopStart(w: number, h: number): OutlineTemplate {
  const [left, right] = [Math.min(0.25 * c, 0.1 * w), Math.max(0.9 * w, w - 0.25 * c)];
  const cut = Math.min(0.25 * c, 0.333 * h);
  return {
    ...process(w, h),
    paths: [`M0 ${h}V${cut}L${left} 0H${right}L${w} ${cut}V${h}Z`],
    connectors: { 3: [w, cut], 11: [0, Math.min(0.25 * c, 0.25 * h)] },
  };
}

function loopEnd(w: number, h: number): OutlineTemplate {
  const [left, right] = [Math.min(0.25 * c, 0.1 * w), Math.max(0.9 * w, w - 0.25 * c)];
  const cut = Math.max(0.667 * h, h - 0.25 * c);
  // At a height of 60 this equals `cut`, 50.55: lead lines start where the corner begins.
  const side = Math.max(0.75 * h, h - 0.25 * c);
  return {
    ...process(w, h),
    paths: [`M0 0V${cut}L${left} ${h}H${right}L${w} ${cut}V0Z`],
    connectors: { 5: [w, side], 9: [0, side] },
  };
}

function terminal(w: number, h: number): OutlineTemplate {
  const r = Math.min(c, 0.2 * w, 0.5 * h);
  const [q, j, middle] = [r / 3, h / 6, h / 2];
  // Both ends are fragments without a move of their own. Each must begin where the line before it
  // stops: along the top to the left, down the left end, along the bottom, up the right end.
  const leftEnd = `C${q} 0 0 ${j} 0 ${middle}C0 ${h - j} ${q} ${h} ${r} ${h}`;
  const rightEnd = `C${w - q} ${h} ${w} ${h - j} ${w} ${middle}C${w} ${j} ${w - q} 0 ${w - r} 0`;
  const [left, right] = [
    [0, middle],
    [w, middle],
  ] as const;
  return {
    paths: [`M${w - r} 0H${r}${leftEnd}H${w - r}${rightEnd}Z`],
    labelArea: between(0.5 * c, w - 0.5 * c, h),
    connectors: { 3: right, 4: right, 5: right, 9: left, 10: left, 11: left },
  };
}

function predefinedProcess(w: number, h: number): OutlineTemplate {
  const [left, right] = [Math.min(0.4 * c, 0.1 * w), Math.max(0.9 * w, w - 0.4 * c)];
  // The label area begins a little further in than the bars. At a width of 200 the bar is at 15.12
  // and the text at 17.01.
  return {
    paths: [box(w, h), `M${left} 0V${h}M${right} 0V${h}`],
    labelArea: between(Math.min(0.45 * c, 0.125 * w), Math.max(0.85 * w, w - 0.45 * c), h),
  };
}

export const outlineTemplates: Readonly<Record<string, ((width: number, height: number) => OutlineTemplate) | undefined>> = {
  processTemplate: process,
  decisionTemplate: decision,
  loopStartTemplate: loopStart,
  loopEndTemplate: loopEnd,
  terminalTemplate: terminal,
  predefinedProcessTemplate: predefinedProcess,
};
