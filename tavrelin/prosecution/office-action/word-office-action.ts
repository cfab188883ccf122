/** Reads a US office action that came as a Word file. */
import { inSteps, nextTurn } from '../../common/in-steps.ts';
import type { Docx } from '../../docx-library/docx.ts';
import type { CitationHints } from './cited-art.ts';
import { decorateOfficeActionHtml } from './decorate-office-action.ts';
import { officeActionClasses } from './office-action-markers.ts';
import { oneLine } from './sentences.ts';

/** In twips. A smaller indent is no more than the look of the text. */
const INDENT = 360;

/** One line for each of its paragraphs, without their numbers. An office action may have hundreds of pages, so the page gets its turn. */
export async function readLines(docx: Docx): Promise<readonly string[]> {
  await nextTurn();
  const paragraphs = docx.getVisibleParagraphs();
  await nextTurn();
  const lines: string[] = [];
  await inSteps(paragraphs, (paragraph) => void lines.push(docx.text(paragraph, { ignoreAutoNumber: true })));
  return lines;
}

export async function docxToHtml(docx: Docx, citationHints?: CitationHints): Promise<string> {
  const { body } = document.implementation.createHTMLDocument('');
  const defaultSize = docx.stylex.getDefaultFontSize();
  await inSteps(docx.getVisibleParagraphs(), (paragraph) => {
    const text = oneLine(docx.text(paragraph)).trim();
    if (text) body.append(makeElement(docx, paragraph, text, defaultSize));
  });
  const [root] = (await decorateOfficeActionHtml(body, { citationHints })).toElements();
  return root!.innerHTML;
}

function makeElement(docx: Docx, paragraph: Element, text: string, defaultSize: number): HTMLElement {
  const { justification, marginLeft, firstLine } = docx.computeParagraphStyle(paragraph);
  const element = document.createElement(justification === 'center' ? 'h1' : 'p');
  element.textContent = text;
  if ((marginLeft ?? 0) >= INDENT) element.classList.add(officeActionClasses.leftIndent);
  if ((firstLine ?? 0) >= INDENT) element.classList.add(officeActionClasses.firstLineIndent);
  const sizes = docx.getVisibleRuns(paragraph).flatMap((run) => docx.getWrStyle(run).fontSize ?? []);
  const mean = sizes.reduce((sum, size) => sum + size, 0) / sizes.length;
  if (Math.abs(mean - defaultSize) > 1) element.style.fontSize = `${Math.round((mean / defaultSize) * 100)}%`;
  return element;
}
