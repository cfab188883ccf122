import { expect, test } from 'vitest';
import type { TestEditorOptions } from '../testing/make-editor.ts';
import { editAtRandom } from '../testing/random-edits.ts';

const documents = [
  '<p>one two</p><h2>three</h2><p>four five six</p>',
  '<p>alpha</p><p></p><ul><li>beta</li><li>gamma</li></ul>',
  '<p>x</p><table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table><p>y</p>',
];
const tableCommands = ['insertTableRowAbove', 'insertTableRowBelow', 'insertTableColumnLeft', 'removeTableRow', 'removeTableColumn'];
const claimCommands = ['superscript', 'numberedList', 'bulletedList', ...tableCommands];

test.each<[string, TestEditorOptions, string[]]>([
  ['section', { features: 'detailedDescription' }, tableCommands],
  ['claim', { features: 'claim', config: { claimAmending: true } }, claimCommands],
])('all tracked edits of a %s can be discarded and undone', async (_what, options, commands) => {
  const faults: string[] = [];
  for (let seed = 1; seed <= 6; seed++) {
    const fault = await editAtRandom({ html: documents[seed % documents.length]!, seed, edits: 25, options, commands });
    if (fault) faults.push(fault);
  }
  expect(faults.join('\n\n')).toBe('');
});
