/** Joins the steps of a generated flowchart. An arrow that does not lead to the next step runs past the column: on its right side, or back on its left. */
import { textParagraph } from '../../common/text/html-text.ts';
import { lineHeightFactor } from '../cells/cell-styles.ts';
import type { ElementCell, LinkCell } from '../cells/cell.ts';
import { linkLabelWidth } from '../cells/link-looks.ts';
import type { FlowchartEdge, FlowchartItem } from './diagram-text.ts';
import type { Figure } from './figure.ts';
import { connectorSize, flowchartGap, PageConnectors, type FlowchartPage } from './flowchart-connectors.ts';

/** Pixels between an arrow and what it runs past. */
const ROOM = 20;
/** How much of an arrow is seen above and below its words. */
const VISIBLE = 14;

/** Between two steps, so that the words of the arrow between them cover neither it nor them. */
export const roomForWords = ({ outgoing = [] }: FlowchartItem, next: Pick<FlowchartItem, 'id'> | undefined, fontSize: number): number =>
  outgoing.some(({ end, text }) => text && end === next?.id) ? fontSize * lineHeightFactor + 2 * VISIBLE : 0;

export const leavesSideways = ({ outgoing = [] }: FlowchartItem, next: FlowchartItem | undefined): boolean =>
  outgoing.some(({ end }) => end !== next?.id);

type Side = 'oneSideRight' | 'oneSideLeft';

interface Detour {
  readonly link: LinkCell;
  readonly from: number;
  readonly to: number;
}

/** `letters` are those of the steps that arrows of other pages lead to. */
export function addArrows({ figure, items, steps }: FlowchartPage, letters: ReadonlyMap<string, string>): void {
  const detours: Detour[] = [];
  const connectors = new PageConnectors(figure);
  const { fontSize } = figure.canvas.drawingTextStyles.cell;
  for (const [from, { id, outgoing = [] }] of items.entries()) {
    const step = steps[from]!;
    const ownLetter = letters.get(id);
    if (ownLetter) addArrow(figure, { end: id }, connectors.add(ownLetter, step, from ? 'left' : 'above'), step);
    for (const edge of outgoing) {
      const to = items.findIndex(({ id }) => id === edge.end);
      const letter = to < 0 ? letters.get(edge.end) : undefined;
      const side = step === steps.at(-1) && edge === outgoing[0] ? 'below' : 'right';
      const gap = Math.max(flowchartGap, roomForWords(items[from]!, { id: edge.end }, fontSize));
      const link = addArrow(figure, edge, step, letter ? connectors.add(letter, step, side, gap) : steps[to]);
      if (to === from + 1) leadToNextColumn(link, step, steps[to]!);
      else if (to >= 0) detours.push({ link, from, to });
    }
  }
  leadPast(detours, steps[0]!.position.x - (letters.size ? connectorSize : 0));
}

function addArrow(figure: Figure, edge: FlowchartEdge, step: ElementCell, target: ElementCell | undefined): LinkCell {
  const { text = '', stroke = 'solid', linkStart = 'none', linkEnd = 'arrow' } = edge;
  const { x, y } = step.getBBox().bottomMiddle();
  const ends = { source: { id: step.id }, target: target ? { id: target.id } : { x, y: y + ROOM } };
  return figure.addLink({ ...ends, label: textParagraph(text), strokeStyle: stroke, linkStart, linkEnd }, { addToPart: false });
}

/** From the end of a column to the top of the next, between them. */
function leadToNextColumn(link: LinkCell, step: ElementCell, next: ElementCell): void {
  const [from, to] = [step.getBBox(), next.getBBox()];
  if (to.y > from.y) return;
  const [below, above, between] = [from.corner().y + VISIBLE, to.y - VISIBLE, (from.corner().x + to.x) / 2];
  link.vertices = [
    { x: from.center().x, y: below },
    { x: between, y: below },
    { x: between, y: above },
    { x: to.center().x, y: above },
  ];
}

/** Short ones run inside long ones; one that finds no room on its side takes the other. */
function leadPast(detours: readonly Detour[], room: number): void {
  const lanes: { readonly side: Side; readonly first: number; readonly last: number; readonly reach: number }[] = [];
  const lengthOf = ({ from, to }: Detour) => Math.abs(to - from);
  for (const { link, from, to } of detours.toSorted((a, b) => lengthOf(a) - lengthOf(b))) {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    const words = linkLabelWidth(link.model.drawn);
    const laneOn = (side: Side) => {
      const inner = lanes.filter((lane) => lane.side === side && lane.first <= last && first <= lane.last);
      return { side, first, last, reach: Math.ceil(Math.max(0, ...inner.map(({ reach }) => reach)) + ROOM + words) };
    };
    const [own, other] = to > from ? [laneOn('oneSideRight'), laneOn('oneSideLeft')] : [laneOn('oneSideLeft'), laneOn('oneSideRight')];
    const lane = own.reach > room && other.reach < own.reach ? other : own;
    lanes.push(lane);
    link.routing = lane.side;
    link.routerArgs = { padding: Math.round(Math.min(lane.reach, room) - words / 2) };
  }
  // where one arrives and another leaves, they are apart
  for (const { link, from, to } of detours) {
    const beside = detours.filter((other) => other.link.routing === link.routing);
    if (beside.some((other) => other.to === from)) link.source = { ...link.source, anchor: anchorAt('75%') };
    if (beside.some((other) => other.from === to)) link.target = { ...link.target, anchor: anchorAt('25%') };
  }
}

const anchorAt = (dy: string) => ({ name: 'topLeft', args: { dx: '50%', dy, rotate: true } });
