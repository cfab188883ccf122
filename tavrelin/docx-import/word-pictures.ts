/** Pictures of a Word file: read, stored as media, and shown as wide as Word shows them. */
import { imageMimeTypesMap } from '../common/files/mime-types.ts';
import { onceForEach } from '../common/once-for-each.ts';
import { captureException } from '../common/report.ts';
import { computeMediaHash } from '../document-services/base/stored-media.ts';
import { entryFolders } from '../document-services/storage/entry-paths.ts';
import { getOoxAttr } from '../docx-library/ooxml-functions.ts';
import type { DocxZip } from '../docx-library/package/docx-zip.ts';
import { readRelationships } from '../docx-library/package/package-relationships.ts';
import { MEDIA_HASH_ATTRIBUTE } from '../editor/media-url.ts';
import { pointsToPixels } from '../editor/media/points-to-pixels.ts';
import { emfToSvg } from './metafiles/emf.ts';
import { wmfToSvg } from './metafiles/wmf.ts';
import type { MissingContentHandler } from './missing-content.ts';
import type { QvZip } from './qv-zip.ts';

/** The extension has its dot. */
export type ConvertEmfToPng = (bytes: Uint8Array, extension: string) => Promise<Uint8Array | null>;
export interface Picture {
  readonly bytes: Uint8Array;
  readonly contentType: string;
}
/** Undefined for what it cannot convert. */
type ConvertPicture = (bytes: Uint8Array, extension: string) => Promise<Picture | undefined> | Picture | undefined;

/** The part of each relationship of the text; undefined for one outside of the file. */
export const listPartPaths = onceForEach((docxZip: DocxZip): ReadonlyMap<string, string | undefined> => {
  const relationships = readRelationships(docxZip.partData['document.xml.rels'].xml, docxZip.getPath('document.xml'));
  return new Map(relationships.map(({ id, path }) => [id, path]));
});

/** Puts the pictures of an item in place of its mark, all or none. */
function pictureHandler(docxZip: DocxZip, convert: ConvertPicture): MissingContentHandler {
  const paths = listPartPaths(docxZip);
  const read = async (id: string) => {
    const path = paths.get(id);
    if (!paths.has(id)) captureException('No relationship found for the image', { id });
    const bytes = path === undefined ? undefined : await docxZip.file(path)?.bytes();
    return bytes && convert(bytes, path!.slice(path!.lastIndexOf('.')).toLowerCase());
  };
  return async (mark, item, target) => {
    const found = findPictures(item);
    const pictures = (await Promise.all(found.map(({ id }) => read(id)))).filter((picture) => picture !== undefined);
    if (!pictures.length || pictures.length < found.length) return false;
    const widths = found.length > 1 ? found.map(({ element }) => widthInGroup(element)) : [findImageWidthInWordNode(item)];
    const hashes = await Promise.all(pictures.map((picture) => storeMedia(picture, target)));
    mark.replaceWith(...hashes.map((hash, place) => makeImage(hash, widths[place])));
    return true;
  };
}

const readMetafile = async (bytes: Uint8Array, extension: string, convertEmfToPng?: ConvertEmfToPng): Promise<Picture | undefined> => {
  const png = extension === '.emf' ? await convertEmfToPng?.(bytes, extension) : undefined;
  return png ? { bytes: png, contentType: 'image/png' } : undefined;
};

/** No page shows TIFF. */
function readPicture(bytes: Uint8Array, extension: string): Picture | undefined {
  const isShown = Object.hasOwn(imageMimeTypesMap, extension) && !/tiff?$/.test(extension);
  return isShown ? { bytes, contentType: imageMimeTypesMap[extension as keyof typeof imageMimeTypesMap] } : undefined;
}

export function importWordPicture(docxZip: DocxZip, convertEmfToPng?: ConvertEmfToPng): MissingContentHandler {
  const replace = pictureHandler(
    docxZip,
    (bytes, extension) => readPicture(bytes, extension) ?? readMetafile(bytes, extension, convertEmfToPng),
  );
  return async (mark, item, target) => {
    if (findPictures(item).length) return replace(mark, item, target);
    const drawnText = item.querySelector('*|textpath')?.getAttribute('string');
    if (drawnText) {
      mark.replaceWith(drawnText);
      return true;
    }
    // lines say nothing, and the text of boxes arrives beside the paragraph
    const isLine = /^(?:straightConnector1|line)$/.test(item.querySelector('*|prstGeom')?.getAttribute('prst') ?? '');
    if (isLine) mark.remove();
    return isLine;
  };
}

/** Metafiles that nothing else could convert: old equations and structures, drawings of other programs. */
export function drawMetafiles(docxZip: DocxZip): MissingContentHandler {
  return pictureHandler(docxZip, (bytes) => {
    const svg = wmfToSvg(bytes) ?? emfToSvg(bytes);
    return svg === undefined ? undefined : { bytes: new TextEncoder().encode(svg), contentType: 'image/svg+xml' };
  });
}

/** Those of a group in their order. Pictures in a text box come with the paragraphs of the box. */
function findPictures(item: Element): { readonly id: string; readonly element: Element }[] {
  const isOwn = (element: Element) => !item.contains(element.closest('*|txbxContent'));
  const blips = [...item.querySelectorAll('*|blip')].filter(isOwn);
  const pictures = blips.length ? blips : [...item.querySelectorAll('*|imagedata')].filter(isOwn).slice(0, 1);
  return pictures.flatMap((element) => {
    const id = getOoxAttr(element, blips.length ? 'r:embed' : 'r:id');
    return id ? [{ id, element }] : [];
  });
}

/** Gives its hash. */
export async function storeMedia({ bytes, contentType }: Picture, target: QvZip): Promise<string> {
  const hash = await computeMediaHash(new Uint8Array(bytes));
  target.ensureMediaFile(`${entryFolders.media}/${hash}`, bytes, contentType);
  return hash;
}

export function makeImage(hash: string, width: string | undefined): HTMLImageElement {
  const image = document.createElement('img');
  image.setAttribute(MEDIA_HASH_ATTRIBUTE, hash);
  if (width) image.setAttribute('style', `width: ${width};`);
  return image;
}

const pointsPerUnit: Readonly<Record<string, number>> = { px: 1, pt: 1, in: 72, cm: 28.3465, mm: 2.83465 };
const EMU_PER_INCH = 914_400;

/** As CSS has it. */
export function findImageWidthInWordNode(item: Element): string | undefined {
  const [, number = '', unit = ''] =
    /(?:^|;)\s*width:\s*([\d.]+)\s*([a-z%]*)/i.exec(item.querySelector('*|shape')?.getAttribute('style') ?? '') ?? [];
  if (number) {
    const points = pointsPerUnit[unit.toLowerCase()];
    return points ? pointsToPixels(points === 1 ? Number(number) : Math.ceil(Number(number) * points)) : `${number}%`;
  }
  return widthOf(item.querySelector('*|extent'));
}

function widthOf(extent: Element | null | undefined): string | undefined {
  const width = Number(extent?.getAttribute('cx'));
  return width ? pointsToPixels(Math.ceil((width / EMU_PER_INCH) * 72)) : undefined;
}
const widthInGroup = (blip: Element): string | undefined => widthOf(blip.closest('*|pic')?.querySelector('*|spPr > *|xfrm > *|ext'));
