/**
 * Pictures whose bytes are stored once in the document. The model names them `media:<hash>`, saved HTML by the bare hash,
 * the page shows an object URL, and copied content carries the bytes, so that it can be pasted anywhere.
 */
import {
  FileRepository,
  ImageUtils,
  Plugin,
  ViewUpcastWriter,
  type DowncastAttributeEvent,
  type ModelElement,
  type UpcastConversionApi,
  type UpcastElementEvent,
  type ViewDocumentClipboardOutputEvent,
  type ViewElement,
} from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import type { MediaConfig } from '../editor-config.ts';
import { CHEMICAL_DATA_HASH_ATTRIBUTE, MEDIA_HASH_ATTRIBUTE, mediaUrl, parseMediaHash } from '../media-url.ts';
import { getAllDescendants } from '../fields/model-text.ts';
import { elementsIn } from '../paste/view-tree.ts';
import { GetImageSourceUrlCommand, InsertMediaImageCommand, SetImageHashCommand } from './media-commands.ts';

const IMAGES = ['imageBlock', 'imageInline'];

export class Media extends Plugin {
  static get pluginName() {
    return 'Media' as const;
  }
  static get requires() {
    return [FileRepository] as const;
  }

  init(): void {
    const { commands, config } = this.editor;
    const media = config.get('media');
    if (!media?.getMediaUrl) throw new Error('media plugin not configured with getMediaUrl() callback');
    if (!media.getMediaDataUrl) throw new Error('media plugin not configured with getMediaDataUrl() callback');
    this.convertSources(media);
    this.carryBytesWithCopies(media);
    commands.add('insertMediaImage', new InsertMediaImageCommand(this.editor));
    commands.add('getImageSourceUrl', new GetImageSourceUrlCommand(this.editor, media));
    commands.add('setImageHash', new SetImageHashCommand(this.editor));
  }

  afterInit(): void {
    const { commands, plugins } = this.editor;
    const insertImage = commands.get('insertImage');
    if (insertImage) this.listenTo(insertImage, 'change:isEnabled', () => commands.get('insertMediaImage')!.refresh());
    if (plugins.has('TrackChangesEditing')) plugins.get('TrackChangesEditing').enableCommand('insertMediaImage');
    if (!plugins.has(ImageUtils)) return;
    // it would load the picture by its source, which is no address
    const utils = plugins.get(ImageUtils);
    const setSize = utils.setImageNaturalSizeAttributes.bind(utils);
    utils.setImageNaturalSizeAttributes = (image) => {
      if (!parseMediaHash(image.getAttribute('src'))) setSize(image);
    };
  }

  get mediaFilesInUse(): readonly string[] {
    return this.getMediaFilesInUse(this.editor.model.document.getRoot()!);
  }

  /** Pictures and structures, each once. */
  getMediaFilesInUse(element: ModelElement): readonly string[] {
    const hashes = new Set<string>();
    for (const node of getAllDescendants(element)) {
      if (!node.is('element') || !IMAGES.includes(node.name)) continue;
      for (const attribute of ['src', 'chemdrawSrc']) {
        const hash = parseMediaHash(node.getAttribute(attribute));
        if (hash) hashes.add(hash);
      }
    }
    return [...hashes];
  }

  private convertSources(media: MediaConfig): void {
    const writer = new ViewUpcastWriter(this.editor.editing.view.document);
    this.editor.conversion.for('upcast').add((dispatcher) => {
      const nameSource = (_event: unknown, { viewItem }: UpcastElementEvent['args'][0], { consumable }: UpcastConversionApi) => {
        const hash = viewItem.getAttribute(MEDIA_HASH_ATTRIBUTE);
        if (!hash || viewItem.hasAttribute('uploadId')) return;
        writer.setAttribute('src', mediaUrl(hash), viewItem);
        consumable.add(viewItem, { attributes: ['src'] });
      };
      dispatcher.on<UpcastElementEvent>('element:img', nameSource, { priority: 'high' });
    });
    this.writeSource('dataDowncast', (hash) => [MEDIA_HASH_ATTRIBUTE, hash]);
    this.writeSource('editingDowncast', (hash) => {
      const url = media.getMediaUrl(hash);
      if (!url) captureException('Media URL not found for hash', { hash });
      return ['src', url ?? ''];
    });
  }

  private writeSource(pipeline: 'dataDowncast' | 'editingDowncast', toAttribute: (hash: string) => [name: string, value: string]): void {
    this.editor.conversion.for(pipeline).add((dispatcher) => {
      for (const name of IMAGES) {
        dispatcher.on<DowncastAttributeEvent<ModelElement>>(
          `attribute:src:${name}`,
          (event, { item, attributeNewValue }, { consumable, mapper, writer }) => {
            const hash = parseMediaHash(attributeNewValue);
            if (!hash || !consumable.consume(item, event.name)) return;
            const image = findImage(mapper.toViewElement(item)!);
            if (image) writer.setAttribute(...toAttribute(hash), image);
          },
          { priority: 'high' },
        );
      }
    });
  }

  private carryBytesWithCopies({ getMediaDataUrl }: MediaConfig): void {
    const { view } = this.editor.editing;
    const writer = new ViewUpcastWriter(view.document);
    this.listenTo<ViewDocumentClipboardOutputEvent>(view.document, 'clipboardOutput', (_event, { content }) => {
      for (const element of elementsIn(content)) {
        for (const [from, to] of [
          [MEDIA_HASH_ATTRIBUTE, 'src'],
          [CHEMICAL_DATA_HASH_ATTRIBUTE, CHEMICAL_DATA_HASH_ATTRIBUTE],
        ] as const) {
          const url = element.hasAttribute(from) && getMediaDataUrl(element.getAttribute(from)!);
          if (url) writer.setAttribute(to, url, element);
        }
      }
    });
  }
}

export const findImage = (element: ViewElement): ViewElement | undefined =>
  element.name === 'img' ? element : elementsIn(element, 'img')[0];
