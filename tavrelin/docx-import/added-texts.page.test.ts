import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { makePackage, openDocx, p, r } from '../docx-library/testing/make-docx.ts';
import { qvZipFromDocxZip } from './docx-import.ts';
import type { QvZip } from './qv-zip.ts';

setupPage();

let id = 1;
const by = (author = 'Ann') => `w:id="${id++}" w:author="${author}" w:date="2026-12-01T10:00:00Z"`;
const inserted = (text: string) => `<w:ins ${by()}>${r(text)}</w:ins>`;
const deleted = (text: string) => `<w:del ${by()}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;
/** The break behind the paragraph is new. */
const newBreak = () => `<w:rPr><w:ins ${by()}/></w:rPr>`;
const cell = (...paragraphs: string[]) => `<w:tbl><w:tr><w:tc>${paragraphs.join('')}</w:tc></w:tr></w:tbl>`;

const open = async (...paragraphs: string[]) =>
  qvZipFromDocxZip(await openDocx(await makePackage(paragraphs.join(''))), {
    preserveExportAuthors: true,
    needsFigure: false,
    tagCreationOptions: { createAndTagTerms: false, createAndTagParts: false },
  });

/** One line for each paragraph: `{` and `}` are the ends of insertions, `<` and `>` those of deletions. */
async function read(zip: QvZip): Promise<string[]> {
  const lines: string[] = [];
  const paths = ['title.html', ...(await zip.getDocumentMap()).map(({ path }) => path)];
  for (const path of paths) {
    const body = (await zip.loadHtml(path)).body.cloneNode(true) as Element;
    for (const marker of body.querySelectorAll('suggestion, suggestion-start, suggestion-end')) {
      const isStart = marker.localName === 'suggestion-start' || marker.getAttribute('data-marker-end') === 'start';
      const isInsertion = /^insertion/.test(marker.getAttribute('suggestion-type') ?? marker.getAttribute('name') ?? '');
      marker.replaceWith(isInsertion ? (isStart ? '{' : '}') : isStart ? '<' : '>');
    }
    const texts = Array.from(body.querySelectorAll('p, h2, h3, h4'), (block) => block.textContent.replaceAll('\u00a0', ' '));
    lines.push(...texts.filter((text) => text.trim()).map((text) => (path.startsWith('claims/') ? `- ${text}` : text)));
  }
  return lines;
}

test('new paragraphs, new claims, new breaks and a changed title of a reviewed file come as changes to their places', async () => {
  const title = '<w:pStyle w:val="KelvoTitle"/>';
  const { qvZip: target } = await open(
    p('COUPLING WITH PARTS', title),
    p('BACKGROUND'),
    p('Seals leak quickly.'),
    p('Some valves never open at all.'),
    p('Filters hold back the dirt.'),
    cell(p('Oil')),
    p('The end is near.'),
    p('CLAIMS'),
    p('1. A coupling comprising a seal.'),
    p('2. A pump.'),
    p('3. A pump that is deleted soon.'),
    p('4. An old pipe.'),
  );
  const [{ path }] = (await target.getDocumentMap()) as [{ path: string }];
  const { body } = await target.loadHtml(path);
  body.children[1]!.textContent = 'All seals leak very quickly.';
  body.children[2]!.before(Object.assign(document.createElement('p'), { textContent: 'The user wrote this meanwhile.' }));

  const { qvZip: reviewed, annotations } = await open(
    p(`${deleted('COUPLING')}${inserted('SEAL')}${r(' WITH PARTS')}`, title),
    p('BACKGROUND'),
    p(r('Seals leak quickly.'), newBreak()),
    p(inserted('As claim 1 says, they age.'), newBreak()),
    p(inserted('Nobody knows why: CO') + `<w:ins ${by()}>${r('2', '<w:vertAlign w:val="subscript"/>')}</w:ins>`),
    p(inserted('Valves are worse.'), newBreak()),
    p('Some valves never open at all.'),
    p(r('Filters hold '), newBreak()),
    p('back the dirt.'),
    cell(p('Oil', newBreak()), p(inserted('Water'))),
    p('The end is near.', newBreak()),
    p(inserted('SUMMARY'), newBreak()),
    p(inserted('A seal of rubber is proposed.')),
    p('CLAIMS'),
    p(r('1. A coupling comprising a seal.'), newBreak()),
    p(inserted('2. The coupling of claim 1, wherein the seal is of rubber.')),
    p('3. A pump.'),
    p(deleted('4. A pump that is deleted soon.')),
    p(deleted('5. An old pipe.') + inserted('5. A new pipe of steel.')),
  );
  const result = await target.mergeRevisions(reviewed, annotations);
  expect(result.skipped).toEqual([]);
  expect(await read(target)).toEqual([
    '<COUPLING>{SEAL} WITH PARTS',
    'BACKGROUND',
    'All seals leak very quickly.{',
    'As claim 1 says, they age.',
    'Nobody knows why: CO2}',
    '{Valves are worse.',
    '}The user wrote this meanwhile.',
    'Some valves never open at all.',
    'Filters hold {',
    '}back the dirt.',
    'Oil{',
    'Water}',
    'The end is near.{',
    'SUMMARY',
    'A seal of rubber is proposed.}',
    'CLAIMS',
    '- A coupling comprising a seal.',
    '- {The coupling of claim 1, wherein the seal is of rubber.}',
    '- A pump.',
    '- <A pump that is deleted soon.>',
    '- <An old pipe.>{A new pipe of steel.}',
  ]);
  expect(body.querySelector('sub')?.textContent).toBe('2');
  const claims = (await target.getClaimPaths()).map(({ guid }) => guid);
  const references = await Promise.all(
    [path, `claims/${claims[1]}.html`].map(async (entry) =>
      (await target.loadHtml(entry)).querySelector('[data-type="claim"]')?.getAttribute('data-value'),
    ),
  );
  expect(references).toEqual([claims[0], claims[0]]);
  await target.updateZipObj(); // the next file has the same changes
  const again = await target.countMergeableRevisions(reviewed, annotations);
  expect(again).toEqual({ comments: 0, suggestions: 0 });
});
