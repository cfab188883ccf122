/** Chemical structures as embedded objects: a double-click in Word opens them in the program that they were drawn with. */
import { bytesFromBase64, bytesToBase64 } from '../../common/files/base64.ts';
import { joinBytes } from '../../common/files/join-bytes.ts';
import { captureException } from '../../common/report.ts';
import { classIdBytes, writeOleFile } from '../../common/files/write-ole-file.ts';
import { namespaces, type NamespacePrefix } from '../../docx-library/dom/namespaces.ts';
import { ooxmlEl, randomLongHex } from '../../docx-library/ooxml-functions.ts';
import type { Size } from '../../drawings/cells/cell-attributes.ts';
import { sketchOf } from '../../editor/media/chemical-image.ts';
import { chemicalDataExtensions } from '../../editor/media/chemistry-formats.ts';
import type { MediaFile } from '../../editor/media-file.ts';
import { fitToPage, resizeToWidth, strikeLineImage, type ImageRunOptions } from '../word-images.ts';
import { formatRun } from '../word-runs.ts';
import { imageToEmf, svgToEmf } from './emf-picture.ts';
import type { WordExport } from './word-export.ts';

interface Program {
  readonly progId: string;
  readonly classId: string;
  /** How Windows calls its documents, and their form on the clipboard. */
  readonly documentName: string;
  readonly clipboardFormat: string;
}

const chemDraw: Program = {
  progId: 'ChemDraw_x64.Document.6.0',
  classId: '41BA6D21-A02E-11CE-8FD9-0020AFD1F20C',
  documentName: 'CS ChemDraw Drawing',
  clipboardFormat: 'ChemDraw Interchange Format',
};
/** The class id is not published; Windows looks the program up by its ProgID. */
const biovia: Program = {
  progId: 'MDLDrawOLE.MDLDrawObject.1',
  classId: '00000000-0000-0000-0000-000000000000',
  documentName: 'BIOVIA Draw Sketch',
  clipboardFormat: '',
};

interface Structure {
  readonly program: Program;
  readonly streams: Readonly<Record<string, Uint8Array>>;
  readonly preview: Uint8Array<ArrayBuffer>;
  /** In points. */
  readonly size: Size;
}

interface ChemistryObjectOptions extends Omit<ImageRunOptions, 'linkTo'> {
  /** There, the page has no margins. */
  readonly isInCell: boolean;
}

const PIXELS_PER_POINT = 96 / 72;
const TWIPS_PER_POINT = 20;
/** Word counts embedded objects from here. */
const FIRST_SHAPE = 1025;

/** Undefined for a structure that has to be written as a picture. */
export async function writeChemistryObject(
  data: MediaFile,
  pictureUrl: string | null,
  { errors, getChemDrawEditor, links, styles: { margins } }: WordExport,
  { annotate, docDimensions, isInCell, resizeWidth }: ChemistryObjectOptions,
): Promise<Element[] | 'failed' | undefined> {
  try {
    const structure = await readStructure(data, pictureUrl, getChemDrawEditor);
    if (!structure) return undefined;
    const { preview, program, size, streams } = structure;
    const room = isInCell
      ? docDimensions
      : { width: docDimensions.width - margins.left - margins.right, height: docDimensions.height - margins.top - margins.bottom };
    const shown = fitToPage(resizeWidth ? resizeToWidth(size, { resizeWidth, docDimensions: room }) : size, room);
    const file = writeOleFile({ ...streams, ...commonStreams(program), '\x03EPRINT': preview }, program.classId);

    const shapeId = `_x0000_i${FIRST_SHAPE + links.nextDrawingId()}`;
    const [dxaOrig, dyaOrig] = [size.width, size.height].map((points) => Math.round(points * TWIPS_PER_POINT));
    const object = ooxmlEl('object', { dxaOrig, dyaOrig, 'w14:anchorId': randomLongHex() });
    const shape = plainElement('v:shape', { id: shapeId, style: `width:${shown.width}pt;height:${shown.height}pt`, 'o:ole': '' });
    shape.append(plainElement('v:imagedata', { 'r:id': await links.addPicture(preview, '.emf'), 'o:title': '' }));
    const reference = { Type: 'Embed', ProgID: program.progId, ShapeID: shapeId, DrawAspect: 'Content' };
    const objectId = `_${Math.floor(Math.random() * 1e9)}`;
    object.append(shape, plainElement('o:OLEObject', { ...reference, ObjectID: objectId, 'r:id': await links.addObject(file) }));
    const run = ooxmlEl('r');
    run.append(object);
    if (annotate === 'underline') formatRun(run, ooxmlEl('u', { val: 'single' }));
    if (annotate !== 'strikethrough') return [run];
    return [await strikeLineImage({ width: shown.width * PIXELS_PER_POINT, height: shown.height * PIXELS_PER_POINT }, links), run];
  } catch (error) {
    captureException(error);
    errors.add('ole');
    return 'failed';
  }
}

