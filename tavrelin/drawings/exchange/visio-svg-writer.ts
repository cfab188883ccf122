/** One sheet as an SVG file that Visio opens for editing: shapes in groups, links with line ends and labels of Visio's own. */
import { inlineSvgImages } from '../canvas/inline-svg-images.ts';
import { loadDrawingFonts } from '../canvas/load-fonts.ts';
import { setAttributes } from '../canvas/svg-nodes.ts';
import type { Point } from '../cells/cell-attributes.ts';
import type { LinkEndMarker } from '../cells/cell-styles.ts';
import { ARROW_TIP } from '../cells/link-looks.ts';
import type { ElementCell, LinkCell } from '../cells/cell.ts';
import type { Sheet } from '../figures/sheet.ts';
import type { ExportedDrawings } from './figure-exports.ts';
import { hasAllPictures } from './svg-raster.ts';
import { boxOf, lengthenLine, movePoints, pathCommands, pathDataOf } from './visio/path-commands.ts';

const SVG = 'http://www.w3.org/2000/svg';
const XLINK = 'http://www.w3.org/1999/xlink';
const VISIO = 'http://schemas.microsoft.com/visio/2003/SVGExtensions/';

/**
 * Names no fill, so the shape gets SVG's default, which is black.
 */
const BLACK = 'stroke:none';
const WHITE = 'stroke:black;stroke-width:0.2;stroke-linecap:round;stroke-linejoin:round;fill:white';
/**
 * The tip lies at the origin and the body behind it, so the tip falls on the very end of the line.
 */
const TRIANGLE = 'M 0 0 L -2 -1 L -2 1 L 0 0 ';
const CIRCLE =
  'M 0 0.75 C -0.414214 0.75 -0.75 0.414214 -0.75 0 -0.75 -0.414214 -0.414214 -0.75 0 -0.75 0.414214 -0.75 0.75 -0.414214 0.75 0 0.75 0.414214 0.414214 0.75 0 0.75 Z ';

/** Names of the markers, and numbers of Visio's line ends. */
const LINE_ENDS: Readonly<Partial<Record<LinkEndMarker, readonly [name: string, type: number, path: string, style: string]>>> = {
  arrow: ['arrow', 4, TRIANGLE, BLACK],
  filledCircle: ['circle', 10, CIRCLE, BLACK],
  hollowCircle: ['circle-o', 20, CIRCLE, WHITE],
};

/**
 * The drawn shape reaches into negative coordinates, outside the marker's own area, and would be
 * cut off if overflow weren't visible. The scale multiplies the stroke width, as the marker units
 * say.
 */
const marker = (id: string, type: number, scale: string) =>
  `<marker id="${id}" class="st2" v:arrowType="${type}" v:arrowSize="4" v:setback="0" refX="0" orient="auto" markerUnits="strokeWidth" ` +
  `overflow="visible"><use xlink:href="#lend${type}" transform="scale(${scale}) "/></marker>`;

/**
 * Holds one shape for each line end and two markers that use it. The start marker has a negative
 * scale on both axes, a half turn, so that an arrow points out of the line there too. The ids,
 * such as arrow-end, must match what markerReference builds.
 */
const visioSvgTemplate = `<svg xmlns="${SVG}" xmlns:xlink="${XLINK}" xmlns:v="${VISIO}" version="1.1"><defs id="Markers">${Object.values(
  LINE_ENDS,
)
  .map(
    ([name, type, path, style]) =>
      `<g id="lend${type}"><path d="${path}" style="${style}"/></g>${marker(`${name}-end`, type, '6.28')}${marker(`${name}-start`, type, '-6.28,-6.28')}`,
  )
  .join('')}</defs></svg>`;

const PAPER_SIDES = { letter: ['8.5in', '11in'], a4: ['8.27in', '11.69in'] } as const;
/**
 * The position in this list is the number that Visio gets, so the order matters: middle is written
 * as 1. The same goes for the vertical anchors.
 */
const ANCHORS = ['start', 'middle', 'end'];
const VERTICAL_ANCHORS = ['top', 'middle', 'bottom'];

