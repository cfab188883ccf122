/**
 * Brings the cells of stored sheets up to the present version of the graph, step by step. A released step is never changed.
 * The steps work on records: no view is needed, since the shape table knows where lead lines and links attach.
 */
import { captureException } from '../../common/report.ts';
import { turn } from '../cells/box-geometry.ts';
import type { Point, Size } from '../cells/cell-attributes.ts';
import { defaultLeadLineLength } from '../cells/cell-styles.ts';
import { leadLineEnd, leadLineOrigin } from '../cells/lead-line.ts';
import { numberConnectors } from '../cells/stencil-outlines.ts';
import { shapeNamed } from '../cells/stencil-shape.ts';
import { isLinkJson } from '../cells/stored-drawings.ts';
import { leadLineAngleTables } from './lead-line-angles.ts';

/** A cell of any version, with attributes that have gone since. */
export type OldCell = Record<string, any>;

/**
 * The elements and links are the same objects as in `cells`, only sorted, so a step that changes
 * one of them changes the stored cell too.
 */
interface Sheet {
  readonly cells: readonly OldCell[];
  readonly elements: readonly OldCell[];
  readonly links: readonly OldCell[];
  readonly isLandscape: boolean;
}

/** The n-th one leads to version n. */
export const migrations: readonly ((sheet: Sheet) => void)[] = [
  anchorLinksAtConnectors,
  turnNumberPlacesIntoAngles,
  function keepAsItIs() {},
  function nameLinkEnds({ links }) {
    for (const link of links) {
      // A link without the old attribute keeps its ends as they are. With 'source', linkStart
      // becomes 'arrow' and linkEnd 'none'; with a value other than the three tested here, both
      // become 'none'.
      const { arrowheads } = link;
      if (!arrowheads) continue;
      link['linkStart'] = arrowheads === 'both' || arrowheads === 'source' ? 'arrow' : 'none';
      link['linkEnd'] = arrowheads === 'both' || arrowheads === 'target' ? 'arrow' : 'none';
      link['arrowheads'] = null;
    }
  },
  function makeRoomForSheetNumber({ cells, isLandscape }) {
    // Only upright sheets get the shift, and it goes to links as well as elements, so that free
    // link ends and vertices keep their place beside the elements.
    if (!isLandscape) for (const cell of cells) moveDown(cell, 18.6667);
  },
  function markFigureNumbers({ elements }) {
    for (const element of elements) if (element['shape'] === 'numberLabel') element['numbersFigure'] = true;
  },
  function thinComputers({ elements }) {
    for (const element of elements) if (['laptop', 'server'].includes(element['shape'])) element['strokeWidth'] = 0.5;
  },
  function turnDescriptionsIntoClauses({ elements }) {
    for (const element of elements) {
      const { descriptiveText: html } = element;
      // An element without a text is left alone, but an empty string still becomes a clause with
      // empty html.
      if (typeof html !== 'string') continue;
      delete element['descriptiveText'];
      element['descriptiveClauses'] = [{ id: crypto.randomUUID(), html, type: 'wherein' }];
    }
  },
  function nameFills({ elements }) {
    for (const element of elements) {
      if (element['fillStyle'] === 'solid') element['fillStyle'] = 'white';
      // This must follow the line above: a text box that was 'solid' turns 'white' first and ends
      // up 'transparent'.
      if (element['shape'] === 'textboxLabel') element['fillStyle'] = 'transparent';
    }
  },
  turnNumbersWithLeadLinesIntoAShape,
  function dropDefaultLabels({ links }) {
    for (const link of links) delete link['defaultLabel'];
  },
  function keepLinkEndsWhereTheyWere({ links }) {
    for (const link of links) {
      for (const end of ['source', 'target']) {
        // Only an end joined to a cell is marked, and a connection point that it already has is
        // kept. The copy leaves its id and anchor as they were.
        if (link[end]?.id && !link[end].connectionPoint) link[end] = { ...link[end], connectionPoint: { name: 'legacyBoundary' } };
      }
    }
  },
  function alignLabels({ elements }) {
    const byPosition: Readonly<Record<string, string>> = {
      internal: 'center',
      top: 'center',
      bottom: 'center',
      left: 'right',
      right: 'left',
    };
    const byShape: Readonly<Record<string, string>> = { numberLabel: 'left', numberElement: 'center' };
    for (const element of elements) {
      // The shape decides before the label's position: a numberLabel with its label on the right
      // is aligned 'left' by its shape, not by the table of positions. When neither table has an
      // entry, labelHAlign isn't touched.
      const align = byShape[element['shape']] ?? byPosition[element['labelPosition']];
      if (align) element['labelHAlign'] = align;
    }
  },
  function underlineNumbers({ elements, links }) {
    for (const link of links) link['underlineNumber'] = true;
    for (const element of elements) {
      const { shape, outsideNumbers } = element;
      // These two shapes keep whatever they have stored, even nothing. Numbers with a lead line no
      // longer count as numberElement here, since step 10 has given them another shape, and so
      // they get false below.
      if (shape === 'numberElement' || shape === 'textboxLabel') continue;
      const isPlain = ['numberElementLeadLine', 'numberElementLeadLineArrow', 'numberLabel'].includes(shape);
      element['underlineNumber'] = !isPlain && !outsideNumbers;
    }
  },
];

