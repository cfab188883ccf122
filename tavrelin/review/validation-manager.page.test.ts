import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { ClaimSupportIssue, ClaimSupportIssueGroup } from './claim-support-issue.ts';
import { openPassage } from './testing/open-passage.ts';
import { USValidationManager } from './us-validation-manager.ts';
import { ValidationManager } from './validation-manager.ts';

setupPage();

const list = { name: 'Mine', list: 'must' };
const bracket = {
  description: ['The arm 12 of the bracket must be long.', 'A lever 12 turns the arm. A CPU moves it.'],
  claims: [{ text: 'A bracket comprising:\na hinge; and\nan arm , wherein the lever turns the arm' }],
};

test('a run finds what was asked for, and its findings outlive edits', async () => {
  const services = await openPassage(bracket);
  const manager = new ValidationManager(services, { fetch: async () => new Response('[]') });
  Object.assign(manager, {
    doAntecedents: true,
    doAcronyms: true,
    doFormalities: true,
    doPartNameConsistency: true,
    doProfanity: true,
    doPredictiveAnalytics: true,
  });
  await manager.setupTask.perform();
  const run = manager.startReviewValidationTask.perform(1, list);
  expect(manager.areAllDeferredComplete).toBe(false);
  await manager.profanityPromise;
  await run;
  expect([manager.progress, manager.predictiveAnalytics.similarVariraz]).toEqual([1, []]);
  expect(manager.problems.map(({ key, target }) => `${key}: ${target.text}`)).toEqual([
    'antecedent-basis: lever',
    'acronym: CPU',
    'profanity: must',
  ]);
  expect(manager.validationParts.map((names) => names.map(({ groupName }) => groupName))).toEqual([['arm', 'lever']]);

  // corrections in the order of the list; the second stands behind the first
  const claim = services.claims.claims[0]!;
  for (const { suggestion } of manager.formalityProblems)
    claim.domContainer.change((writer) => {
      const range = suggestion!.range!;
      writer.insertText(suggestion!.content, range.end);
      writer.remove(range);
    });
  expect(claim.text).toBe('A bracket comprising:\na hinge; and\nan arm, wherein the lever turns the arm.');

  const [lever, cpu] = manager.problems;
  await claim.body.wake();
  expect(await manager.insertComments.perform([lever!, cpu!])).toEqual([]);
  const { threads } = services.comments;
  expect(threads.map(({ comments: [first] }) => `${first!.author.name}: ${first!.content}`)).toEqual([
    'Antecedent Basis: <p>"[T]he lever" has no introductions.</p>',
    'Indefinite Acronym: <p>"CPU" is never spelled out.</p>',
  ]);
  expect(claim.html).toContain(`<comment-start name="${threads[0]!.guid}"></comment-start>lever<comment-end`);

  claim.html = '<p>Another claim.</p>';
  expect([lever!.target.ckRange, await manager.insertComments.perform([lever!])]).toEqual([undefined, [lever]]);
});

test('a document that cannot be read fails every check', async () => {
  const manager = new ValidationManager({} as never, { fetch: async () => new Response('[]') });
  await manager.setupTask.perform().catch(() => undefined);
  expect([manager.areAllDeferredComplete, manager.hasFailed('antecedent')]).toEqual([true, true]);
});

test('beside a response, claims are held against the published specification', async () => {
  const { claims, spec, terms } = await openPassage(bracket);
  const published = { sections: [{ paragraphs: [{ number: 7, text: 'The bracket has an arm.\nThe arm turns.' }] }] };
  const manager = new USValidationManager('16123456', claims.claims, Promise.resolve(published));
  await manager.validationsTask.perform(spec.fields, terms.terms, { unsupportedConcepts: true, antecedentBasis: true });
  expect([manager.isRunning, manager.validationSucceeded, manager.antecedentProblems.length, manager.profanityProblems]).toEqual([
    false,
    true,
    1,
    [],
  ]);
  let shown: unknown;
  const issues = [...manager.claimPhraseInfo.values()].flatMap(({ problems }) =>
    problems.map((problem) => new ClaimSupportIssue(problem, (place) => (shown = place))),
  );
  const describe = ({ isSupported, claimRef, contextBefore, phrase, contextAfter }: ClaimSupportIssue) =>
    `${isSupported ? '+' : '-'} ${claimRef}: ${contextBefore}[${phrase}]${contextAfter}`;
  expect(issues.map(describe)).toEqual([
    '+ Claim 1 ¶\u20091: A [bracket] comprising:',
    '- Claim 1 ¶\u20092: a [hinge]; and',
    '+ Claim 1 ¶\u20093: an [arm] , wherein the lever turns the arm',
  ]);
  expect(new ClaimSupportIssueGroup('', issues).paragraphs).toEqual([{ number: '007', text: published.sections[0]!.paragraphs[0]!.text }]);
  issues[0]!.scrollTo();
  expect(shown).toEqual({ path: 'claims/1.html', range: { start: [0, 2], end: [0, 9] } });
});
