/** Older and imported texts carry the bytes of their pictures themselves. They belong to the document's media. */
import type { ModelElement } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { fileOfDataUrl } from '../../editor/media/chemistry-upload-adapter.ts';
import type { MediaService } from './media-service.ts';

type Store = Pick<MediaService, 'createMediaFile'>;

export async function migrateImagesToMedia(text: RichText, media: Store): Promise<void> {
  if (!text.mayHold('data:')) return;
  const found: [image: ModelElement, hashes: [attribute: string, hash: string][]][] = [];
  for (const node of getAllDescendants(text.modelRoot)) {
    if (!node.is('element', 'imageBlock') && !node.is('element', 'imageInline')) continue;
    const hashes: [string, string][] = [];
    for (const attribute of ['src', 'chemdrawSrc']) {
      const hash = await storeDataUrl(node.getAttribute(attribute), media);
      if (hash) hashes.push([attribute, hash]);
    }
    if (hashes.length) found.push([node, hashes]);
  }
  if (!found.length) return;
  text.withChangeFlags({ dataMigration: true }, () =>
    text.enqueueChange({ isUndoable: false }, () => {
      for (const [image, hashes] of found) text.execute('setImageHash', image, hashes);
    }),
  );
}

/** Any other address stays as it is: loading it could read the user's files, or tell somebody that the document was opened. */
export async function storeDataUrl(value: unknown, media: Store): Promise<string | undefined> {
  if (typeof value !== 'string' || !value.startsWith('data:')) return undefined;
  try {
    return await media.createMediaFile(await fileOfDataUrl(value, () => 'picture'));
  } catch (error) {
    captureException(error);
    return undefined;
  }
}