/** The sheet is among the failed ones when a picture of it could not be had. */
export async function exportSheetAsVisioSvg(sheet: Sheet): Promise<ExportedDrawings<string>> {
  // Must come before the writer is made, whose constructor already takes the sheet's drawing: text
  // has other widths while its font is missing.
  await loadDrawingFonts();
  const writer = new VisioSvgWriter(sheet);
  const file = await writer.getVisioSvg();
  // Asked after getVisioSvg, which puts the pictures into outSvg.
  return { file, failedSheets: hasAllPictures(writer.outSvg) ? [] : [sheet.number] };
}

/**
 * Serves one sheet once: it moves most nodes out of inSvg instead of copying them, so a second
 * call of getVisioSvg would no longer find the parts of the cells. What a cell is comes from the
 * canvas, how it looks from its drawn node.
 */
export class VisioSvgWriter {
  readonly sheet: Sheet;
  readonly inSvg: SVGSVGElement;
  readonly outSvg = new DOMParser().parseFromString(visioSvgTemplate, 'text/xml').documentElement as Element as SVGSVGElement;

  constructor(sheet: Sheet) {
    this.sheet = sheet;
    this.inSvg = sheet.getSvg();
  }

  async getVisioSvg(): Promise<string> {
    const { isA4, isLandscape, clientSize, margins } = this.sheet.pageMetrics;
    const { left, right, top, bottom } = margins;
    const [short, long] = PAPER_SIDES[isA4 ? 'a4' : 'letter'];
    // The origin is the corner of the area inside the margins, so the paper starts before zero.
    // With margins of 100 and an area of 600 by 900 this gives "-100 -100 800 1100".
    const viewBox = [-left, -top, clientSize.width + left + right, clientSize.height + top + bottom].join(' ');
    setAttributes(this.outSvg, { width: isLandscape ? long : short, height: isLandscape ? short : long, viewBox });
    // Has to happen while the nodes are still in their old places, since the selectors are matched
    // against that tree.
    for (const style of this.inSvg.querySelectorAll('svg style')) writeOut(style);
    const page = this.createGroup('foregroundPage');
    const definitions = this.inSvg.querySelector('defs');
    this.outSvg.append(...(definitions ? [definitions] : []), page);
    // The list is fixed once taken, so nodes can be moved out during the loop. Its order is the
    // order of painting, and the output keeps it.
    for (const node of this.inSvg.querySelectorAll<SVGGElement>('[model-id]'))
      if (node.getAttribute('data-type') === 'qv.Link') this.replaceLink(node, page);
      else this.replaceElement(node, page);
    await inlineSvgImages(this.outSvg);
    // Comes last, so that it also reaches the nodes that were moved in before.
    writeAsSvg11(this.outSvg);
    return new XMLSerializer().serializeToString(this.outSvg.ownerDocument);
  }

  replaceElement(node: SVGGElement, page: Element): void {
    const { shape, partId, outsideNumbers } = this.sheet.canvas.getCell(node.getAttribute('model-id')!) as ElementCell;
    const group = this.createGroup('group', node.getAttribute('transform'));
    const label = this.createLabelShape(node);
    // The label follows the outline, as what comes later is painted on top.
    group.append(this.createStencilShape(node), ...(label ? [label] : []));
    if ((partId && outsideNumbers) || shape === 'numberElementLeadLine') group.append(find(node, 'outsideNumber'));
    page.append(group);
  }

  /**
   * Joins the two nested transforms into one list. The outer one must come first: "rotate(90)
   * scale(2,3)" scales the shape and then turns it, just as the nesting did. Appending the child
   * nodes takes them out of the old drawing.
   */
  createStencilShape(node: Element): Element {
    const [turned, flipped] = ['rotatable', 'scalable'].map((name) => find(node, name)) as [Element, Element];
    const transform = [turned, flipped].map((part) => part.getAttribute('transform') ?? '').join(' ');
    const shape = this.createGroup('shape', transform.trim());
    shape.append(...flipped.childNodes);
    return shape;
  }

