/** Stores recognised chemistry with its picture. A structure that cannot be drawn is kept all the same. */
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { captureException } from '../../common/report.ts';
import type { ChemicalDataImportConfig } from '../editor-config.ts';
import { mediaUrl } from '../media-url.ts';
import type { ChemicalDataUploadResult, PasteHandler, PasteHandlerConfig } from '../paste-handler.ts';
import { svgFile } from './chemical-image.ts';
import { CHEMISTRY_FILE_TYPE, type ChemistryRecord } from './clipboard-chemistry.ts';
import { pointsToPixels } from './points-to-pixels.ts';

type Store = (content: BlobPart, name: string, type: string) => Promise<string>;
type Writable<Record> = { -readonly [Key in keyof Record]: Record[Key] };
type Result = Writable<ChemicalDataUploadResult>;

export class ChemicalDataUploadHandler implements PasteHandler<ChemicalDataUploadResult> {
  onPastedImage(): undefined {
    return undefined; // recognised elsewhere, from the text on the clipboard
  }

  canUpload(file: File): boolean {
    return file.type === CHEMISTRY_FILE_TYPE;
  }

  async upload(file: File, { editor, createMediaFile }: PasteHandlerConfig): Promise<ChemicalDataUploadResult> {
    const config: ChemicalDataImportConfig = editor.config.get('chemicalDataImport') ?? {};
    const record = JSON.parse(await file.text()) as ChemistryRecord;
    const result: Result = { default: '', chemData: '', width: '', didError: false };
    const store: Store = async (content, name, type) => mediaUrl(await createMediaFile(new File([content], name, { type })));
    const message = config.onPasteChemicalDataLoading?.();
    try {
      if (record.type === 'cdxml') await storeDrawing(record, result, store, config);
      else await storeSketch(record, result, store, config);
    } catch (error) {
      captureException(error);
      result.didError = true;
    } finally {
      message?.dismiss();
    }
    if (!result.didError && record.type === 'cdxml' && record.importRGroups) config.onCdxmlImage?.(record.data, record.importRGroups);
    return result;
  }

  onUploadComplete(
    { imageElement, data }: Parameters<NonNullable<PasteHandler<ChemicalDataUploadResult>['onUploadComplete']>>[0],
    { editor }: PasteHandlerConfig,
  ): boolean {
    if (data.didError) editor.config.get('chemicalDataImport')?.onPasteChemicalDataError?.();
    if (!data.chemData) return false;
    const alt = imageElement.getAttribute('alt');
    editor.model.change((writer) => {
      writer.setAttributes({ chemdrawSrc: data.chemData, alt: typeof alt === 'string' ? alt : '' }, imageElement);
      if (data.default) writer.setAttribute('src', data.default, imageElement);
      if (data.width) writer.setAttribute('width', data.width, imageElement);
    });
    return true;
  }
}

async function storeDrawing(
  { data, svg: given }: ChemistryRecord & { type: 'cdxml' },
  result: Result,
  store: Store,
  { isChemDrawJsEnabled, trackEvent }: ChemicalDataImportConfig,
): Promise<void> {
  result.chemData = await store(data, 'chem.cdxml', 'application/xml');
  if (!given && !isChemDrawJsEnabled) {
    result.didError = true;
    return;
  }
  const picture = svgFile(given ?? (await draw(data, trackEvent)));
  const width = parseFloat(/^<svg[^>]* width="([^"]*)"/.exec(await picture.text())?.[1] ?? '');
  result.default = await store(picture, picture.name, picture.type);
  if (width) result.width = pointsToPixels(width);
}

async function draw(cdxml: string, trackEvent: ChemicalDataImportConfig['trackEvent']): Promise<string> {
  const editor = new HiddenChemdrawEditor(trackEvent && (({ event }) => trackEvent(event)));
  try {
    const chemdraw = await editor.load();
    await chemdraw.setCDXML(cdxml);
    return await chemdraw.getSVG();
  } finally {
    editor.destroy();
  }
}

async function storeSketch(
  { data, type }: ChemistryRecord & { type: 'mol' | 'skc' },
  result: Result,
  store: Store,
  { convertWithBiovia }: ChemicalDataImportConfig,
): Promise<void> {
  const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : Uint8Array.from(data);
  const converted = await convertWithBiovia?.(bytes, type);
  if (!converted) {
    result.didError = true;
    return;
  }
  result.default = await store(converted.img as BlobPart, 'chem.png', 'image/png');
  result.chemData = await store(converted.data as BlobPart, 'chem.skc', 'chemical/x-mdl-isis');
  if (converted.width) result.width = pointsToPixels(converted.width);
}