/** Changes the records. A step that fails is reported and the next ones run: the sheet must open. */
export function migrateCells(cells: readonly OldCell[], version: number, isLandscape: boolean): void {
  // The split is made once, before the first step, so all steps share these lists and see what
  // earlier steps did to the records.
  const links = cells.filter(isLinkJson);
  const elements = cells.filter((cell) => !isLinkJson(cell));
  // The version is the count of steps already taken, so version 13 runs only the last of the
  // fourteen, and version 0 runs them all. Inserting or removing a step would shift this count for
  // each stored sheet.
  for (const step of migrations.slice(version)) {
    try {
      step({ cells, elements, links, isLandscape });
    } catch (error) {
      // Changes made before the error stay in the records, as nothing is rolled back. The report
      // takes the function's name, which is why the steps in the list are named functions.
      captureException(error, { step: step.name });
    }
  }
}

function moveDown(cell: OldCell, by: number) {
  const moved = (point: Point) => ({ ...point, y: point.y + by });
  if (cell['position']) cell['position'] = moved(cell['position']);
  if (cell['vertices']) cell['vertices'] = cell['vertices'].map(moved);
  // An end with an id follows its element and must not be moved a second time. A free end with no
  // coordinates counts as the origin, so a shift of 18.6667 puts it at (0, 18.6667).
  for (const end of ['source', 'target']) if (cell[end] && !cell[end].id) cell[end] = moved({ x: 0, y: 0, ...cell[end] });
}

// 1

/** An end of a link was joined to a whole element; the nearest connector is where it was drawn. */
function anchorLinksAtConnectors({ elements, links }: Sheet) {
  const byId = new Map(elements.map((element) => [element['id'], element]));
  for (const link of links) {
    const { source, target, vertices = [] } = link;
    if (!source?.id && !target?.id) continue;
    try {
      // Each side is either the connectors of an element or a single free point, so the search
      // below needs no special case for loose ends.
      const [from, to] = [sideOf(source, byId), sideOf(target, byId)];
      // With vertices the link leaves towards the first of them; without, towards whichever target
      // connector is nearest.
      const start = nearestPoint(from, vertices.length ? pointSide(vertices[0]) : to, false);
      // Without vertices the end is measured from the start just chosen, not from all source
      // connectors, so that both ends belong to the same way.
      const end = nearestPoint(to, pointSide(vertices.at(-1) ?? start), true);
      // Only joined ends are replaced, and the new end keeps nothing but the id and the anchor.
      // Source shares are rounded to whole percents, target shares stay exact. If no element has
      // the id, `element` is undefined and anchorAt throws; the catch reports this link and the
      // loop goes on.
      if (source?.id) link['source'] = { id: source.id, anchor: anchorAt(start, from.element!, Math.round) };
      if (target?.id) link['target'] = { id: target.id, anchor: anchorAt(end, to.element!, (share) => share) };
    } catch (error) {
      captureException(error, { link: link['id'] });
    }
  }
}

/** Where a link can end: at the connectors of an element, or at one point. */
interface LinkSide {
  readonly points: readonly Point[];
  readonly element?: OldCell;
  readonly centre?: Point;
}

