import { expect, test } from 'vitest';
import { stepsOfParagraph, toPresentTenseHtml } from './flowchart-steps.ts';

test.each<[string, readonly (readonly [label: string, description: string])[]]>([
  [
    'receiving, by a server, the request, the request being valid;',
    [['Receive, by a server, the request', 'receives, by a server, the request, the request being valid.']],
  ],
  ['receiving a <b>signal</b>; and', [['Receive a signal', 'receives a signal.']]],
  [
    'A method comprising storing said data in a memory, the memory being volatile; and (b) sending (b).',
    [
      ['Store said data in a memory', 'stores the data in a memory, the memory being volatile.'],
      ['Send (b)', 'sends (b).'],
    ],
  ],
  [
    'when the message includes a token, checking it and sending an answer;',
    [['Check it and send an answer', ', when the message includes a token, checks it and sends an answer.']],
  ],
  ['wherein the signal is digital.', []],
])('%s', (html, steps) => {
  const paragraph = document.createElement('p');
  paragraph.innerHTML = html;
  expect(stepsOfParagraph(paragraph).map(({ $label, $desc }) => [$label.textContent, $desc.textContent])).toEqual(
    steps.map(([label, description]) => [label, `In this block, this routine${description.replace(/^\b/, ' ')}`]),
  );
  expect(paragraph.innerHTML).toBe(html);
});

test('the end of a step does not stay in its description', () => {
  expect(toPresentTenseHtml('receiving a signal; and').textContent).toBe('In this block, this routine receives a signal.');
  expect(toPresentTenseHtml('receiving a <b>signal</b>').innerHTML).toMatch(/ receives a <b>signal<\/b>\.$/);
});
