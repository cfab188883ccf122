/** One paragraph of a Word document as HTML, with real formulas and pictures in place of their marks. */
import { pause } from '../common/in-steps.ts';
import type { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import { wpToHtml, type WordParagraphHtml } from '../docx-library/word-html.ts';
import type { MissingContentHandler } from './missing-content.ts';
import type { QvZip } from './qv-zip.ts';

export interface ParagraphOptions {
  readonly trackChanges?: boolean;
  readonly handlers?: readonly MissingContentHandler[];
}

export async function convertWordParagraph(
  document: DecoratedDocx,
  wp: Element,
  index: number,
  target: QvZip,
  { trackChanges = true, handlers = [] }: ParagraphOptions = {},
): Promise<WordParagraphHtml> {
  await pause();
  const html = wpToHtml(document, wp, index, { trackChanges });
  const inserted = html.annotations.flatMap((each) => ('formatted' in each && each.formatted ? each.formatted : []));
  for (const { selector, wr } of html.missing) {
    for (const handle of handlers) {
      const mark = [html.p, ...inserted].map((text) => text.querySelector(selector)).find((found) => found);
      if (!mark || (await handle(mark, wr, target))) break;
    }
  }
  return html;
}

const colors: Readonly<Record<string, readonly string[]>> = {
  'marker-pink': ['red', 'darkRed', 'magenta', 'darkMagenta'],
  'marker-green': ['green', 'darkGreen'],
  'marker-blue': ['blue', 'darkBlue', 'cyan', 'darkCyan'],
};

/** The editor has four highlights. What is left of missing content stands out in yellow, so that nobody files it unseen. */
export function adaptHighlights(p: Element): void {
  for (const mark of p.querySelectorAll('mark')) {
    const color = mark.getAttribute('data-oox-highlight-color') ?? '';
    mark.className = Object.keys(colors).find((name) => colors[name]!.includes(color)) ?? 'marker-yellow';
    mark.removeAttribute('data-oox-highlight-color');
  }
  for (const insertion of p.querySelectorAll('ins')) {
    const underlined = insertion.ownerDocument.createElement('u');
    underlined.append(...insertion.childNodes);
    insertion.replaceWith(underlined);
  }
}
