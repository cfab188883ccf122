/** Turns what a link stores into what the diagram library draws: line, ends, route and words. */
import type { dia } from '@joint/core';
import type { LinkAttributes, RuntimeAttributes } from './cell-attributes.ts';
import { defaultRouterPadding, labelBoxPadding, lineHeightFactor, type LinkEndMarker, type LinkRouting } from './cell-styles.ts';
import { CAPITALS, piecesOf, textStyleOf } from './label-layout.ts';
import { labelTextOf } from './label-text.ts';
import { dashes, INK } from './line-styles.ts';
import { textWidth } from './text-lines.ts';

export type DrawnLinkAttributes = Partial<LinkAttributes & RuntimeAttributes>;

/** How far a line stays behind the tip of its arrow, or its blunt end would stick out on both sides. */
export const ARROW_TIP = 2;

export function linkLooks(link: DrawnLinkAttributes) {
  // The two ends have different defaults: without a stored value the link ends in an arrow, while
  // its start stays bare.
  const { linkStart, linkEnd = 'arrow', strokeWidth, strokeStyle, figureId } = link;
  const width = strokeWidth || 1;
  // The dashes are spread last, so what they bring replaces the plain values above.
  const line = {
    connection: true,
    stroke: INK,
    strokeWidth: width,
    strokeDasharray: 'none',
    strokeLinecap: 'butt',
    sourceMarker: markerOf(linkStart, ''),
    targetMarker: markerOf(linkEnd, 'rotate(180) '),
    ...dashes(strokeStyle, width),
  };
  return {
    attrs: { root: { 'figure-id': figureId ?? null }, line, wrapper: { connection: true } },
    ...routeOf(link),
    labels: wordsOf(link),
  };
}

/** An unknown end draws none. */
function markerOf(name: LinkEndMarker | undefined, turn: string): object {
  // The tip is drawn at the origin and pushed 2 pixels beyond the end of the line. At the target
  // the shape is turned round first, so the same shift points outwards there too.
  if (name === 'arrow')
    return { type: 'path', d: 'M 8 -4 0 0 8 4 z', fill: INK, stroke: 'none', transform: `${turn}translate(${-ARROW_TIP})` };
  const fill = { filledCircle: INK, hollowCircle: '#FFFFFF' }[name as string];
  return fill ? { type: 'circle', r: 4, fill, stroke: INK, 'stroke-width': 1 } : { type: 'path', d: 'M 0 0 0 0' };
}

/**
 * A curved link takes neither a router nor jumps, whatever else it stores.
 */
function routeOf({ routing = 'straight', jumpLines, routerArgs }: DrawnLinkAttributes) {
  if (routing === 'curved') return { router: undefined, connector: { name: 'smooth' } };
  const connector = jumpLines ? { name: 'jumpover', args: { jump: 'cubic' } } : { name: 'straight' };
  return { router: routerOf(routing, routerArgs), connector };
}

function routerOf(routing: LinkRouting, routerArgs?: LinkAttributes['routerArgs']): object | undefined {
  if (routing === 'orthogonal') return { name: 'orthogonal' };
  // "oneSideLeft" gives "left". A straight route doesn't match, and the link gets no router.
  const side = /^oneSide(Left|Right|Top|Bottom)$/.exec(routing)?.[1]!.toLowerCase();
  // The link's own arguments come last and win over the side and the padding.
  return side ? { name: 'oneSideRightAngle', args: { side, padding: defaultRouterPadding, ...routerArgs } } : undefined;
}

/** How wide the white box behind its words is; 0 without any. */
export const linkLabelWidth = (link: DrawnLinkAttributes): number => {
  // Reads the width back from the first node of the markup, so the box must stay ahead of the text
  // there.
  const [label] = wordsOf(link);
  return label ? ((label.markup as dia.MarkupJSON)[0] as dia.MarkupNodeJSON).attributes!['width'] : 0;
};

/** One line in the middle of the link. None without text: an empty label doubles the time that a sheet takes to open. */
function wordsOf({ showLabel = true, partNumber = '', underlineNumber, ...cell }: DrawnLinkAttributes): dia.Link.Label[] {
  const { text, textAnnotations } = labelTextOf(cell);
  // One character for one, so the places of the annotations still fit.
  const words = text.replaceAll(/[\r\n\u00a0]/g, ' ');
  // Annotations count from the untrimmed text, so `start` tells where the trimmed words begin in
  // it. With two spaces, "feed" and the number 12, `start` is 2, `numberAt` is 7 and the underline
  // runs from 7 to 9.
  const start = words.length - words.trimStart().length;
  const name = words.trim();
  const numberAt = start + (name && partNumber ? name.length + 1 : name.length);
  const whole = name && partNumber ? `${name} ${partNumber}` : name || partNumber;
  if (!showLabel || !whole) return [];
  const { font, fontFamily, fontSize } = textStyleOf(cell);
  // Without a number this range is empty and lies at the end of the words, where `piecesOf` drops
  // it.
  const underline = { start: numberAt, end: numberAt + partNumber.length, attrs: { 'text-decoration': 'underline' } };
  const pieces = piecesOf(whole, start, underlineNumber ? [underline, ...textAnnotations] : textAnnotations);
  const [width, height] = [textWidth(font, whole) + 2 * labelBoxPadding, fontSize * lineHeightFactor];
  // Box and text are both centred on the label's origin. The base line lies half a capital's
  // height below it, about 6 pixels at a font size of 16.
  const box = { x: -width / 2, y: -height / 2, width, height, rx: 3, ry: 3, fill: '#FFFFFF' };
  const style = { fill: INK, 'font-family': fontFamily, 'font-size': fontSize, 'text-anchor': 'middle', 'pointer-events': 'none' };
  const weight = { 'font-weight': cell.textBold ? 'bold' : 'normal', 'font-style': cell.textItalic ? 'italic' : 'normal' };
  const markup = [
    { tagName: 'rect', selector: 'rect', attributes: box },
    {
      tagName: 'text',
      selector: 'text',
      attributes: { ...style, ...weight, y: (fontSize * CAPITALS) / 2, 'xml:space': 'preserve' },
      children: pieces.map(({ text, attrs }) => ({ tagName: 'tspan', attributes: attrs, textContent: text })),
    },
  ];
  return [{ markup: markup as dia.MarkupJSON, attrs: {}, position: { distance: 0.5 } }];
}
