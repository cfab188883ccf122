/** All sheets as one Visio file. Elements are shapes named after their parts; links are connectors that stay joined. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import type { ElementView } from '../canvas/element-view.ts';
import type { DrawingLinkView } from '../canvas/link-view.ts';
import { loadDrawingFonts } from '../canvas/load-fonts.ts';
import type { FillStyle, LineStrokeStyle, LinkEndMarker } from '../cells/cell-styles.ts';
import type { Cell } from '../cells/cell.ts';
import { ARROW_TIP } from '../cells/link-looks.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Part } from '../figures/part.ts';
import type { Sheet } from '../figures/sheet.ts';
import type { ExportedDrawings } from './figure-exports.ts';
import { pause } from './visio/long-work.ts';
import { lengthenLine, pathCommands, type PathCommand } from './visio/path-commands.ts';
import { shapeFromSvg } from './visio/svg-to-vsdx.ts';
import { addConnectorLabel, connectorShape, setWhiteGround, type JoinedShapes } from './visio/vsdx-connector.ts';
import { VsdxPage } from './visio/vsdx-page.ts';
import { createElement, type VsdxShape } from './visio/vsdx-record.ts';
import { buildVsdxTemplate, LINE_ENDS, LINE_PATTERNS } from './visio/vsdx-template.ts';

/** Save the file with DEFLATE. */
export async function exportVsdx(drawings: DrawingsService): Promise<ExportedDrawings<ZipArchive>> {
  // Has to be done before a paper is made: the browser measures words with the fonts it has at
  // that moment, and the shapes are taken from what it drew.
  await loadDrawingFonts();
  const { sheets } = drawings;
  const file = buildVsdxTemplate(sheets);
  const failedSheets: number[] = [];
  // A sheet with a failed cell is still in the file and is only listed. An error outside the
  // cells, as in writing the page, ends the whole export.
  for (const sheet of sheets) if (!(await writeSheet(sheet, drawings, file))) failedSheets.push(sheet.number);
  return { file, failedSheets };
}

/** False when something of the sheet is missing in the file. */
async function writeSheet({ canvas, number }: Sheet, drawings: DrawingsService, file: ZipArchive): Promise<boolean> {
  const page = new VsdxPage(canvas.pageMetrics);
  const shapes = new Map<Cell, VsdxShape | undefined>();
  let isComplete = true;
  // One cell's failure costs only that cell: it is reported and gets no entry in `shapes`, and the
  // loop goes on. A cell without anything to see is entered as undefined and does not count as
  // missing.
  const write = async (cell: Cell, run: () => VsdxShape | undefined | Promise<VsdxShape | undefined>) => {
    try {
      const shape = await run();
      if (shape) nameAfterPart(shape, drawings.partForCell(cell));
      shapes.set(cell, shape);
    } catch (error) {
      captureException(error, { message: 'A cell is missing in the Visio file', sheet: number });
      isComplete = false;
    }
    await pause();
  };
  const paper = canvas.createPaper();
  paper.paper.el.style.visibility = 'visible'; // what nobody can see is not written
  try {
    // Draws the views that the paper may still hold back; the shapes below are read from their SVG
    // nodes.
    paper.paper.updateViews();
    const [elements, links] = [canvas.cells.filter(({ isElement }) => isElement), canvas.links];
    for (const cell of elements) await write(cell, () => exportElement(cell.model.findView(paper.paper) as ElementView, page));
    for (const cell of links) {
      // Elements are written before links because a connector needs the shapes of its ends. An end
      // that is free, failed or unseen is passed on as undefined.
      const [source, target] = [cell.getSourceElement(), cell.getTargetElement()].map((end) => end && shapes.get(end));
      await write(cell, () => exportLink(cell.model.findView(paper.paper) as DrawingLinkView, page, { source, target }));
    }
  } finally {
    paper.destroy();
  }
  // Written in two passes, but put into the page in the order of the canvas, because in Visio
  // later shapes lie over earlier ones. Cells without a shape drop out.
  page.shapes.push(...canvas.cells.flatMap((cell) => shapes.get(cell) ?? []));
  await page.write(file, number);
  return isComplete;
}

/** "housing_12" */
function nameAfterPart(shape: VsdxShape, part: Part | undefined): void {
  if (!part) return;
  // The tags go first, or their letters would stay in the name. Each run of other characters
  // becomes one underscore: "pump, main" with 102 gives pump_main_102, a part without a name _104.
  const name = `${htmlToPlainText(part.name)} ${part.fullNumber}`.replaceAll(/[^\p{L}\p{N}_]+/gu, '_');
  shape.element.setAttribute('Name', name);
  shape.element.setAttribute('IsCustomName', '1');
}

