/**
 * One page of a Visio package that is being written. Shapes are made of SVG nodes that stand on the page, connectors of a path and the
 * shapes that it joins. Points are pixels of the drawing, which starts inside the page's margins; Visio counts from the page's lower left
 * corner.
 */
import type { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import { parseXml } from '../../../docx-library/dom/parse-xml.ts';
import type { Point } from '../../cells/cell-attributes.ts';
import type { PageMetrics } from '../../cells/page-metrics.ts';
import { createElement, RELATIONSHIPS, VsdxShape } from './vsdx-record.ts';

export interface VsdxGlue {
  readonly connector: VsdxShape;
  readonly end: 'Begin' | 'End';
  readonly shape: VsdxShape;
}

const PIXELS = 96;
const IMAGE_LINK = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/image';
const LINKS = 'http://schemas.openxmlformats.org/package/2006/relationships';

export class VsdxPage {
  /** Lowest first; change their order before the page is written. */
  readonly shapes: VsdxShape[] = [];
  readonly glue: VsdxGlue[] = [];
  private readonly pictures: { readonly bytes: Uint8Array; readonly type: 'png' | 'jpeg' }[] = [];
  private lastId = 0;

  private readonly metrics: Pick<PageMetrics, 'clientSize' | 'margins'>;

  constructor(metrics: Pick<PageMetrics, 'clientSize' | 'margins'>) {
    this.metrics = metrics;
  }

  createShape(type: 'Shape' | 'Group' | 'Foreign' = 'Shape'): VsdxShape {
    return new VsdxShape(createElement('Shape', { ID: ++this.lastId, Type: type, LineStyle: 0, FillStyle: 0, TextStyle: 0 }));
  }

  toInches({ x, y }: Point): Point {
    const { clientSize, margins } = this.metrics;
    return { x: (margins.left + x) / PIXELS, y: (margins.bottom + clientSize.height - y) / PIXELS };
  }

  /** The content of a shape of type "Foreign". */
  addPicture(bytes: Uint8Array, type: 'png' | 'jpeg'): Element {
    this.pictures.push({ bytes, type });
    const reference = createElement('Rel');
    reference.setAttributeNS(RELATIONSHIPS, 'r:id', `rId${this.pictures.length}`);
    return createElement('ForeignData', { ForeignType: 'Bitmap', CompressionType: type.toUpperCase() }, [reference]);
  }

  /** `number` starts at 1. What the template has on the page, such as the sheet number, stays above. */
  async write(archive: ZipArchive, number: number): Promise<void> {
    const path = `visio/pages/page${number}.xml`;
    const page = parseXml(await archive.file(path)!.text());
    const list = page.documentElement.firstElementChild!;
    for (const shape of list.children) shape.setAttribute('ID', String(++this.lastId));
    list.prepend(...this.shapes.map(({ element }) => element));
    if (this.glue.length) page.documentElement.append(createElement('Connects', {}, this.glue.map(connectRecord)));
    archive.file(path, new XMLSerializer().serializeToString(page));

    if (!this.pictures.length) return;
    const links = this.pictures.map(({ bytes, type }, index) => {
      const name = `page${number}-${index + 1}.${type}`;
      archive.file(`visio/media/${name}`, bytes);
      return `<Relationship Id="rId${index + 1}" Type="${IMAGE_LINK}" Target="../media/${name}"/>`;
    });
    archive.file(`visio/pages/_rels/page${number}.xml.rels`, `<Relationships xmlns="${LINKS}">${links.join('')}</Relationships>`);
  }
}

/** Part 9 is the beginning of a line, 12 its end, 3 a shape as a whole. */
const connectRecord = ({ connector, end, shape }: VsdxGlue): Element =>
  createElement('Connect', {
    FromSheet: connector.id,
    FromCell: `${end}X`,
    FromPart: end === 'Begin' ? 9 : 12,
    ToSheet: shape.id,
    ToCell: 'PinX',
    ToPart: 3,
  });
