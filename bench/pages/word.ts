/** The Word library's part of `word.ts`, which runs in a page. */
import { Docx } from '../../tavrelin/docx-library/docx.ts';

export async function convert(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const docx = await Docx.fromZipBuffer(bytes);
  return docx.extractHtml({ decorateClaims: false });
}
