import { expect, test } from 'vitest';
import { alignLine, breakLines } from './break-lines.ts';
import type { ParagraphBlock, TextLook } from './print-blocks.ts';

const look = {} as TextLook;
/** Each letter is one point wide. */
const measures = { widthOf: (text: string) => text.length, pageNumber: '12' };

/** "word@place", one line each. Words that follow each other are one. */
function layOut(text: string, width: number, paragraph: Partial<ParagraphBlock> = {}) {
  const { alignment = 'left' } = paragraph;
  const block = {
    pieces: [{ text, look }],
    look,
    left: 0,
    right: 0,
    firstLine: 0,
    tabStops: [],
    ...paragraph,
  } as unknown as ParagraphBlock;
  return breakLines(block, width, measures).map((line) => {
    let end = -1;
    let shown = '';
    for (const { content, x, width: own } of alignLine(line, alignment)) {
      shown += x === end ? content : `${shown && ' '}${x}:${content}`;
      end = x + own;
    }
    return shown;
  });
}

test.each([
  [
    'lines end at blanks and behind hyphens between letters',
    'the subject-matter of 1-3',
    12,
    {},
    ['0:the subject-', '0:matter of', '0:1-3'],
  ],
  ['a word that is too long goes on where the line ends', 'a GATTACAGATTACA b', 6, {}, ['0:a GATT', '0:ACAGAT', '0:TACA b']],
  ['no break in a reference with a fixed blank', 'see claim\u00a01 now', 9, {}, ['0:see', '0:claim\u00a01', '0:now']],
  ['Japanese has no blanks', '日本語の本', 3, {}, ['0:日本語', '0:の本']],
  ['soft hyphens are no letters', 'co\u00adope\u00adrate', 20, {}, ['0:cooperate']],
  ['a list item goes on below its text', '1.\tone two', 9, { left: 5, firstLine: -3 }, ['2:1. 5:one', '5:two']],
  [
    'right and centred stops',
    'a\tbc\td',
    20,
    {
      tabStops: [
        { type: 'center', position: 10 },
        { type: 'right', position: 20 },
      ],
    },
    ['0:a 9:bc 19:d'],
  ],
  ['Hebrew is read from the right, in a line that is not', 'a אב גד, 12 הו b', 20, {}, ['0:a וה 12 ,דג בא b']],
  ['what stands in brackets stays there', '(אב) גד 12.', 20, {}, ['0:(בא) דג 12.']],
  ['centred', 'ab', 10, { alignment: 'center' }, ['4:ab']],
  ['spread words, but for the last line', 'a b c dd e', 7, { alignment: 'justify' }, ['0:a  3:b  6:c', '0:dd e']],
] as const)('%s', (_, text, width, paragraph, lines) => {
  expect(layOut(text, width, paragraph as Partial<ParagraphBlock>)).toEqual(lines);
});
