/** Word describes some pictures in its own drawing markup. Paste handlers get plain images in their place. */
import { ClipboardPipeline, Plugin, ViewDataTransfer, type ClipboardInputTransformationEvent } from 'ckeditor5';

export class ConvertWordImagesPlugin extends Plugin {
  static get pluginName() {
    return 'ConvertWordImagesPlugin' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  init(): void {
    const replace = (_event: unknown, data: ClipboardInputTransformationEvent['args'][0]) => {
      const html = convertWordImages(data.dataTransfer.getData('text/html'));
      if (html !== undefined) data.dataTransfer = withHtml(data.dataTransfer, html);
    };
    this.listenTo<ClipboardInputTransformationEvent>(this.editor.plugins.get(ClipboardPipeline), 'inputTransformation', replace, {
      priority: 'highest',
    });
  }
}

/** Undefined when there is nothing to convert. */
function convertWordImages(html: string): string | undefined {
  if (!html.includes('v:imagedata')) return undefined;
  const page = new DOMParser().parseFromString(html, 'text/html');
  const pictures = [...page.getElementsByTagName('v:imagedata')];
  for (const picture of pictures) {
    let drawing: Element = picture;
    while (drawing.parentElement?.tagName.includes(':')) drawing = drawing.parentElement;
    const image = page.createElement('img');
    image.setAttribute('src', picture.getAttribute('src') ?? '');
    drawing.replaceWith(image);
  }
  return pictures.length ? page.documentElement.outerHTML : undefined;
}

function withHtml(old: ViewDataTransfer, html: string): ViewDataTransfer {
  const transfer = new DataTransfer();
  for (const type of old.types) if (type !== 'text/html' && type !== 'Files') transfer.setData(type, old.getData(type));
  transfer.setData('text/html', html);
  for (const file of old.files) transfer.items.add(file);
  return new ViewDataTransfer(transfer, { cacheFiles: true });
}
