import { expect, test } from 'vitest';
import { contextPreview } from './context-preview.ts';

test.each([
  ['everything, where there is room', ['flow path', 'closes the ', ' when idle'], 40, ['closes the ', ' when idle']],
  [
    'whole words on both sides',
    ['seal', 'the poppet presses an annular ', ' against the conical seat'],
    30,
    ['…an annular ', ' against the…'],
  ],
  ['more after a phrase that begins the text', ['seal', '', ' against the conical seat of it'], 24, ['', ' against the…']],
  ['nothing around a long phrase', ['a very long phrase', 'before ', ' after'], 10, ['…', '…']],
] as const)('%s', (_, [text, preceding, following], limit, [before, after]) => {
  expect(contextPreview(text, preceding, following, limit)).toEqual({ before, text, after });
});
