/** Offers every pasted picture to the paste handlers of the document, which store it and say what becomes of it. */
import {
  ClipboardPipeline,
  FileRepository,
  ImageUploadEditing,
  Notification,
  Plugin,
  priorities,
  ViewUpcastWriter,
  type ClipboardInputTransformationEvent,
  type ImageUploadCompleteEvent,
  type NotificationShowWarningEvent,
  type ViewDataTransfer,
  type ViewDocumentFragment,
  type ViewElement,
} from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { mathmlBehind } from '../formulas/clean-mathml.ts';
import type { PasteHandler, PasteHandlerConfig, UploadResult } from '../paste-handler.ts';
import { PasteUploadAdapter } from './paste-upload-adapter.ts';
import { readRtfPictures } from './rtf-pictures.ts';
import { elementsIn, textsIn } from './view-tree.ts';

export class AsyncPasteProcessing extends Plugin {
  static get pluginName() {
    return 'AsyncPasteProcessing' as const;
  }
  static get requires() {
    return [ClipboardPipeline, FileRepository] as const;
  }

  private handlers: readonly PasteHandler[] = [];
  private handlerConfig!: PasteHandlerConfig;

  init(): void {
    const { config, plugins } = this.editor;
    const { pasteHandlers, createMediaFile } = config.get('asyncClipboard') ?? {};
    if (!createMediaFile) throw new Error('async paste plugin not configured with createMediaFile() callback');
    this.handlers = pasteHandlers?.() ?? [];
    this.handlerConfig = { editor: this.editor, createMediaFile };
    plugins.get(FileRepository).createUploadAdapter = (loader) => new PasteUploadAdapter(loader, this.handlers, this.handlerConfig);
    // after the engine's Office filters, before the clean-up removes what nobody took
    this.listenTo<ClipboardInputTransformationEvent>(
      plugins.get(ClipboardPipeline),
      'inputTransformation',
      (_event, { content, dataTransfer }) => this.takeOverImages(content, dataTransfer),
      { priority: priorities.high - 1 },
    );
  }

  afterInit(): void {
    const { plugins } = this.editor;
    if (plugins.has(ImageUploadEditing)) {
      this.listenTo<ImageUploadCompleteEvent>(plugins.get(ImageUploadEditing), 'uploadComplete', (event, { data, imageElement }) => {
        const upload = { data: data as unknown as UploadResult, imageElement };
        if (this.handlers.some((handler) => handler.onUploadComplete?.(upload, this.handlerConfig))) event.stop();
      });
    }
    if (plugins.has(Notification)) {
      // the engine would open an alert box
      this.listenTo<NotificationShowWarningEvent>(plugins.get(Notification), 'show:warning', (event, data) => {
        captureException(data.message, data);
        event.stop();
      });
    }
  }

  private takeOverImages(content: ViewDocumentFragment, dataTransfer: ViewDataTransfer): void {
    const images = elementsIn(content, 'img');
    const writer = new ViewUpcastWriter(this.editor.editing.view.document);
    const html = dataTransfer.getData('text/html');
    readRtfPictures(writer, images, dataTransfer.getData('text/rtf'));
    // a picture copied in a browser has a remote address, and its bytes beside the HTML
    const isAlone = images.length === 1 && textsIn(content).every(({ data }) => !data.trim());
    const copied = isAlone ? dataTransfer.files.find(({ type }) => type.startsWith('image/')) : undefined;
    for (const [imageIdx, image] of images.entries()) {
      // pictures of formulas are no media: they are drawn from what is behind them
      const isFormula = !!mathmlBehind(image);
      const file = isFormula ? undefined : (this.fileFor(image, html, imageIdx) ?? copied);
      const loader = file && this.editor.plugins.get(FileRepository).createLoader(file);
      if (loader) {
        writer.setAttribute('src', '', image);
        writer.setAttribute('uploadId', loader.id, image);
      }
      if (loader || isFormula) writer.setAttribute('uploadProcessed', 'true', image);
    }
  }

  private fileFor(image: ViewElement, html: string, imageIdx: number): File | undefined {
    for (const handler of this.handlers) {
      const file = handler.onPastedImage(image, html, { config: this.handlerConfig, imageIdx });
      if (file) return file;
    }
    return undefined;
  }
}
