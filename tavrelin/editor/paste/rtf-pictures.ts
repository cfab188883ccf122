/** LibreOffice names the pictures of copied text by files that the page may not read. Their bytes are in the RTF beside the HTML. */
import type { ViewElement, ViewUpcastWriter } from 'ckeditor5';
import { bytesToBase64 } from '../../common/files/base64.ts';

const PICTURE = /\\(png|jpeg)blip\s+([\da-f\s]+)\}/gi;

/** Only when both hold the same number: a wrong picture is worse than none. */
export function readRtfPictures(writer: ViewUpcastWriter, images: readonly ViewElement[], rtf: string): void {
  if (!images.some(isLocalFile)) return;
  const pictures = Array.from(rtf.matchAll(PICTURE));
  if (pictures.length !== images.length) return;
  for (const [index, image] of images.entries()) {
    const [, type, hex] = pictures[index]!;
    if (isLocalFile(image)) writer.setAttribute('src', `data:image/${type};base64,${bytesToBase64(bytesOf(hex!))}`, image);
  }
}

const isLocalFile = (image: ViewElement): boolean => !!image.getAttribute('src')?.startsWith('file:');

function bytesOf(hex: string): Uint8Array {
  const digits = hex.replace(/\s/g, '');
  return Uint8Array.from({ length: digits.length / 2 }, (_, at) => parseInt(digits.slice(2 * at, 2 * at + 2), 16));
}
