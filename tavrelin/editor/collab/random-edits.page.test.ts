import { expect, test } from 'vitest';
import type { TestEditorOptions } from '../testing/make-editor.ts';
import { editAtRandom } from '../testing/random-edits.ts';
import { offering, taggable } from '../testing/text-taggable.ts';

const tagged = [taggable('two five', { tagValue: 'w' })];
const tag = '<span data-role="tag" id="t" data-type="term" data-value="w">two five</span>';
const documents = [
  `<p>one ${tag}</p><h2>three</h2><p>four five six</p>`,
  '<p>alpha</p><p></p><ul><li>beta</li><li>gamma</li></ul>',
  '<p>x</p><table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table><p>y</p>',
  '<p>x</p><table><tr><td><p>a</p><ul><li>b</li></ul></td></tr></table><table><tr><td>c</td><td>d</td></tr></table><p></p>',
];
const tableCommands = ['insertTableRowAbove', 'insertTableRowBelow', 'insertTableColumnLeft', 'removeTableRow', 'removeTableColumn'];
const claimCommands = ['superscript', 'numberedList', 'bulletedList', ...tableCommands];

/** The document, the seed and the number of edits; all but the first two once brought faults to light. */
const runs = [
  [0, 1, 25],
  [1, 2, 25],
  [2, 1070, 75],
  [3, 1067, 50],
  [0, 8014, 25],
  [2, 30033, 15],
] as const;

test.each<[string, TestEditorOptions, string[]]>([
  ['section', { features: 'detailedDescription', ...offering(tagged) }, tableCommands],
  ['claim', { features: 'claim', ...offering(tagged, { claimAmending: true }) }, claimCommands],
])('all tracked edits of a %s can be discarded and undone', async (_what, options, commands) => {
  const faults: string[] = [];
  for (const [index, seed, edits] of runs) {
    const fault = await editAtRandom({ html: documents[index]!, seed, edits, options, commands });
    if (fault) faults.push(fault);
  }
  expect(faults.join('\n\n')).toBe('');
});

const nested = '<ol><li>a<ol><li>m</li><li>n<ul><li>q</li></ul></li></ol></li><li>z</li></ol><p>y</p>';
const moves = ['paste', 'paste', 'drag', 'drag'];
/** Each seed once brought a fault to light. */
test.each<[string, string, number, TestEditorOptions, string[]]>([
  ['nested lists', nested, 84, { features: 'detailedDescription', ...offering(tagged) }, []],
  ['nested lists of a claim', nested, 65, { features: 'claim', ...offering(tagged, { claimAmending: true }) }, ['superscript']],
  ['a table', documents[2]!, 76, { features: 'detailedDescription', ...offering(tagged) }, []],
])('what is pasted over text and dragged in %s can be discarded and undone', async (_what, html, seed, options, commands) => {
  expect(await editAtRandom({ html, seed, edits: 25, options, commands: [...tableCommands, ...commands, ...moves] })).toBeUndefined();
});