/** Undefined for an element of which nothing can be seen. */
export function exportElement(view: ElementView, page: VsdxPage): Promise<VsdxShape | undefined> {
  const { drawn } = view.model;
  const { labelBackground, strokeStyle, strokeWidth, fillStyle, leadLineStrokeStyle, leadLineWidth, leadLineArrow = 'none' } = drawn;
  const [outlines, number] = ['scalable', 'outsideNumber'].map((name) => view.findNode(name)!);
  return shapeFromSvg(view.el as SVGGElement, page, (part, node) => {
    const name = node.getAttribute('joint-selector') ?? '';
    // lines and texts have these themselves
    if (['leadLineArrow', 'numberBox', 'labelBox'].includes(name)) return undefined;
    // The boxes behind the texts were left out above, so the text carries the white ground itself;
    // a label does so only if it is drawn with a background.
    if (name === 'numberText' || (name === 'labelText' && labelBackground)) setWhiteGround(part);
    if (name === 'numberLeadLine') {
      // Has to come before the cap is set: `setLine` gives a dotted line cap 0, which the next
      // line replaces.
      setLine(part, leadLineStrokeStyle, leadLineWidth);
      part.setOnCell('LineCap', undefined, 2); // also of a dotted one: it reaches the outline and the number
      setLineEnd(part, 'BeginArrow', leadLineArrow);
    }
    // `contains` is also true of the node itself, so the number's own group is marked like what
    // lies in it.
    if (number!.contains(node)) part.element.append(createElement('Data1', {}, ['outside-number']));
    if (node.parentElement === outlines && node.localName === 'path') {
      if (part.findCell('LineWeight')) setLine(part, strokeStyle, strokeWidth);
      const hatching = fillStyle && HATCHINGS[fillStyle];
      // Only a path filled from a pattern takes the hatching, black on white. A plain fill, or a
      // style that is not in `HATCHINGS`, keeps what `shapeFromSvg` made of it.
      if (hatching && node.getAttribute('fill')!.startsWith('url('))
        for (const [cell, value] of Object.entries({ FillPattern: hatching, FillForegnd: '#000000', FillBkgnd: '#ffffff' }))
          part.setOnCell(cell, undefined, value);
    }
    return part;
  });
}

function setLine(shape: VsdxShape, style: LineStrokeStyle | 'none' | undefined, strokeWidth: number | undefined): void {
  const width = strokeWidth ?? 1;
  const isDotted = style === 'dotted';
  const isThin = width < 3;
  shape.setOnCell('LineWeight', undefined, width / 72);
  shape.setOnCell('LineCap', undefined, isDotted ? 0 : 2);
  // Dashes of width 2 take Visio's pattern 2, those of width 4 a master; dots have a master for
  // either width. Other styles leave `LinePattern` untouched.
  if (style === 'dashed' && isThin) shape.setOnCell('LinePattern', undefined, 2);
  else if (isDotted) useMaster(shape, 'LinePattern', isThin ? LINE_PATTERNS.smallDots : LINE_PATTERNS.largeDots);
  else if (style === 'dashed') useMaster(shape, 'LinePattern', LINE_PATTERNS.dashes);
}

function setLineEnd(shape: VsdxShape, cell: 'BeginArrow' | 'EndArrow', end: LinkEndMarker): void {
  // The wider type allows for a marker without an entry, which becomes an arrow.
  const ends: Readonly<Record<string, string>> = LINE_ENDS;
  if (end !== 'none') useMaster(shape, cell, ends[end] ?? LINE_ENDS.arrow);
}

const useMaster = (shape: VsdxShape, cell: string, name: string): void => shape.setOnCell(cell, `USE("${name}")`, 254);

/** Numbers of Visio's own fillings. */
const HATCHINGS: Readonly<Partial<Record<FillStyle, number>>> = { slantedLines: 2, grid: 3, crosshatch: 4, dottedGrid: 9, checkerboard: 8 };

/** `joined` are the shapes of the elements at its ends. */
export function exportLink(view: DrawingLinkView, page: VsdxPage, joined: JoinedShapes): VsdxShape {
  const { linkStart = 'none', linkEnd = 'arrow', strokeStyle, strokeWidth, routing } = view.model.drawn;
  const isCurved = routing === 'curved';
  const connector = connectorShape(wayOf(view, isCurved, linkStart, linkEnd), joined, isCurved, page);
  setLineEnd(connector, 'BeginArrow', linkStart);
  setLineEnd(connector, 'EndArrow', linkEnd);
  setLine(connector, strokeStyle, strokeWidth);
  const label = view.el.querySelector<SVGGElement>('.label');
  const words = label?.querySelector('text');
  // A blank label adds nothing. The middle is that of the line as the sheet draws it, not of the
  // lengthened one.
  if (words?.textContent.trim()) addConnectorLabel(connector, words, view.getPointAtRatio(0.5)!, page);
  return connector;
}

/** On the sheet a line ends behind the tip of its arrow, in Visio with it. Jumps over other lines are left to Visio. */
function wayOf(view: DrawingLinkView, isCurved: boolean, start: LinkEndMarker, end: LinkEndMarker): PathCommand[] {
  const corners = [view.sourcePoint, ...view.route, view.targetPoint];
  // A curve is read from its path data, since corners alone do not give its shape. Corners A, B
  // and C of other lines become M A, L B, L C.
  const commands = isCurved
    ? pathCommands(view.getSerializedConnection())
    : corners.map((corner, index) => ({ type: index ? 'L' : 'M', points: [corner] }));
  // Only an arrow has a tip to make up for; a circle or a bare end adds 0.
  const [atStart, atEnd] = [start, end].map((marker) => (marker === 'arrow' ? ARROW_TIP : 0)) as [number, number];
  return lengthenLine(commands, atStart, atEnd);
}
