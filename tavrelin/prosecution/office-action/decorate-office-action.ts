/** Finds the issues of an office action, and in them and behind them the documents and passages that it cites. */
import { inSteps } from '../../common/in-steps.ts';
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import { DOMArray } from '../../docx-library/dom/dom-array.ts';
import type { CitationHints } from './cited-art.ts';
import { markCitedArt } from './mark-cited-art.ts';
import { CitedArtReader, tellApart } from './match-cited-art.ts';
import { dropRepeatedRejections, markIssues, removeMarks } from './mark-issues.ts';
import { markPassages } from './mark-passages.ts';
import { toRoot, type OfficeActionHtml } from './office-action-html.ts';
import { PassageReader } from './read-passages.ts';
import { oneLine } from './sentences.ts';

export interface DecorateOptions {
  /** Keeps the wrappers around issue statements. */
  readonly issueSpans?: boolean;
  readonly citationHints?: CitationHints | undefined;
}

/** Paragraph by paragraph: an office action may have hundreds of pages. */
export async function decorateOfficeActionHtml(
  html: OfficeActionHtml,
  { issueSpans = false, citationHints }: DecorateOptions = {},
): Promise<DOMArray> {
  const root = toRoot(typeof html === 'string' ? oneLine(sanitizeHtml(html)) : html);
  removeMarks(root);
  const paragraphs = [...root.querySelectorAll('p')];
  let count = 0;
  await inSteps(paragraphs, (paragraph) => {
    count = markIssues(paragraph, count);
  });
  dropRepeatedRejections(root);

  const statements = [...root.querySelectorAll('.js-issue-statement')];
  const art = new CitedArtReader(citationHints);
  await inSteps(statements, (statement) => {
    markCitedArt(statement, art);
    if (!issueSpans) statement.replaceWith(...statement.childNodes);
  });
  tellApart(art.entries);
  const passages = new PassageReader(art.entries);
  if (art.entries.length) await inSteps(paragraphs, (paragraph) => markPassages(paragraph, passages));
  return DOMArray.from([root]);
}
