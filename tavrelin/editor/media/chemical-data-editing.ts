/** Attributes of chemistry pictures, and the double-click that opens the structure behind one. */
import { Command, Plugin, type Editor, type ModelElement, type ViewElement } from 'ckeditor5';
import type { MediaFile } from '../media-file.ts';
import { CHEMICAL_DATA_HASH_ATTRIBUTE, mediaUrl, parseMediaHash } from '../media-url.ts';
import { onDoubleClick } from '../ui/double-click-observer.ts';
import { OpenChemicalDataEvent } from './open-chemical-data-event.ts';

type GetMediaFile = (hash: string) => MediaFile | null;

const IMAGES = ['imageBlock', 'imageInline'];
/** Structures inside a Word file that are converted later, and those that could not be. */
const OLE_ATTRIBUTES = { chemOlePath: 'data-chem-ole-path', chemOleErrored: 'data-chem-ole-errored' };

export class ChemicalDataEditing extends Plugin {
  static get pluginName() {
    return 'ChemicalDataEditing' as const;
  }

  init(): void {
    const { commands, config } = this.editor;
    const getMediaFile = config.get('media')?.getMediaFile;
    if (!getMediaFile) throw new Error('ChemicalData plugin configured without getMediaFile() callback');
    commands.add('getChemicalData', new GetChemicalDataCommand(this.editor, getMediaFile));
    commands.add('getChemicalDataForImage', new GetChemicalDataForImageCommand(this.editor, getMediaFile));
    this.convertAttributes();
    this.openOnDoubleClick(getMediaFile);
  }

  afterInit(): void {
    const { schema } = this.editor.model;
    const allowAttributes = ['chemdrawSrc', ...Object.keys(OLE_ATTRIBUTES)];
    for (const name of IMAGES) if (schema.isRegistered(name)) schema.extend(name, { allowAttributes });
  }

  private convertAttributes(): void {
    const { conversion } = this.editor;
    const toModel = (view: string, model: string, value: (written: string) => string | null = (written) => written) =>
      conversion.for('upcast').attributeToAttribute({
        view: { key: view, value: /[^]+/ },
        model: { key: model, value: (element: ViewElement) => value(element.getAttribute(view)!) },
      });
    const toPage = (pipeline: 'downcast' | 'dataDowncast', model: string, key: string, write: (value: unknown) => string) => {
      for (const name of IMAGES) {
        conversion.for(pipeline).attributeToAttribute({
          model: { name, key: model },
          view: (value: unknown) => (value ? { key, value: write(value) } : null),
        });
      }
    };
    toModel(CHEMICAL_DATA_HASH_ATTRIBUTE, 'chemdrawSrc', (written) => (written.startsWith('data:') ? written : mediaUrl(written)));
    toPage('dataDowncast', 'chemdrawSrc', CHEMICAL_DATA_HASH_ATTRIBUTE, (value) => parseMediaHash(value) ?? String(value));
    for (const [model, view] of Object.entries(OLE_ATTRIBUTES)) {
      toModel(view, model);
      toPage('downcast', model, view, String);
    }
  }

  private openOnDoubleClick(getMediaFile: GetMediaFile): void {
    onDoubleClick(this, (image) => {
      const file = chemicalDataOf(image, getMediaFile);
      if (!file?.arrayBuffer.length) return;
      const request = new OpenChemicalDataEvent({
        data: file.arrayBuffer,
        format: file.contentType,
        targetEditor: this.editor,
        targetElement: image,
      });
      this.editor.editing.view.getDomRoot()!.dispatchEvent(request);
    });
  }
}

/** The selected picture's structure. */
class GetChemicalDataCommand extends Command {
  protected readonly getMediaFile: GetMediaFile;

  constructor(editor: Editor, getMediaFile: GetMediaFile) {
    super(editor);
    this.getMediaFile = getMediaFile;
    this.affectsData = false;
  }
  override refresh(): void {
    this.isEnabled = !!this.editor.model.document.selection.getSelectedElement()?.getAttribute('chemdrawSrc');
  }
  override execute(): MediaFile | undefined {
    return chemicalDataOf(this.editor.model.document.selection.getSelectedElement(), this.getMediaFile);
  }
}

class GetChemicalDataForImageCommand extends GetChemicalDataCommand {
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(image?: ModelElement): MediaFile | undefined {
    return chemicalDataOf(image, this.getMediaFile);
  }
}

function chemicalDataOf(image: ModelElement | null | undefined, getMediaFile: GetMediaFile): MediaFile | undefined {
  const hash = parseMediaHash(image?.getAttribute('chemdrawSrc'));
  return (hash && getMediaFile(hash)) || undefined;
}
