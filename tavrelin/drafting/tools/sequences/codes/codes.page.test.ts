import { expect, test } from 'vitest';
import type { MoleculeType } from '../../../../document-services/references/sequence.ts';
import { openDocument } from '../../../../document-services/session/testing/open-document.ts';
import { makeEditor } from '../../../../editor/testing/make-editor.ts';
import { drawCodeMarks } from './draw-code-marks.ts';
import { convertSequenceCodes, convertSequenceSpacing } from './rewrite-paragraph-text.ts';
import { ValidateSequenceCode } from './validate-sequence-code.ts';

/** "!" stands before an invalid letter, "|" before a group, "/" before a line. */
function notation(element: Element): string {
  const signs = { 'invalid-sequence-element': '!', 'group-start-sequence-element': '|', 'line-start-sequence-element': '/' };
  let text = '';
  for (const node of element.querySelector('p')!.childNodes) {
    const classes = [...(node instanceof Element ? node.querySelectorAll('*') : []), node].flatMap((part) =>
      part instanceof Element ? [...part.classList] : [],
    );
    const marks = Object.entries(signs).flatMap(([name, sign]) => (classes.includes(name) ? sign : []));
    text += marks.join('') + node.textContent;
  }
  return text.replaceAll('\u2060', ''); // keeps the caret apart from a mark
}

const ten = 'acgtacgtac';

test.each<[MoleculeType, string, string]>([
  ['DNA', 'acgtu', 'acgt!u'],
  ['RNA', `${ten}gg`, `${ten}|gg`],
  ['DNA', ten.repeat(6) + 'a', `${ten}|${Array(5).fill(ten).join('|')}/a`],
  ['PRT', 'MK1', 'MK!1'],
  ['PRT', 'Ala Xyz Gly', 'Ala !Xyz Gly'],
])('a listing of %s is marked as it is typed, and so is its picture: %s', async (type, text, marked) => {
  const editor = await makeEditor('', { features: 'sequenceListing', config: { extraPlugins: [ValidateSequenceCode] } });
  editor.plugins.get(ValidateSequenceCode).setCodeMode(type);
  for (const letter of text) editor.execute('insertText', { text: letter });
  expect(notation(editor.sourceElement)).toBe(marked);
  expect(editor.getData()).toBe(`<p>${text}</p>`);
  const picture = document.createElement('div');
  picture.innerHTML = `<p>${text}</p>`;
  drawCodeMarks(picture, type);
  expect(notation(picture)).toBe(marked);
});

test('blanks vanish from nucleotides, also when a protein becomes one; undo leaves the marks right', async () => {
  const editor = await makeEditor('<p>ac gt</p>', { features: 'sequenceListing', config: { extraPlugins: [ValidateSequenceCode] } });
  const check = editor.plugins.get(ValidateSequenceCode);
  check.setCodeMode('PRT');
  expect(editor.getData()).toBe('<p>ac gt</p>');
  check.setCodeMode('DNA');
  expect(editor.getData()).toBe('<p>acgt</p>');
  editor.model.change((writer) => writer.setSelection(editor.model.document.getRoot()!.getChild(0) as never, 0));
  editor.execute('insertText', { text: `${ten} X` });
  expect(notation(editor.sourceElement)).toBe(`${ten}!|Xacgt`);
  editor.execute('undo');
  expect(notation(editor.sourceElement)).toBe('acgt');
});

test('codes are converted with their formats, and copies of other listings stay where they are', async () => {
  const { services } = await openDocument();
  const source = services.sequences.addSequence({ listing: '<p>Gly Ser</p>' });
  const field = (text: string) =>
    `<auto-sync-start name="sequence:${source.id}:listing:x"></auto-sync-start>${text}<auto-sync-end name="sequence:${source.id}:listing:x"></auto-sync-end>`;
  const { listingDomContainer: listing } = services.sequences.addSequence({
    listing: `<p><strong>Ala</strong> ${field('Gly Ser')} Xyz</p>`,
  });
  expect(convertSequenceCodes(listing, 'SINGLE')).toBe(true);
  expect(listing.html.replaceAll(':unsynced', '')).toBe(`<p><strong>A</strong> ${field('G S')} Xyz</p>`);
  convertSequenceSpacing(listing, false);
  expect(listing.html.replaceAll(':unsynced', '')).toBe(`<p><strong>A</strong>${field('GS')}Xyz</p>`);
  convertSequenceSpacing(listing, true);
  expect(listing.html.replaceAll(':unsynced', '')).toBe(`<p><strong>A</strong> ${field('G S')} Xyz</p>`);
  expect(convertSequenceCodes(listing, 'TRIPLE')).toBe(true);
  expect(listing.html.replaceAll(':unsynced', '')).toBe(`<p><strong>Ala</strong> ${field('Gly Ser')} Xyz</p>`);
});
