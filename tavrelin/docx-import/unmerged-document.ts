/** The reviewed Word file with only what could not be moved out of it. */
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import type { UnmergedDocxContext } from './merge-context.ts';

export async function makeUnmergedDocument({ docxZip, mergedAnnotations }: UnmergedDocxContext): Promise<Blob> {
  // the import has changed the document, but not its package
  const unmerged = await DocxZip.loadFromZip(docxZip.zippedDocx);
  for (const { selector, type } of mergedAnnotations)
    for (const element of unmerged.docx.wDocument.querySelectorAll(selector))
      if (type === 'insertion') element.replaceWith(...element.childNodes);
      else element.remove();
  unmerged.docx.deleteCaches();
  unmerged.updateZip();
  return new Blob([await unmerged.generateAsync()]);
}
