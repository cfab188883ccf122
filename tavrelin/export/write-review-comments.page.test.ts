import { expect, test } from 'vitest';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import { findFaults } from '../docx-library/testing/check-docx.ts';
import { makePackage, openDocx, p, r } from '../docx-library/testing/make-docx.ts';
import { showChanges } from './testing/show-changes.ts';
import { writeReviewCommentsToSourceDocx } from './write-review-comments.ts';

/** "(i" and "i)" stand for the ends of the reviewer's insertion, "d" for a deletion, "c" for a comment, "o" for an insertion of another. */
const kinds: Readonly<Record<string, 'insertion' | 'deletion'>> = { i: 'insertion', d: 'deletion', o: 'insertion' };

/** `owners`: for each paragraph of the review, the paragraph of the file. */
async function review(body: string, html: string, onLoss?: () => void, owners?: readonly number[]): Promise<string> {
  const sourceFile = await makePackage(body);
  const { services } = await openDocument(
    {
      'spec/index.json': { sections: [{ featureConfigName: 'default', path: 'spec/a.html', title: '', options: {} }] },
      'spec/a.html': html.replaceAll(/\((\w)|(\w)\)/g, (_, start?: string, end?: string) => mark((start ?? end)!, start ? 'start' : 'end')),
      'comments.json': {
        threads: [{ guid: 'c', locator: { path: 'spec/a.html' }, comments: [{ guid: '1', author: ann, timestamp: 0, content: 'Why?' }] }],
      },
      'suggestions.json': {
        suggestions: Object.entries(kinds).map(([guid, type]) => ({
          ...{ guid, type, locator: { path: 'spec/a.html' }, timestamp: 0, hasComments: false, attributes: {} },
          author: guid === 'o' ? { uuid: 'other', name: 'Bob' } : ann,
        })),
      },
    },
    { currentUser: { uuid: ann.uuid, fullName: ann.name } },
  );
  const decorated = await DecoratedDocx.make((await openDocx(sourceFile)).docx);
  const ids = decorated.getVisibleParagraphs().map((paragraph) => decorated.getParagraphId(paragraph)!);
  Object.assign(services.review, {
    sourceFile,
    docxParagraphMap: (owners?.map((owner) => ids[owner]!) ?? ids).map((ooxmlId, kvIndex) => ({
      ooxmlId,
      kvSectionPath: 'spec/a.html',
      kvIndex,
    })),
  });
  const written = new Uint8Array(await (await writeReviewCommentsToSourceDocx(services, onLoss))!.arrayBuffer());
  expect(await findFaults(written)).toEqual([]);
  return showChanges((await openDocx(written)).docx);
}
const ann = { uuid: 'ann', name: 'Ann' };
const mark = (id: string, end: string): string =>
  id === 'c' ? `<comment-${end} name="c"></comment-${end}>` : `<suggestion-${end} name="${kinds[id]}:${id}:x"></suggestion-${end}>`;

const bold = '<w:b/>';
test.each([
  ['words in the middle', p('Hello world.'), '<p>Hello(i bigi) (dworldd).</p>', 'Hello[A: big] {A:world}.'],
  [
    'a comment over several runs',
    p(r('Hello ') + r('wide', bold) + r(' world.')),
    '<p>He(cllo <b>wi</b>c)de world.</p>',
    'He<llo wi>de world.',
  ],
  [
    'a claim',
    p('CLAIMS') + p('1. A valve comprising a:b and a lever.'),
    '<p>CLAIMS</p><p>A valve comprising a:(i i)b and (da leverd).</p>',
    'CLAIMS¶1. A valve comprising a:[A: ]b and {A:a lever}.',
  ],
  [
    'new paragraphs in the middle of one',
    p('Hello world.') + p('Second.'),
    '<p>Hello(i big</p><p>new</p><p>endi) world.</p><p>Sec(condc).</p>',
    'Hello[A: big][A:¶][A:new][A:¶][A:end] world.¶Sec<ond>.',
  ],
  ['a new paragraph between two', p('One.') + p('Two.'), '<p>One.</p>(i<p>New.</p>i)<p>(dTwod).</p>', 'One.¶[A:New.][A:¶]{A:Two}.'],
  [
    'in the middle of what another has inserted',
    p(`<w:ins w:id="1" w:author="Bob" w:date="2024-03-05T10:00:00Z">${r('One two three.')}</w:ins>`),
    '<p>(oOne (ctwoc)(i newi) (dthreed).o)</p>',
    '[B:One <two]>[A: new][B: {A:three}.]',
  ],
  ['blanks that the review lacks', p('   One two.'), '<p>(cOnec) two.</p>', '   <One> two.'],
  ['what others wrote stays as it is', p('One two.'), '<p>One (otwoo)(i threei).</p>', 'One two[A: three].'],
  ['a number that the review lacks', p('[0012] One two.'), '<p>One (ctwoc).</p>', '[0012] One <two>.'],
  ['a picture that Word lacks', p('One two.'), '<p>MISSING DRAWINGOne (ctwoc).</p>', 'One <two>.'],
  [
    'the cell of a table',
    `<w:tbl><w:tblGrid><w:gridCol w:w="1"/></w:tblGrid><w:tr><w:tc>${p('a b')}</w:tc></w:tr></w:tbl>${p('c')}`,
    '<figure class="table"><table><tbody><tr><td><p>a (dbd)</p></td></tr></tbody></table></figure><p>(ccc)</p>',
    'a {A:b}¶<c>',
  ],
])('%s', async (_what, body, html, expected) => expect(await review(body, html)).toBe(expected));

test('a picture that the reviewer has inserted is not passed over in silence', async () => {
  let lost = 0;
  const image = '<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">';
  expect(await review(p('One two.'), `<p>One(i${image}i) two.</p>`, () => lost++)).toBe('One two.');
  expect(await review(p('One two'), `<p>One${image} two(i.i)</p>`, () => lost++)).toBe('One two[A:.]');
  expect(lost).toBe(1);
});

test('a comment in a text box stands where the text box hangs, and a change in it is told', async () => {
  let lost = 0;
  const box = `<w:r><w:pict><v:textbox xmlns:v="urn:schemas-microsoft-com:vml"><w:txbxContent>${p('Inner words.')}</w:txbxContent></v:textbox></w:pict></w:r>`;
  const body = p(`${r('One')}${box}${r(' two.')}`);
  expect(await review(body, '<p>One two.</p><p>Inner (cwordsc).</p>', () => lost++, [0, 0])).toBe('One<Inner words.¶> two.');
  expect(await review(body, '<p>One (dtwod).</p><p>Inner (cwordsc)(i andi).</p>', () => lost++, [0, 0])).toBe(
    'One<Inner words.¶> {A:two}.',
  );
  expect(lost).toBe(1);
});
