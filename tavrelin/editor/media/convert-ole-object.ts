/** Chemical structures that Word keeps as objects of their own programs become a structure file and its picture. */
import type { ChemistryKitEditor } from '../../../lib/chemdraw/chemistry-kit.ts';
import { bytesToBase64 } from '../../common/files/base64.ts';
import { readOleStream } from '../../common/files/ole-file.ts';
import { captureException } from '../../common/report.ts';
import type { ChemicalDataImportConfig } from '../editor-config.ts';
import { sketchOf, svgFile } from './chemical-image.ts';
import { readCdxmlLabels, readMolLabels, type StructureLabel } from './structure-labels.ts';

const CDX_SIGNATURE = 'VjCD0100';

export interface ConvertedChemistry {
  readonly chemFile: File;
  readonly imgFile: File;
  readonly rGroups?: readonly StructureLabel[];
}

export interface OleConverters {
  getChemDrawEditor?: (() => Promise<ChemistryKitEditor>) | undefined;
  convertWithBiovia?: ChemicalDataImportConfig['convertWithBiovia'] | undefined;
}

/** A Word file, or whatever has parts by path. */
interface PartsOfFile {
  file(path: string): { bytes(): Promise<Uint8Array> } | null | undefined;
}

/** Undefined when the object is no structure or its converter is not here; its picture stands in for it then. */
export async function convertOleObjectToChemistry(
  document: PartsOfFile,
  path: string,
  { getChemDrawEditor, convertWithBiovia }: OleConverters,
  readRGroups = false,
): Promise<ConvertedChemistry | undefined> {
  try {
    const object = await document.file(path)?.bytes();
    const content = object && readOleStream(object, 'contents');
    if (!content) return undefined;
    const isCdx = new TextDecoder('latin1').decode(content.subarray(0, CDX_SIGNATURE.length)) === CDX_SIGNATURE;
    if (isCdx) return getChemDrawEditor && (await convertCdx(content, await getChemDrawEditor(), readRGroups));

    const converted = await convertWithBiovia?.(sketchOf(content), 'skc');
    if (!converted) return undefined;
    const { data, img, mol } = converted;
    return {
      chemFile: new File([data as BlobPart], 'chem.skc', { type: 'chemical/x-mdl-isis' }),
      imgFile: new File([img as BlobPart], 'chem.png', { type: 'image/png' }),
      ...(readRGroups && mol && { rGroups: readMolLabels(new TextDecoder().decode(mol)) }),
    };
  } catch (error) {
    captureException(error, { path });
    return undefined;
  }
}

async function convertCdx(cdx: Uint8Array, editor: ChemistryKitEditor, readRGroups: boolean): Promise<ConvertedChemistry> {
  await editor.setBase64CDX(bytesToBase64(cdx));
  const cdxml = await editor.getCDXML();
  return {
    chemFile: new File([cdxml], 'chem.cdxml', { type: 'application/xml' }),
    imgFile: svgFile(await editor.getSVG()),
    ...(readRGroups && { rGroups: readCdxmlLabels(cdxml) }),
  };
}
