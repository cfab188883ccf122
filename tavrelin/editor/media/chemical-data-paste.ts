/** Pasted chemistry becomes one picture, whose upload stores the structure and draws it. */
import { ClipboardPipeline, FileRepository, Plugin, priorities, ViewUpcastWriter, type ClipboardInputTransformationEvent } from 'ckeditor5';
import { CHEMISTRY_FILE_TYPE, readChemistry } from './clipboard-chemistry.ts';

export class ChemicalDataPaste extends Plugin {
  static get pluginName() {
    return 'ChemicalDataPaste' as const;
  }
  static get requires() {
    return [ClipboardPipeline, FileRepository] as const;
  }

  init(): void {
    const { editing, plugins } = this.editor;
    const replace = (_event: unknown, data: ClipboardInputTransformationEvent['args'][0]) => {
      const chemistry = readChemistry(data.dataTransfer);
      if (!chemistry) return;
      const file = new File([JSON.stringify(chemistry)], 'chem.json', { type: CHEMISTRY_FILE_TYPE });
      const loader = plugins.get(FileRepository).createLoader(file);
      if (!loader) return;
      const writer = new ViewUpcastWriter(editing.view.document);
      const image = writer.createElement('img', {
        uploadProcessed: 'true',
        uploadId: loader.id,
        alt: `Chemical structure with ${chemistry.type} data`,
      });
      data.content = writer.createDocumentFragment([image]);
    };
    // after other pasted pictures were taken over, before the engine chooses between a picture in the line and a block
    this.listenTo<ClipboardInputTransformationEvent>(plugins.get(ClipboardPipeline), 'inputTransformation', replace, {
      priority: priorities.high - 2,
    });
  }
}