  createLabelShape(node: Element): Element | undefined {
    const [label, room, ground, text] = ['label', 'svgVisioLabelBox', 'labelBox', 'labelText'].map((name) => find(node, name));
    // A hidden text gives no label shape at all, and replaceElement then adds the outline alone.
    if (text!.getAttribute('display') === 'none') return undefined;
    const shape = this.createGroup('shape', label!.getAttribute('transform'));
    const block = this.createVisioElement('textBlock');
    this.setVisioAttribute(block, 'verticalAlign', VERTICAL_ANCHORS.indexOf(text!.getAttribute('text-vertical-anchor')!));
    const [x, y, width, height] = boxAttributes(room!);
    // From the corner to the centre: a box at 10 that is 60 wide has its centre at 40.
    shape.append(block, this.createTextRect(x + width / 2, y + height / 2, width, height));
    if (ground!.getAttribute('fill') !== 'transparent') shape.append(this.asTextGround(ground!));
    shape.append(this.copyText(text!));
    return shape;
  }

  replaceLink(node: SVGGElement, page: Element): void {
    const { linkStart = 'none', linkEnd = 'arrow' } = this.sheet.canvas.getCell(node.getAttribute('model-id')!) as LinkCell;
    const line = find(node, 'line');
    const [atStart, atEnd] = [linkStart, linkEnd].map((end) => (end === 'arrow' ? ARROW_TIP : 0)) as [number, number];
    // The triangle's tip lies on the end of the line, so the line is made longer by ARROW_TIP at
    // an end with an arrow; other ends add 0.
    const commands = lengthenLine(pathCommands(line.getAttribute('d')!), atStart, atEnd);
    const { x, y } = boxOf(commands);
    // Makes the path count from the corner of its own box, while the group's translation keeps it
    // in place: a line from 120,80 to 200,80 runs from 0,0 to 80,0 inside translate(120,80).
    // Whatever belongs to the label has to be moved along.
    const move = (point: Point): Point => ({ x: point.x - x, y: point.y - y });
    setAttributes(line, {
      d: pathDataOf(movePoints(commands, move)),
      'marker-start': markerReference(linkStart, 'start'),
      'marker-end': markerReference(linkEnd, 'end'),
    });
    const group = this.createGroup('shape', `translate(${x},${y})`);
    group.append(this.createVisioElement('textBlock'));
    const label = node.querySelector<SVGGElement>('.label');
    if (label) {
      const [rect, text] = [label.querySelector('rect')!, label.querySelector('text')!];
      // Consolidating yields null for an empty list, so a label must have a transform. Of the
      // matrix, the shift alone is used.
      const { e, f } = label.transform.baseVal.consolidate()!.matrix;
      const center = move({ x: e, y: f }); // the label lies around its origin
      const [left, top, width, height] = boxAttributes(rect);
      // The line goes in before the ground and the words, so that the ground covers it behind the
      // label.
      group.append(this.createTextRect(center.x, center.y, width, height), line);
      // The rectangle counted from the label's origin and now counts from the group: with the
      // centre at 40, a left side of -15 becomes 25.
      setAttributes(rect, { x: center.x + left, y: center.y + top });
      const words = this.copyText(text);
      setAttributes(words, { x: center.x, y: center.y + Number(text.getAttribute('y')) });
      group.append(this.asTextGround(rect), words);
    } else group.append(line);
    page.append(group);
  }

  /** Visio reads the alignment, and blanks between the lines. */
  copyText(text: Element): Element {
    // A shallow clone keeps the attributes; the pieces themselves are moved over below.
    const copy = text.cloneNode() as Element;
    const paragraph = this.createVisioElement('paragraph');
    this.setVisioAttribute(paragraph, 'horizAlign', ANCHORS.indexOf(copy.getAttribute('text-anchor')!));
    copy.append(paragraph);
    // An array, because the live list of children would shrink as the pieces move to the copy.
    const pieces = [...text.children];
    for (const [index, piece] of pieces.entries()) {
      const next = pieces[index + 1];
      const endsLine = !next || next.hasAttribute('x'); // the words and the number of a link are one line
      copy.append(piece, endsLine ? ' ' : '');
    }
    return copy;
  }