const pointSide = ({ x = 0, y = 0 }: Partial<Point> = {}): LinkSide => ({ points: [{ x, y }] });

function sideOf(end: OldCell | undefined, byId: ReadonlyMap<unknown, OldCell>): LinkSide {
  const element = end?.['id'] && byId.get(end['id']);
  if (!element) return pointSide(end);
  const { width, height } = element.size;
  const centre = { x: element.position.x + width / 2, y: element.position.y + height / 2 };
  // Connectors are measured from the top left of the unturned box, so each is turned about the
  // middle and then placed on the sheet. For a 100 by 50 box at (10, 20) the middle is (60, 45);
  // unturned, its connector (100, 25) has the offset (50, 0) and lands at (110, 45).
  const points = numberConnectors(element.shape, element.size).map(({ x, y }) => {
    const seen = turn({ x: x - width / 2, y: y - height / 2 }, element.angle ?? 0);
    return { x: centre.x + seen.x, y: centre.y + seen.y };
  });
  return { points, element, centre };
}

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** Among equally short ways it takes the one between the middles of the sides; a nearly straight one becomes straight. */
function nearestPoint(side: LinkSide, other: LinkSide, isTarget: boolean): Point {
  const ways = side.points.flatMap((own) => other.points.map((far) => ({ own, far, length: distance(own, far) })));
  const shortest = Math.min(...ways.map(({ length }) => length));
  // A lone point has no centre and counts as 0. For the target the pair is swapped, so the
  // source's offset is compared first in both calls.
  const offCentre = ({ own, far }: (typeof ways)[number]) => {
    const offsets = [side.centre ? distance(own, side.centre) : 0, other.centre ? distance(far, other.centre) : 0];
    return isTarget ? offsets.reverse() : offsets;
  };
  // Ways up to 1 longer than the shortest count as equal, which keeps tiny differences from
  // choosing a corner over a middle. If a side has no points, `best` is undefined and the next
  // line throws, which ends the work on this link only.
  const [best] = ways
    .filter(({ length }) => length <= shortest + 1)
    .map((way) => ({ ...way, off: offCentre(way) }))
    .sort((a, b) => a.off[0]! - b.off[0]! || a.off[1]! - b.off[1]!);
  const { own, far } = best!;
  // Within 5 the point takes the other's coordinate: own (100, 50) and far (103, 200) give (103,
  // 50), a plumb line. The result may therefore lie slightly off the connector.
  if (Math.abs(own.x - far.x) <= 5) return { x: far.x, y: own.y };
  return Math.abs(own.y - far.y) <= 5 ? { x: own.x, y: far.y } : own;
}

function anchorAt(point: Point, { position, size, angle = 0 }: OldCell, round: (share: number) => number) {
  // This undoes the turn made in sideOf, as the shares refer to the unturned box; `rotate` below
  // makes the anchor turn with the element again. The point (110, 45) on the unturned 100 by 50
  // box at (10, 20) has the offset (50, 0), so dx is 100% and dy 50%.
  const own = turn({ x: point.x - position.x - size.width / 2, y: point.y - position.y - size.height / 2 }, -angle);
  const share = (offset: number, length: number) => `${round(100 * (offset / length + 0.5))}%`;
  return { name: 'topLeft', args: { dx: share(own.x, size.width), dy: share(own.y, size.height), rotate: true } };
}

// 2

/** "position4" was the number of a connector. */
function turnNumberPlacesIntoAngles({ elements }: Sheet) {
  const { defaultAngles, customAnglesByShape, defaultDefault, customDefaultsByShape } = leadLineAngleTables;
  for (const element of elements) {
    const { shape, outsideNumbers, numberPosition, showLeadLine, leadLinePosition } = element;
    // Eight characters are cut off, so "position4" gives 4. An empty place takes the fallback.
    const connectorOf = (place: unknown, fallback: number) => (place ? Number(String(place).slice(8)) : fallback);
    if (outsideNumbers) {
      // Numbers beside an element use the tables of its shape where there are any. Connectors
      // count from 1, hence the index one lower.
      const connector = connectorOf(numberPosition, customDefaultsByShape[shape] ?? defaultDefault);
      element['numberPosition'] = anglesOf(element, connector, (customAnglesByShape[shape] ?? defaultAngles)[connector - 1]);
    }
    if (showLeadLine) {
      // Lead lines use the common table whatever the shape: without a place, connector 4 gives the
      // angle 0.
      const connector = connectorOf(leadLinePosition, defaultDefault);
      element['leadLinePosition'] = anglesOf(element, connector, defaultAngles[connector - 1]);
    }
  }
}

