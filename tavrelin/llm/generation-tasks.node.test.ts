import { expect, test } from 'vitest';
import { answerChecks } from './answer-checks.ts';
import {
  generateAbstract,
  generateBackground,
  generateDefinition,
  generateField,
  generateSummary,
  generateTitle,
  rewriteHighlightedText,
} from './generation-tasks.ts';
import { ListProps, type ValidatedTransaction } from './message-lists.ts';
import * as prompts from './prompts.ts';
import { scriptedAdapter } from './testing/scripted-adapter.ts';

const words = (count: number) => Array.from({ length: count }, (_, at) => `word${at}`).join(' ');

test.each<[keyof typeof answerChecks, answer: string, claims: string, correction: string | undefined]>([
  ['abstract', 'A valve.\n\nIt closes.', '', 'That response has 2 paragraphs. Please rewrite the abstract as a single paragraph.'],
  ['abstract', words(40), words(30), undefined],
  [
    'abstract',
    words(40),
    words(60),
    'That abstract is 40 words, but abstracts must be between 50 - 150 words. Please rewrite it to fit within that range.',
  ],
  [
    'abstract',
    words(151),
    '',
    'That abstract is 151 words, but abstracts must be between 50 - 150 words. Please rewrite it to fit within that range.',
  ],
  ['text', 'A Novel valve is novel.', 'a novel valve', 'Please avoid using the following words: Novel'],
  ['text', 'Inventive, as claimed: as claimed.', '', 'Please avoid using the following words: Inventive, claimed, claimed'],
  ['text', 'The inventory lists the claimants.', '', undefined],
  ['title', words(8), '', 'At 8 words, that title is too long; shorten it.'],
  ['title', 'x'.repeat(501), '', 'At 501 characters, that title is too long; shorten it.'],
  ['title', 'Valve', '', undefined],
  ['field', words(6), '', 'At 6 words, that is too short; lengthen it.'],
  ['field', words(21), '', 'At 21 words, that is too long; shorten it.'],
  ['backgroundRequest', 'Explain valves.', '', 'The prompt should begin with "Write a few concise paragraphs briefly explaining".'],
])('%s: "%s"', (task, answer, claims, correction) => {
  expect(answerChecks[task](answer, claims)).toBe(correction);
});

test('every worked example passes the checks of its task', () => {
  const tasks = [
    [prompts.abstractPrompt, answerChecks.abstract],
    [prompts.backgroundRequestPrompt, answerChecks.backgroundRequest],
    [prompts.backgroundPrompt, answerChecks.text],
    [prompts.summaryPrompt, answerChecks.text],
    [prompts.titlePrompt, answerChecks.title],
    [prompts.fieldPrompt, answerChecks.field],
    [prompts.definitionPrompt, answerChecks.text],
    [prompts.rewritePrompt, answerChecks.text],
  ] as const;
  const corrections = tasks.flatMap(([{ examples }, check]) => examples.map(([request, answer]) => check(answer, request)));
  expect(corrections.filter(Boolean)).toEqual([]);
});

test('a model hears what is wrong with its answer until the answer is good, five times at most', async () => {
  const good = words(60);
  const { adapter, sent } = scriptedAdapter(['A valve.\nIt closes.', good]);
  const props = new ListProps<ValidatedTransaction>();
  const answer = await generateAbstract(adapter, ['  A valve comprising  \n  a seat.', 'The valve of claim 1.'], props);
  expect(answer).toMatchObject({ content: good, errorMessage: '' });
  expect(sent.map(({ message }) => message)).toEqual([
    'A valve comprising\na seat.\n\nThe valve of claim 1.',
    'That response has 2 paragraphs. Please rewrite the abstract as a single paragraph.',
  ]);
  expect(sent[1]!.history.slice(-2).map(({ role, content }) => [role, content])).toEqual([
    ['user', sent[0]!.message],
    ['assistant', 'A valve.\nIt closes.'],
  ]);
  expect(props.transactions.map(({ allTransactions }) => allTransactions.length)).toEqual([2]);

  const stubborn = scriptedAdapter(['An invention.']);
  expect((await generateSummary(stubborn.adapter, ['A valve.'])).content).toBe('An invention.');
  expect(stubborn.sent).toHaveLength(6);
});

test('a failure is told at once, and an empty answer is one', async () => {
  const failing = scriptedAdapter([Object.assign(new Error('Model not loaded'), { stack: '' })]);
  for (const generate of [generateAbstract, generateBackground, generateField]) {
    expect((await generate(failing.adapter, ['A valve.'])).errorMessage).toBe('Model not loaded');
  }
  expect(failing.sent).toHaveLength(3);
  const { adapter } = scriptedAdapter(['\n']);
  expect([
    (await generateAbstract(adapter, ['A valve.'])).errorMessage,
    (await generateTitle(adapter, ['A valve.'])).errorMessage,
    (await generateDefinition(adapter, '"Valve" refers to')).errorMessage,
  ]).toEqual(['Could not generate an abstract.', 'Could not generate a title.', 'Could not generate a definition.']);
});

test('whoever writes the background does not see the claims', async () => {
  const { adapter, sent } = scriptedAdapter(['Write a few concise paragraphs briefly explaining seals.', 'Seals wear.\n\nThey leak.']);
  expect((await generateBackground(adapter, ['A secret seal.'])).content).toBe('Seals wear.\n\nThey leak.');
  expect(sent[1]!.message).toBe('Write a few concise paragraphs briefly explaining seals.');
  expect(JSON.stringify(sent[1])).not.toContain('secret');
});

test('definitions get their context, rewriting its surroundings', async () => {
  const { adapter, sent } = scriptedAdapter(['a part that closes.\nIt moves.']);
  expect((await generateDefinition(adapter, '"Valve" refers to', 'A valve closes.')).content).toBe('a part that closes.');
  const highlighted = { precedingText: 'One.', text: 'Two.', followingText: 'Three.' };
  const { sessionId, results } = rewriteHighlightedText(adapter, 'Shorter', highlighted, true);
  await results;
  expect(sent.map(({ message }) => message)).toEqual([
    'Using this context:\n\n"""\nA valve closes.\n"""\n\n"Valve" refers to',
    expect.stringContaining('"Shorter".\n\n"""\nOne. ***Two.*** Three.\n"""\n'),
  ]);
  expect(sent[1]).toMatchObject({ chatId: sessionId, increaseTemperature: true });
});
