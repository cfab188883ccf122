import { expect, test } from 'vitest';
import { makePackage, p } from '../../docx-library/testing/make-docx.ts';
import { loadTemplate } from '../testing/open-package.ts';
import { checkTemplate, sampleFields } from './check-template.ts';

test('our own templates have no faults, and their sections read as in a response', async () => {
  const { basicFields, faults, sections } = await checkTemplate(await loadTemplate('template-1'), sampleFields);
  expect(faults).toEqual([]);
  expect(basicFields.find(({ instruction }) => instruction.includes('firstInventor'))?.value).toBe('Sam Sample');
  expect(sections.some(({ html }) => html.includes('§103'))).toBe(true);
});

test('what its author misspelled is told, with the place', async () => {
  const field = (instruction: string) => `<w:fldSimple w:instr="${instruction}"/>`;
  const bookmark = (id: number, name: string) => `<w:bookmarkStart w:id="${id}" w:name="${name}"/>${p('x')}<w:bookmarkEnd w:id="${id}"/>`;
  const fields = ['MERGEFIELD filingDate \\@ M/D/YY', 'PAGEREF nowhere', 'PAGEREF claims', 'MERGEFIELD claim.number'].map(field).join('');
  const template = await makePackage(
    bookmark(1, 'claims') + bookmark(2, 'clams') + bookmark(3, 'issueList_a_999') + `<w:p>${fields}</w:p>`,
  );
  const { faults } = await checkTemplate(template, sampleFields);
  expect(faults.filter((fault) => !fault.startsWith('Missing'))).toEqual([
    'Unusual date format: MERGEFIELD filingDate \\@ M/D/YY',
    'Page reference to a bookmark that is not there: PAGEREF nowhere',
    'Issue bookmark without its section: issueList_a_999',
    'Unknown bookmark: clams',
  ]);
  await expect(checkTemplate(new Uint8Array([1]), sampleFields)).rejects.toThrow();
});
