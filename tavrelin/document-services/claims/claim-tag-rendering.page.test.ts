import { expect, test } from 'vitest';
import { DependencyKindExamples, type DependencyKind } from '../../claim-language/claims/dependency-kind.ts';
import { BROKEN_CLAIM_REFERENCE, claimRefFromExamples, ClaimTagRendering } from './claim-tag-rendering.ts';

const standard = { getExample: (kind: DependencyKind) => DependencyKindExamples[kind][0] };
const refer = (numbers: readonly number[], example?: string) =>
  claimRefFromExamples(
    numbers.map((number) => ({ number })),
    example === undefined ? standard : { getExample: (_kind, set) => (set === 'default' ? example : null) },
    example === undefined ? undefined : 'another set',
  ).claimRef;

test.each([
  [[4], undefined, 'claim 4'],
  [[2, 3], 'claims 1 or 2', 'claims 2 or 3'],
  [[4, 6], 'claim 1 or claim 3', 'claim 4 or claim 6'],
  [[11, 12, 13], undefined, 'any one of claims 11 to 13'],
  [[1, 2, 3, 5, 7], undefined, 'any one of claims 1-3, 5 or 7'],
  [[2, 3, 6], 'claims 1, 2, and 5', 'claims 2, 3, and 6'],
  [[1, 2, 4], 'any 1 of claims 10 to 13 and 15', 'any 1 of claims 1 to 2 and 4'],
])('claims %j after "%s"', (numbers, example, text) => {
  expect(refer(numbers, example)).toBe(text);
});

test('an example that does not fit says so', () => {
  expect(() => refer([])).toThrow('No parents provided');
  expect(() => refer([0])).toThrow('Parent claims not properly initialized');
  expect(() => refer([1], '')).toThrow('No example for parent scenario single-parent');
  expect(() => refer([1], 'claim 1 or 2')).toThrow('Too many claim numbers in example');
  expect(() => refer([1, 2, 4], 'any of them')).toThrow('Could not parse example: any of them');
});

test('a reference names the claims that are left', () => {
  const claims = ['a', 'b'].map((tagValue, index) => ({ tagValue, number: index + 1, service: { claimTagTemplateData: standard } }));
  expect(['b,a', 'gone,b', 'gone'].map((ids) => new ClaimTagRendering(ids, claims).tagText)).toEqual([
    'claim 1 or 2',
    'claim 2',
    BROKEN_CLAIM_REFERENCE,
  ]);
});