  /**
   * Takes the centre, not the corner, and adds the margins by which the viewBox starts before
   * zero: 40 with a left margin of 100 is written as 140.
   */
  createTextRect(cx: number, cy: number, width: number, height: number): Element {
    const { left, top } = this.sheet.pageMetrics.margins;
    const rect = this.createVisioElement('textRect');
    setAttributes(rect, { cx: cx + left, cy: cy + top, width, height });
    return rect;
  }

  createSvgElement(name: string): Element {
    return this.outSvg.ownerDocument.createElementNS(SVG, name);
  }

  /**
   * The prefix is the one that the template declares for this namespace.
   */
  createVisioElement(name: string): Element {
    return this.outSvg.ownerDocument.createElementNS(VISIO, `v:${name}`);
  }

  setVisioAttribute(element: Element, name: string, value: string | number): void {
    element.setAttributeNS(VISIO, `v:${name}`, String(value));
  }

  private createGroup(context: 'foregroundPage' | 'group' | 'shape', transform: string | null = null): Element {
    const group = this.createSvgElement('g');
    this.setVisioAttribute(group, 'groupContext', context);
    setAttributes(group, { transform: transform || null });
    return group;
  }

  private asTextGround(rect: Element): Element {
    this.setVisioAttribute(rect, 'rectContext', 'textBkgnd');
    return rect;
  }
}

/** Puts the rules of a picture's style sheet on its elements: Visio knows neither scopes nor most selectors. */
function writeOut(style: Element): void {
  // The rules are applied to the parent of the style element and what lies in it, and to nothing
  // else in the drawing.
  const picture = style.parentElement!;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style.textContent);
  const found = new Map<Element, string>();
  const rules = Array.from(sheet.cssRules, (rule) => (rule instanceof CSSGroupingRule ? [...rule.cssRules] : [rule])).flat();
  for (const rule of rules) {
    if (!(rule instanceof CSSStyleRule)) continue;
    // querySelectorAll finds descendants only, so the picture itself is tested separately.
    const own = picture.matches(rule.selectorText) ? [picture] : [];
    // Declarations are strung together in the order of the rules, so a later one wins over an
    // earlier one for the same property.
    for (const node of [...own, ...picture.querySelectorAll(rule.selectorText)])
      found.set(node, (found.get(node) ?? '') + rule.style.cssText);
  }
  // The element's own style stays last and so wins: "fill: red;" from a rule and "fill: blue" of
  // its own leave it blue.
  for (const [node, declarations] of found) node.setAttribute('style', declarations + (node.getAttribute('style') ?? ''));
  style.remove();
}

/** Visio knows neither "transparent", which becomes black, nor links without their prefix, which lead to no picture. */
function writeAsSvg11(svg: Element): void {
  for (const node of svg.querySelectorAll('[fill="transparent"]')) node.setAttribute('fill', 'none');
  // Matches links without a namespace, so those of the template, which have the prefix already,
  // are left alone.
  for (const node of svg.querySelectorAll('[href]')) {
    node.setAttributeNS(XLINK, 'xlink:href', node.getAttribute('href')!);
    node.removeAttribute('href');
  }
}

/**
 * Takes the first match below the node. A missing part stops the export with an error instead of
 * leaving a gap in the file.
 */
function find(node: Element, selector: string): Element {
  const found = node.querySelector(`[joint-selector="${selector}"]`);
  if (!found) throw new Error(`A cell has no ${selector}`);
  return found;
}

/**
 * A missing attribute counts as 0, since Number(null) is 0.
 */
const boxAttributes = (node: Element) =>
  ['x', 'y', 'width', 'height'].map((name) => Number(node.getAttribute(name))) as [number, number, number, number];

/** Undefined for "none", and for an end that this version doesn't know. */
function markerReference(end: LinkEndMarker, place: 'start' | 'end'): string | undefined {
  // A hollowCircle at the start gives url(#circle-o-start), the id of a marker in the template.
  const [name] = LINE_ENDS[end] ?? [];
  return name && `url(#${name}-${place})`;
}
