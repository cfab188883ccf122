import { expect, test } from 'vitest';
import { putAmendmentsBack, readPriorText } from './prior-text.ts';

const change = (name: string, text: string) =>
  `<suggestion-start name="${name}:x"></suggestion-start>${text}<suggestion-end name="${name}:x"></suggestion-end>`;
const shown = (html: string) => html.replaceAll(/<\/?amendment-mark[^>]*>/g, '');

test('the words before the amendments can be corrected below them', () => {
  const html = `<p>A ${change('deletion:1', 'red')}${change('insertion:2', '<b>blue</b>')} valve${change('insertion:3', ' with</p><p class="claim-level-2">a seal')}.</p><p>End</p>`;
  const prior = readPriorText(html);
  expect(shown(prior.html)).toBe('<p>A red valve.</p><p>End</p>');
  expect(putAmendmentsBack(prior)).toBe(html);
  const corrected = { ...prior, html: prior.html.replace('red', 'dark red').replace('valve', 'valves') };
  expect(putAmendmentsBack(corrected)).toBe(html.replace('red', 'dark red').replace('valve', 'valves'));
});