async function readStructure(
  { arrayBuffer: bytes, contentType }: MediaFile,
  pictureUrl: string | null,
  getChemDrawEditor: WordExport['getChemDrawEditor'],
): Promise<Structure | undefined> {
  const format = chemicalDataExtensions[contentType];
  if (!format || !pictureUrl) return undefined;
  const picture = await (await fetch(pictureUrl)).blob();
  if (format === 'skc') {
    const { emf, size } = await imageToEmf(picture);
    const sketch = sketchOf(bytes);
    const length = (value: Uint8Array) => new Uint8Array(Uint32Array.of(value.length).buffer);
    const contents = joinBytes(new Uint8Array(4), length(sketch), sketch, new Uint8Array(4), length(emf), emf);
    return { program: biovia, preview: emf, size, streams: { CONTENTS: contents, '\x01Ole10Native': joinBytes(length(sketch), sketch) } };
  }
  if (!getChemDrawEditor) return undefined;
  const kit = await getChemDrawEditor();
  let cdx = bytes;
  if (format === 'cdxml') {
    await kit.setCDXML(new TextDecoder().decode(bytes));
    cdx = bytesFromBase64(await kit.getBase64CDX());
  }
  const draw = async () => {
    if (format === 'cdx') await kit.setBase64CDX(bytesToBase64(bytes));
    return svgToEmf(await kit.getSVG());
  };
  const { emf, size } = await svgToEmf(await picture.text()).catch(draw);
  return { program: chemDraw, preview: emf, size, streams: { CONTENTS: cdx } };
}

/** By these, Windows knows whose object it is, and that it is embedded. */
function commonStreams({ classId, clipboardFormat, documentName, progId }: Program): Readonly<Record<string, Uint8Array>> {
  const int32 = (...values: readonly number[]) => new Uint8Array(Int32Array.from(values).buffer);
  const text = (value: string) => (value ? joinBytes(int32(value.length + 1), new TextEncoder().encode(`${value}\0`)) : int32(0));
  return {
    '\x01CompObj': joinBytes(
      int32(0xfffe0001, 0x0a03, -1),
      classIdBytes(classId),
      ...[documentName, clipboardFormat, progId].map(text),
      int32(0x71b239f4, 0, 0, 0),
    ),
    '\x01Ole': int32(0x02000001, 0, 0, 0, 0),
    '\x03ObjInfo': Uint8Array.of(0, 0, 3, 0, 0x0d, 0),
  };
}

/** Makes an element of the older drawing format, whose attributes have no prefix of their own. */
function plainElement(name: string, attributes: Readonly<Record<string, string>>): Element {
  const element = ooxmlEl(name);
  for (const [key, value] of Object.entries(attributes)) {
    const [prefix] = key.split(':');
    element.setAttributeNS(prefix === key ? null : namespaces[prefix as NamespacePrefix], key, value);
  }
  return element;
}
