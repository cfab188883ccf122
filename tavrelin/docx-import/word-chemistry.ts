/** Chemical structures that a Word file holds as objects of their own programs. */
import { captureException } from '../common/report.ts';
import { getOoxAttr } from '../docx-library/ooxml-functions.ts';
import type { DocxZip } from '../docx-library/package/docx-zip.ts';
import { convertOleObjectToChemistry, type OleConverters } from '../editor/media/convert-ole-object.ts';
import { CHEMICAL_DATA_HASH_ATTRIBUTE } from '../editor/media-url.ts';
import type { MissingContentHandler } from './missing-content.ts';
import { findImageWidthInWordNode, listPartPaths, makeImage, storeMedia } from './word-pictures.ts';

const structures = ['ChemDraw', 'MDLDrawOLE'].map((program) => `*|*[ProgID^="${program}"]`).join();

/** Gives the path of the structure that an item holds. */
function structureFinder(docxZip: DocxZip): (item: Element) => string | undefined {
  const paths = listPartPaths(docxZip);
  return (item) => {
    const structure = item.querySelector(structures);
    if (!structure) return undefined;
    const id = getOoxAttr(structure, 'r:id') ?? '';
    if (!paths.has(id)) captureException('No relationship found for the ole object', { id });
    const path = paths.get(id);
    return path !== undefined && docxZip.file(path) ? path : undefined;
  };
}

/** Leaves what it cannot convert to those who show its picture. */
export function importOleObject(docxZip: DocxZip, converters: OleConverters): MissingContentHandler {
  const findStructure = structureFinder(docxZip);
  return async (mark, item, target) => {
    const path = findStructure(item);
    const chemistry = path && (await convertOleObjectToChemistry(docxZip, path, converters));
    if (!chemistry) return false;
    const { chemFile, imgFile } = chemistry;
    const image = makeImage(await storeMedia(await read(imgFile), target), findImageWidthInWordNode(item));
    image.setAttribute(CHEMICAL_DATA_HASH_ATTRIBUTE, await storeMedia(await read(chemFile), target));
    mark.replaceWith(image);
    return true;
  };
}

const read = async (file: File) => ({ bytes: new Uint8Array(await file.arrayBuffer()), contentType: file.type });

/** Puts the structure's picture there, which knows where the structure is. */
export function replaceMissingChemistryOleObject(docxZip: DocxZip, pictures: readonly MissingContentHandler[]): MissingContentHandler {
  const findStructure = structureFinder(docxZip);
  return async (mark, item, target) => {
    const path = findStructure(item);
    if (path === undefined) return false;
    const place = document.createElement('div');
    const preview = place.appendChild(mark.cloneNode(true) as Element);
    for (const show of pictures) if (await show(preview, item, target)) break;
    const image = place.querySelector('img') ?? makeIcon(findImageWidthInWordNode(item));
    image.setAttribute('data-chem-ole-path', path);
    mark.replaceWith(image);
    return true;
  };
}

function makeIcon(width: string | undefined): HTMLImageElement {
  const image = new Image();
  image.setAttribute('src', '/img/compound-image-icon.svg');
  if (width) image.setAttribute('style', `width: ${width};`);
  return image;
}