function anglesOf({ shape, angle = 0 }: OldCell, connector: number, leadLineAngle: number | undefined) {
  if (leadLineAngle === undefined) return { connectionAngle: 0, leadLineAngle: 0 };
  // The connection angle is worked out on the default size of the shape, not on the element's own
  // size.
  const size = shapeNamed(shape).defaults.size!;
  const connectionAngle = angleTowards(numberConnectors(shape, size)[connector - 1]!, size);
  // Both angles become relative to the turned element and aren't brought back into 0 to 359: a
  // lead line at 0 on an element turned by 90 is stored as -90.
  return { connectionAngle: connectionAngle - angle, leadLineAngle: leadLineAngle - angle };
}

/** The connection angle whose lead line leaves the box at the point. */
function angleTowards({ x, y }: Point, size: Size): number {
  // The start of a lead line depends on its own angle, so the angle can't be solved for directly;
  // each whole degree is tried instead. The y difference is reversed because y grows downwards,
  // which makes 90 point up.
  const directionFrom = (degrees: number) => {
    const start = leadLineOrigin(size, degrees);
    return (Math.round((Math.atan2(start.y - y, x - start.x) * 180) / Math.PI) + 360) % 360;
  };
  // The difference goes the short way round the circle: direction 350 against 10 degrees gives 880
  // % 360 = 160, less 180 is -20, so a miss of 20. Of equal misses the smallest angle wins.
  const miss = (degrees: number) => Math.abs(((directionFrom(degrees) - degrees + 540) % 360) - 180);
  let best = 0;
  for (let degrees = 1; degrees < 360; degrees++) if (miss(degrees) < miss(best)) best = degrees;
  return best;
}

// 10

/** The number used to have a lead line of its own; now the element is the spot at which the line points. */
function turnNumbersWithLeadLinesIntoAShape({ elements }: Sheet) {
  for (const element of elements) {
    if (element['shape'] !== 'numberElement' || !element['showLeadLine']) continue;
    // Positions written by step 2 hold no length, so they get the default one here.
    const { connectionAngle = 0, leadLineAngle = 0, leadLineLength = defaultLeadLineLength } = element['leadLinePosition'] ?? {};
    const start = edgeOf(element['size'], connectionAngle);
    const end = leadLineEnd(start, leadLineAngle, leadLineLength);
    const { x, y } = element['position'];
    // The line now starts at its former end, so both angles are reversed: 30 becomes 210. `end` is
    // measured from the old top left, and adding the old position gives its place on the sheet.
    Object.assign(element, {
      numberPosition: { connectionAngle: (connectionAngle + 180) % 360, leadLineAngle: (leadLineAngle + 180) % 360, leadLineLength },
      shape: 'numberElementLeadLine',
      size: shapeNamed('numberElementLeadLine').defaults.size,
      position: { x: x + end.x, y: y + end.y },
    });
    delete element['showLeadLine'];
    delete element['leadLinePosition'];
  }
}

/** Where a line from the middle of a box leaves it. */
function edgeOf({ width, height }: Size, angle: number): Point {
  const from = leadLineOrigin({ width, height }, angle);
  const { x: across, y: down } = leadLineEnd({ x: 0, y: 0 }, angle, 1);
  // This is how far the line can run before it meets the left or right side; Infinity means that
  // it never does. From (50, 25) in a 100 by 50 box, the direction (0.6, 0.8) reaches the side
  // after 83.3 but the bottom after 31.25, and the smaller one counts.
  const reachX = across > 0 ? (width - from.x) / across : across < 0 ? from.x / -across : Infinity;
  const reachY = down > 0 ? (height - from.y) / down : down < 0 ? from.y / -down : Infinity;
  return leadLineEnd(from, angle, Math.min(reachX, reachY));
}
