/** What can be put right only when a whole Word document has been written. */
import { findReferenceSigns } from '../claim-language/reference-signs.ts';
import { untitledSection } from './imported-sections.ts';
import { blockOf } from './html-blocks.ts';
import type { DocxImportWriter } from './docx-import-writer.ts';
import type { QvZipFlex } from './qv-zip-flex.ts';
import { FigureTagElement } from './tag-element.ts';

/** The last paragraphs of a detailed description speak of no figure any more: they become a section of their own behind the figures. */
export async function moveConclusion(writer: DocxImportWriter, candidate: Element): Promise<void> {
  const moved: Element[] = [];
  const root = candidate.ownerDocument.body;
  if (!root.contains(candidate)) return; // it was a heading
  for (let last = root.lastElementChild; last && isConclusion(last); last = last.previousElementSibling) moved.unshift(last);
  if (!moved.length) return;
  await writer.insertSectionAfter({ ...untitledSection, title: 'Conclusion' }, { proxyType: 'detailedDescription' });
  writer.body!.prepend(...moved);
  const { commentsManager } = writer.annotator;
  for (const marker of moved.flatMap((paragraph) => [...paragraph.querySelectorAll(commentsManager.makeSelector({ start: true }))]))
    commentsManager.updateThreadPath(commentsManager.getId(marker), writer.path!);
  for (const marker of moved.flatMap((paragraph) => [...paragraph.querySelectorAll('suggestion')])) {
    const suggestion = await writer.qvZip.getSuggestion(marker.id);
    if (suggestion) suggestion.locator.path = writer.path!;
  }
}

const isConclusion = (element: Element): boolean =>
  element.localName === 'p' && !element.querySelector(FigureTagElement.selector) && !findReferenceSigns(element.textContent).length;

/** Unless it is the only one. */
export async function removeEmptySections(zip: QvZipFlex): Promise<void> {
  const sections = await zip.getInlineSections();
  if (sections.length < 2) return;
  for (const section of sections) {
    const { body } = await zip.loadHtml(section.path);
    if (!section.title && !body.textContent.trim() && !body.querySelector('img, math')) await zip.removeSpecSection(section);
  }
}

/** A comment on nothing is shown nowhere: it takes in the nearest text, or a stroke in an empty paragraph. */
export async function widenEmptyComments(writer: DocxImportWriter): Promise<void> {
  const { commentsManager } = writer.annotator;
  const isEmpty = (thread: { readonly context?: unknown }) => !(thread.context as { readonly value?: string }).value;
  for (const thread of [...commentsManager.eachThread()].filter(isEmpty)) {
    const markers = await commentsManager.getMarkersForThread(thread);
    if (!markers) throw new Error('thread has no markers');
    const { start, end } = markers;
    const update = () => commentsManager.updateThreadContext(thread, markers);
    if (blockOf(start)?.textContent.trim() === '') {
      start.after('_');
      await update();
      continue;
    }
    while (isEmpty(thread) && end.nextSibling) {
      end.nextSibling.after(end);
      await update();
    }
    while (isEmpty(thread) && start.previousSibling) {
      start.previousSibling.before(start);
      await update();
    }
  }
}

/** One sentence for each thing that is not as it was in Word. */
export function describeResult(
  documents: readonly Document[],
  { hasSideTexts, skipped }: { readonly hasSideTexts: boolean; readonly skipped: number },
): string[] {
  const isMissing = ({ textContent }: Element) => textContent.startsWith('MISSING ');
  const missing = documents.reduce((sum, { body }) => sum + [...body.querySelectorAll('mark')].filter(isMissing).length, 0);
  const count = (number: number, one: string, many: string) => (number === 1 ? `One ${one}` : `${number} ${many}`);
  return [
    ...(hasSideTexts ? ['Notes and text boxes of the Word file stand below their paragraphs, marked in blue.'] : []),
    ...(missing
      ? [
          `${count(missing, 'picture or object', 'pictures or objects')} of the Word file could not be read: “MISSING”, marked in yellow, stands in ${missing === 1 ? 'its' : 'their'} place.`,
        ]
      : []),
    ...(skipped
      ? [`${count(skipped, 'comment or tracked change', 'comments or tracked changes')} of the Word file found no place in the text.`]
      : []),
  ];
}
