/** Checks parsed claims for terms without introduction, piece by piece. What cannot be decided counts as right. */
import { pause } from '../../common/in-steps.ts';
import { annotateTerms, type AnnotationOptions } from './annotate-terms.ts';
import type { ClaimsetTreebank } from './claimset-treebank.ts';
import { decorateTerm } from './decorate-term.ts';

export async function checkAntecedents(treebank: ClaimsetTreebank, options?: AnnotationOptions): Promise<void> {
  for (const step of listSteps(treebank, options)) {
    step();
    await pause();
  }
}

function* listSteps(treebank: ClaimsetTreebank, options?: AnnotationOptions): Generator<() => unknown> {
  const { antecedentAnalyzer: analyzer, paragraphs } = treebank;
  for (const phrase of treebank.phraseElements) yield () => decorateTerm(phrase);
  for (const paragraph of paragraphs) yield () => analyzer.readParagraph(paragraph);
  yield () => analyzer.componentMap;
  for (const index of paragraphs.keys()) yield () => analyzer.resolveReferences(index);
  for (const phrase of analyzer.listPhrasesInClaimset()) yield () => analyzer.evaluateIntroContexts(phrase);
  for (const reference of analyzer.listReferencePhrasesInClaimset()) yield () => analyzer.evaluateReference(reference);
  const annotations = annotateTerms(treebank, options);
  for (let isDone = false; !isDone;) yield () => (isDone = !!annotations.next().done);
}
