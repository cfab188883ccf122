/** Amended claims mark changes by their look: struck text is deleted, underlined text inserted. This makes tracked changes of them. */
import { isDoubleBracketed, unwrapDoubleBrackets } from '../../claim-language/claims/double-brackets.ts';
import type { DecoratedDocx } from './decorated-docx.ts';
import { runIsDeleted } from '../annotations/deleted-runs.ts';
import type { Docx } from '../docx.ts';
import type { OoxmlClaim } from './ooxml-claim.ts';
import { makeTextRun } from '../run-text.ts';
import { collectRuns, findTrackedChange, isTrackedDeletion } from '../run-walker.ts';

/** Only the run itself changes: other text may have the same character style. */
const switchOff = (docx: Docx, run: Element, key: 'deleted' | 'inserted'): void =>
  docx.stylex.inspectRunStyle(run).set('direct', key, false);

const liveRuns = (docx: Docx, control: { contents(): Element[] }): Element[] =>
  docx.getVisibleRuns(control.contents()).filter((run) => !isTrackedDeletion(run));

/** What was marked as deleted becomes a tracked deletion; what was marked as inserted becomes plain text. */
export function rolloverMarkup(claim: OoxmlClaim, author: string): void {
  const { docx } = claim;
  const changes = claim.getUpdateAnnotator(author);
  const formats = claim.getUpdatePropertiesAnnotator(author);
  for (const body of claim.bodyAnnotations) {
    const runs = liveRuns(docx, body);
    const areDeleted = runs.map((run) => runIsDeleted(docx, run));
    let before: Element | undefined;
    for (const [index, run] of runs.entries()) {
      if (!areDeleted[index]) {
        before = run;
        continue;
      }
      const deletion = changes.trackDeletion(run);
      // a gap is closed once, however many runs it had
      const after = index > 0 && areDeleted[index - 1] ? undefined : runs.find((_, at) => at > index && !areDeleted[at]);
      if (!before || !after) continue;
      const textBefore = docx.getTextOfRuns([before]);
      const textAfter = docx.getTextOfRuns([after]);
      if (/\s$/.test(textBefore) && /^[\s.,;:]/.test(textAfter)) {
        const blanks = docx.splitWr(textBefore.trimEnd().length, [before]);
        if (blanks) changes.prependToDeletion(deletion, blanks);
      } else if (/[\p{L}\p{N}]$/u.test(textBefore) && /^[\p{L}\p{N}]/u.test(textAfter)) {
        const blank = makeTextRun(' ');
        (findTrackedChange(before) ?? before).after(blank);
        changes.trackInsertion(blank);
      }
    }

    for (const run of liveRuns(docx, body)) {
      const style = docx.stylex.inspectRunStyle(run);
      if (!style.getAttr('inserted')) continue;
      const inspector = style.findContributorForType('direct')?.inspectors.inserted;
      if (!inspector) throw new Error('run direct contributor should always have an inserted inspector');
      formats.trackChangesTo(inspector.ensurePropertiesEl());
      switchOff(docx, run, 'inserted');
    }
  }
}

/** Gives the runs that were converted. */
export function convertMarkupToSuggestions(decoratedDocx: DecoratedDocx, claim: OoxmlClaim, author = 'unknown'): Element[] {
  const { docx } = decoratedDocx;
  const annotator = claim.getUpdateAnnotator(author);
  const converted: Element[] = [];
  for (const run of claim.bodyAnnotations.flatMap((body) => liveRuns(docx, body))) {
    const style = docx.stylex.inspectRunStyle(run);
    const key = runIsDeleted(docx, run) ? 'deleted' : style.getAttr('inserted') ? 'inserted' : undefined;
    if (!key) continue;
    const text = docx.getTextOfRuns([run]);
    const change = key === 'deleted' ? annotator.trackDeletion(run) : annotator.trackInsertion(run);
    for (const copy of collectRuns(change)) {
      switchOff(docx, copy, key);
      if (key === 'deleted' && isDoubleBracketed(text)) {
        for (const part of copy.querySelectorAll('*|delText')) part.textContent = unwrapDoubleBrackets(part.textContent);
      }
    }
    converted.push(run);
  }
  return converted;
}
