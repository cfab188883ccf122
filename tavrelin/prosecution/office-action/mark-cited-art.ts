/** Marks the cited documents in the statements of an office action, with the names by which it goes on. */
import type { CitationHints, MatchedCitedArt } from './cited-art.ts';
import { CitedArtReader, matchCitedArt } from './match-cited-art.ts';
import { citedArtClass, officeActionAttributes, officeActionClasses } from './office-action-markers.ts';
import { toRoot, type OfficeActionHtml } from './office-action-html.ts';
import { oneLine } from './sentences.ts';
import { wrapText } from './wrap-text.ts';

/** Statements must come in their order. */
export function markCitedArt(statement: Element, reader: CitedArtReader): void {
  const text = statement.textContent;
  for (const { id, start, end } of reader.read(text).toReversed()) {
    const citation = statement.ownerDocument.createElement('span');
    citation.className = `${officeActionClasses.citedArt} ${citedArtClass(id)}`;
    citation.setAttribute(officeActionAttributes.citedArtId, id);
    wrapText(statement, { start, end: start + text.slice(start, end).replace(/[.,;:]+$/, '').length }, citation);
    markShortRef(citation, reader.entries.find((entry) => entry.id === id)!.shortRef);
  }
}

function markShortRef(citation: Element, shortRef: string): void {
  const start = citation.textContent.toLowerCase().indexOf(shortRef.toLowerCase());
  if (start < 0) return;
  const name = citation.ownerDocument.createElement('span');
  name.className = officeActionClasses.citedArtShort;
  wrapText(citation, { start, end: start + shortRef.length }, name);
}

/** Collects what all issues cite, in their order. Leaves the office action as it is. */
export function collectCitedArt(officeAction: OfficeActionHtml, hints?: CitationHints): MatchedCitedArt {
  return matchCitedArt(readStatements(toRoot(officeAction)), [], hints);
}

/** An issue without an end has no text. */
function readStatements(root: Element): string[] {
  const range = root.ownerDocument.createRange();
  const ends = new Map(
    Array.from(root.querySelectorAll(`.${officeActionClasses.issueEnd}`), (end) => [end.getAttribute(officeActionAttributes.issueId), end]),
  );
  return Array.from(root.querySelectorAll(`.${officeActionClasses.issueStart}`), (start) => {
    const end = ends.get(start.getAttribute(officeActionAttributes.issueId));
    if (!end) return '';
    range.setStartAfter(start);
    range.setEndBefore(end);
    return oneLine(range.toString());
  });
}
