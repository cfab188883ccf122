/** Draws the other figures of a sheet grey, so that one stands out. White stays white. */
import { svgNode } from './svg-nodes.ts';

/** New values of a colour channel, from dark to light. */
const FADED = '0.6 0.6 0.6 0.6 0.6 1 1 1 1 1';

/** Larger than any sheet. */
const region = { filterUnits: 'userSpaceOnUse', x: -1e7, y: -1e7, width: 2e7, height: 2e7 };

export const fadeFilter = (id: string): SVGElement => {
  const channels = ['R', 'G', 'B'].map((name) => svgNode(`feFunc${name}`, { type: 'table', tableValues: FADED }));
  return svgNode('filter', { id, ...region }, svgNode('feComponentTransfer', {}, ...channels));
};

/** A style rule. The id came with a file, whoever wrote that. */
export const fadeOthers = (figureId: string, filterId: string, within = ''): string =>
  `${within} [figure-id]:not([figure-id="${CSS.escape(figureId)}"]){filter:url(#${filterId})}`;
