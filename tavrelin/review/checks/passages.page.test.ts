import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { defaultProfanityLists } from '../../../tests/profanity-lists.ts';
import { openPassage, type PassageText } from '../testing/open-passage.ts';
import passages from '../testing/passages.json';
import type { ValidationProblem } from '../validation-problem.ts';
import { LocalValidator } from './document-validator.ts';

setupPage();

interface Expected {
  readonly type: string;
  readonly at: string;
  readonly phrase: string;
  readonly message: string;
  readonly correction?: string;
}
type Passage = PassageText & {
  readonly id: string;
  readonly check: string;
  readonly shows: string;
  readonly list?: string;
  readonly expected: readonly Expected[];
};

function* check(validator: LocalValidator, { check: kind, list, terms }: Passage): Generator<ValidationProblem> {
  if (kind === 'antecedent basis') for (const term of validator.antecedentTerms) yield* validator.antecedentValidator.findProblems(term);
  if (kind === 'acronyms') yield* validator.acronymValidator.findProblems();
  if (kind === 'claim format') yield* validator.formatValidator.findProblems();
  if (kind === 'profanity') yield* validator.profanityValidator.findProfanity(defaultProfanityLists.find(({ name }) => name === list)!);
  if (kind !== 'claim support') return;
  for (const term of terms ?? []) {
    const problem = validator.supportValidator.checkTermSupport(term);
    if (problem) yield problem;
  }
  for (const problem of validator.supportValidator.checkImportantPhrases(5)) if (problem.key !== 'supported') yield problem;
}

test.each(passages as unknown as Passage[])('$id $check: $shows', async (passage) => {
  const validator = await LocalValidator.create(await openPassage(passage));
  const found = Array.from(check(validator, passage), ({ type, target, content, suggestion }) => ({
    type,
    at: target.paragraphRef,
    phrase: target.text,
    message: content,
    ...(suggestion && { correction: suggestion.content }),
  }));
  expect(found).toEqual(passage.expected);
});
