/**
 * Chemical structures of a reviewed Word file. Converting them takes long, so the review opens with marks in their places,
 * and the structures follow.
 */
import type { ModelWriter } from 'ckeditor5';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { ChemicalDataImportConfig } from '../../editor/editor-config.ts';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import { convertOleObjectToChemistry } from '../../editor/media/convert-ole-object.ts';
import { mediaUrl } from '../../editor/media-url.ts';
import type { ServicesManager } from './services-manager.ts';

export interface DeferredOleOptions {
  readonly isChemDrawEnabled: boolean;
  readonly convertWithBiovia?: ChemicalDataImportConfig['convertWithBiovia'];
  readonly trackEvent?: (event: { readonly event: string }) => void;
}

export class DeferredOleObjectLoader {
  private readonly services: Pick<ServicesManager, 'review' | 'spec' | 'media' | 'inTurn'>;

  constructor(services: DeferredOleObjectLoader['services']) {
    this.services = services;
  }

  /** A structure that cannot be converted is marked so, and the others follow all the same. */
  async load({ isChemDrawEnabled, convertWithBiovia, trackEvent }: DeferredOleOptions): Promise<void> {
    const { review, spec, media, inTurn } = this.services;
    const { sourceFile, sourceFileFormat } = review;
    if (sourceFileFormat !== '.docx' || !sourceFile) return;
    const marks = spec.fields.flatMap(({ domContainer: text }) =>
      Array.from(getAllDescendants(text.modelRoot)).flatMap((element) =>
        element.is('element') && element.hasAttribute('chemOlePath') ? [{ text, element }] : [],
      ),
    );
    if (!marks.length) return;
    const wordFile = await ZipArchive.open(sourceFile);
    let kit: HiddenChemdrawEditor | undefined;
    const getChemDrawEditor = isChemDrawEnabled ? () => (kit ??= new HiddenChemdrawEditor(trackEvent)).load() : undefined;
    try {
      for (const { text, element } of marks) {
        const path = String(element.getAttribute('chemOlePath'));
        const chemistry = path && (await convertOleObjectToChemistry(wordFile, path, { getChemDrawEditor, convertWithBiovia }));
        const structure = chemistry && (await media.createMediaFile(chemistry.chemFile));
        const picture = chemistry && (await media.createMediaFile(chemistry.imgFile));
        const replace = (writer: ModelWriter): void => {
          if (element.root !== text.modelRoot.root) return; // deleted meanwhile
          if (!picture || !structure) return writer.setAttribute('chemOleErrored', true, element);
          const width = element.getAttribute('resizedWidth');
          const attributes = { src: mediaUrl(picture), chemdrawSrc: mediaUrl(structure), ...(width ? { width } : {}) };
          writer.insertElement('imageInline', attributes, element, 'before');
          writer.remove(element);
        };
        await inTurn(() => text.enqueueChange({ isUndoable: false }, replace));
      }
    } finally {
      kit?.destroy();
    }
  }
}
