import { expect, test } from 'vitest';
import { createTagSpan } from '../../editor/tag-data.ts';
import { openClaims } from '../session/testing/open-claims.ts';
import { claimNounPhrases } from './claim-noun-phrases.ts';

test('things with an article are offered once, tagged ones and bare nouns are not', async () => {
  const tagged = createTagSpan('term', 'x', 'flow path').outerHTML;
  const { claims } = await openClaims([
    `A fluid coupling comprising:|a valve body that defines the ${tagged} in steel; and|at least one sensor.`,
    'The fluid coupling of {1}, wherein the valve body is round.',
  ]);
  expect(claimNounPhrases(claims.claims)).toEqual(['fluid coupling', 'valve body', 'at least one sensor']);
});
