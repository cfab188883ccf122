/**
 * Opens a `.vsdx` file. Its parts are found by their relationships, never by their names.
 */
import { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import { parseXml } from '../../../docx-library/dom/parse-xml.ts';
import { pause } from './long-work.ts';
import { childrenOf, toNumber, VisioShape, VisioStyles } from './visio-shape.ts';

/** In bytes, unpacked. */
const LIMITS = { entry: 2 ** 28, archive: 2 ** 29 };

const RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/** In bytes; the tree of elements takes ten times as much memory. */
const LARGEST_XML = 2 ** 25;
/** In a whole file. Masters are made of masters, and pages can share their content, so a small file could unfold without end. */
const MOST_SHAPES = 100_000;

/** In inches: height of the paper, if upright and if lying, by the number of its kind. */
const PAPER_HEIGHTS: Readonly<Record<number, readonly [number, number]>> = { 1: [11, 8.5], 8: [16.54, 11.69], 9: [11.69, 8.27] };

export interface VisioPage {
  readonly id: string;
  readonly name: string;
  /** Only drawn beneath other pages. */
  readonly isBackground: boolean;
  /** Names the page that is drawn beneath. */
  readonly backgroundId: string | undefined;
  readonly isLandscape: boolean;
  /** In inches. */
  readonly width: number;
  readonly height: number;
  /** As high as the paper in the printer, which may differ from the page. */
  readonly paperHeight: number;
  /** Inches on paper for an inch of the drawing: maps and buildings are drawn at their real size. */
  readonly scale: number;
  load(): Promise<VisioPageContent>;
  /** False for what lies on hidden layers only. */
  shows(shape: VisioShape): boolean;
}

export interface VisioPageContent {
  /** Lowest first. */
  readonly shapes: readonly VisioShape[];
  /** By the connector's id. */
  readonly glue: ReadonlyMap<string, VisioGlue>;
}

/** The shapes that a connector sticks to, by their ids. */
export interface VisioGlue {
  readonly source?: string;
  readonly target?: string;
}

export class VisioPackage {
  private readonly archive: ZipArchive;
  private readonly styles: VisioStyles;
  private readonly masterParts: ReadonlyMap<string, MasterPart>;
  /** By their ids; made when a shape first needs them. */
  private readonly masters = new Map<string, Master>();
  private shapeCount = 0;
  readonly pages: readonly VisioPage[];
  /** Colours by number. */
  readonly colors: ReadonlyMap<number, string>;

  static async open(file: Uint8Array): Promise<VisioPackage> {
    const archive = await ZipArchive.open(file, LIMITS);
    const main = (await readLinks(archive, '')).find(({ type }) => type.endsWith('/document'))?.path;
    if (!main) throw new Error('This is not a Visio drawing.');
    const document = await readPart(archive, main);
    const links = await readLinks(archive, main);
    const list = async (type: string): Promise<ListedPart[]> => {
      const path = links.find((link) => link.type.endsWith(`/${type}`))?.path;
      if (!path) return [];
      const parts = new Map((await readLinks(archive, path)).map(({ id, path: part }) => [id, part]));
      return [...(await readPart(archive, path)).children].map((element) => ({ element, path: parts.get(relationOf(element)) ?? '' }));
    };
    const masters = (await list('masters')).filter(({ path }) => path);
    const contents = await Promise.all(masters.map(async (master) => ({ ...master, content: await readPart(archive, master.path) })));
    return new VisioPackage(archive, document, await list('pages'), contents);
  }

  private constructor(archive: ZipArchive, document: Element, pages: readonly ListedPart[], masters: readonly MasterPart[]) {
    this.archive = archive;
    this.styles = new VisioStyles(childrenOf(childrenOf(document, 'StyleSheets')[0], 'StyleSheet'));
    this.masterParts = new Map(masters.map((master) => [master.element.getAttribute('ID') ?? '', master]));
    this.pages = pages.map(({ element, path }) => this.describePage(element, path));
    const colors = childrenOf(childrenOf(document, 'Colors')[0], 'ColorEntry');
    this.colors = new Map(colors.map((color) => [toNumber(color.getAttribute('IX')), color.getAttribute('RGB') ?? '']));
  }

  /** The pages that Visio draws beneath it, lowest first, and the page itself. */
  withBackgrounds(page: VisioPage): VisioPage[] {
    const found: VisioPage[] = [];
    for (let layer: VisioPage | undefined = page; layer && !found.includes(layer);) {
      found.unshift(layer);
      const backgroundId: string | undefined = layer.backgroundId;
      layer = this.pages.find(({ id }) => id === backgroundId);
    }
    return found;
  }

  /** A picture that a shape names; undefined when it is linked or missing. */
  async picture(part: string, reference: Element): Promise<{ readonly path: string; readonly bytes: Uint8Array<ArrayBuffer> } | undefined> {
    const path = (await readLinks(this.archive, part)).find(({ id }) => id === relationOf(reference))?.path;
    const bytes = path && (await this.archive.file(path)?.view());
    return bytes ? { path, bytes } : undefined;
  }

  private describePage(element: Element, path: string): VisioPage {
    const sheet = new VisioShape(childrenOf(element, 'PageSheet')[0] ?? element, { part: path, styles: this.styles });
    const isLandscape = sheet.number('PrintPageOrientation') === 2;
    const [pageScale, drawingScale] = [sheet.number('PageScale'), sheet.number('DrawingScale')];
    const scale = pageScale > 0 && drawingScale > 0 ? pageScale / drawingScale : 1;
    const height = sheet.number('PageHeight', 11) * scale;
    const hiddenLayers = sheet.rows('Layer').flatMap((row) => (row.text('Visible') === '0' ? row.key : []));
    return {
      id: element.getAttribute('ID') ?? '',
      backgroundId: element.getAttribute('BackPage') ?? undefined,
      shows: (shape) => {
        const layers = shape.ownText('LayerMember').split(';').filter(Boolean);
        return !layers.length || layers.some((layer) => !hiddenLayers.includes(layer));
      },
      name: element.getAttribute('Name') ?? element.getAttribute('NameU') ?? '',
      isBackground: element.getAttribute('Background') === '1',
      isLandscape,
      width: sheet.number('PageWidth', 8.5) * scale,
      height,
      paperHeight: PAPER_HEIGHTS[sheet.number('PaperKind')]?.[isLandscape ? 1 : 0] ?? height,
      scale,
      load: async () => {
        const page = await readPart(this.archive, path);
        await pause();
        const shapes = this.makeShapes(page, path);
        this.count(shapes);
        return { shapes, glue: readGlue(childrenOf(childrenOf(page, 'Connects')[0], 'Connect')) };
      },
    };
  }

  /** An empty page counts, too. */
  private count(shapes: readonly VisioShape[]): void {
    this.shapeCount += shapes.reduce((sum, { size }) => sum + size, 1);
    if (this.shapeCount > MOST_SHAPES) throw new Error('The drawing has too many shapes.');
  }

  private master(id: string): Master {
    const made = this.masters.get(id);
    if (made) return made;
    this.masters.set(id, NO_MASTER); // a master that uses itself finds nothing
    const part = this.masterParts.get(id);
    const shapes = part ? this.makeShapes(part.content, part.path) : [];
    this.count(shapes);
    const all = withDescendants(shapes).reverse(); // with two of the same id, the outer one counts
    const master = { shape: shapes[0], inner: new Map(all.map((shape) => [shape.id, shape])) };
    this.masters.set(id, master);
    return master;
  }

  /** `inherited` are all shapes of the master whose copy these are inside. */
  private makeShapes(parent: Element, part: string, inherited = NO_MASTER.inner): VisioShape[] {
    return childrenOf(childrenOf(parent, 'Shapes')[0], 'Shape').flatMap((element) => {
      if (element.getAttribute('Del') === '1') return [];
      const masterId = element.getAttribute('Master');
      const own = masterId ? this.master(masterId) : undefined;
      const masterShape = element.getAttribute('MasterShape');
      const master = masterShape ? inherited.get(masterShape) : own?.shape;
      const hasChildren = childrenOf(element, 'Shapes').length > 0;
      const children = hasChildren ? this.makeShapes(element, part, own?.inner ?? inherited) : (master?.children ?? []);
      return new VisioShape(element, { part, master, children, styles: this.styles });
    });
  }
}

/** `element` describes it in a list. */
interface ListedPart {
  readonly element: Element;
  readonly path: string;
}

interface MasterPart extends ListedPart {
  readonly content: Element;
}

interface Master {
  readonly shape: VisioShape | undefined;
  /** All of its shapes, by their ids. */
  readonly inner: ReadonlyMap<string, VisioShape>;
}

const NO_MASTER: Master = { shape: undefined, inner: new Map() };

const withDescendants = (shapes: readonly VisioShape[]): VisioShape[] =>
  shapes.flatMap((shape) => [shape, ...withDescendants(shape.children)]);

async function readPart(archive: ZipArchive, path: string): Promise<Element> {
  const entry = archive.file(path);
  if (!entry) throw new Error(`The drawing lacks its part "${path}".`);
  if (entry.size > LARGEST_XML) throw new Error('A page of the drawing is too large.');
  const xml = await entry.text();
  await pause();
  return parseXml(xml).documentElement;
}

async function readLinks(archive: ZipArchive, part: string) {
  const entry = archive.file(part.replace(/[^/]*$/, '_rels/$&.rels'));
  const links = entry ? [...parseXml(await entry.text()).documentElement.children] : [];
  const inside = links.filter((link) => link.getAttribute('TargetMode') !== 'External'); // people link to anything, also to no address
  return inside.map((link) => ({
    id: link.getAttribute('Id') ?? '',
    type: link.getAttribute('Type') ?? '',
    path: decodeURI(new URL(link.getAttribute('Target') ?? '', `file:///${part}`).pathname.slice(1)),
  }));
}

const relationOf = (element: Element) =>
  element.getAttributeNS(RELATIONSHIPS, 'id') ?? childrenOf(element, 'Rel')[0]?.getAttributeNS(RELATIONSHIPS, 'id') ?? '';

function readGlue(connects: readonly Element[]): Map<string, VisioGlue> {
  const glue = new Map<string, VisioGlue>();
  for (const connect of connects) {
    const [connector, cell, shape] = ['FromSheet', 'FromCell', 'ToSheet'].map((name) => connect.getAttribute(name) ?? '') as [
      string,
      string,
      string,
    ];
    const end = { BeginX: 'source', EndX: 'target' }[cell]; // other cells are control points and guides
    if (end) glue.set(connector, { ...glue.get(connector), [end]: shape });
  }
  return glue;
}
