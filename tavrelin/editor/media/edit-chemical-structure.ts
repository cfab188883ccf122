/** Opens the structure behind a picture in the program that can change it. */
import { bytesToBase64 } from '../../common/files/base64.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { mediaUrl } from '../media-url.ts';
import { chemicalDataExtensions } from './chemistry-formats.ts';
import type { OpenChemicalDataOptions } from './open-chemical-data-event.ts';
import { pointsToPixels } from './points-to-pixels.ts';

interface Services {
  readonly media: { createMediaFile(file: File): Promise<string> };
  readonly inTurn: (change: () => void) => Promise<void>;
}

export async function editChemicalStructure(
  { media, inTurn }: Services,
  messages: Pick<SystemMessages, 'info' | 'error'>,
  /** The window for it is there. */
  hasEditor: boolean,
  { data, format: contentType, targetEditor, targetElement }: OpenChemicalDataOptions,
): Promise<void> {
  const format = chemicalDataExtensions[contentType];
  if (!format) return;
  const openExternally = () => shellBridge.invokeIpcCommand('openFileExternally', data, 'kelvo', `.${format}`);
  if (format !== 'skc') {
    if (!hasEditor) return openExternally();
    const text = format === 'cdx' ? bytesToBase64(data) : new TextDecoder().decode(data);
    return shellBridge.invokeIpcCommand('openChemdrawEditor', text, format as 'cdx' | 'cdxml');
  }

  const result = await shellBridge.invokeIpcCommand('editWithBiovia', data);
  switch (result) {
    case 'user-cancelled':
      return void messages.info('Editing with Biovia Draw canceled.');
    case 'not-installed':
      messages.info(
        "Biovia Draw (at least version 22) is not installed on your computer. Opening the skc file with your system's default application instead.",
      );
      return openExternally();
    case 'os-not-supported':
      return openExternally();
    case 'unknown-error':
      return void messages.error('There was a problem transferring data with Biovia Draw. Please contact Kelvo support for assistance.');
  }
  const resizedWidth = pointsToPixels(result.width); // fails before anything is stored
  const store = async (bytes: Uint8Array, name: string, type: string) =>
    mediaUrl(await media.createMediaFile(new File([bytes as BlobPart], name, { type })));
  const src = await store(result.img, 'chem.png', 'image/png');
  const chemdrawSrc = await store(result.data, 'chem.skc', 'chemical/x-mdl-isis');
  await inTurn(() => {
    // the user may have closed the text or deleted the picture meanwhile
    if (targetEditor.state === 'destroyed' || targetElement.root.rootName === '$graveyard' || !targetElement.isAttached()) return;
    targetEditor.model.change((writer) => writer.setAttributes({ src, chemdrawSrc, resizedWidth }, targetElement));
  });
}
