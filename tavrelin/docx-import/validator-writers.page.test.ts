import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { checkAntecedents } from '../docx-library/treebank/check-antecedents.ts';
import { checkPartNames } from '../docx-library/treebank/check-part-names.ts';
import { QvZipFlex } from './qv-zip-flex.ts';

function open(claim: string, description = '') {
  const archive = new ZipArchive();
  const sections = [
    { path: 'spec/d.html', title: 'Description', options: {} },
    { proxyType: 'claims', id: '1', title: 'Claims', options: {} },
  ];
  archive.file('spec/index.json', JSON.stringify({ sections }));
  archive.file('spec/d.html', description);
  archive.file('claims/index.json', JSON.stringify({ claims: [{ filename: 'a.html' }] }));
  archive.file('claims/a.html', claim);
  return new QvZipFlex(archive);
}
const readComments = async (zip: QvZipFlex) =>
  (await zip.getCommentThreads()).map(({ context, comments: [first] }) => [
    first!.author.name,
    (context as { value: string }).value,
    first!.content.replace(/<a .*?>/g, '<a>'),
  ]);

test('findings become comments of a stored document, with links to other words', async () => {
  const zip = open(
    '<p>A latch comprising a spring and</p><p>a bolt that must hold a spring, wherein the knob turns.</p>',
    '<p data-is-numbered="true">The <b>housing</b> 12 holds the bolt 14. The housing 12 is closed.</p><ul><li>The widget 12 turns.<ul><li>It must turn.</li></ul></li></ul><p>A lid 16 and a cap 16.</p>',
  );
  const [claims, specification] = [await zip.getClaimsetTreebank(), await zip.getSpecTreebank()];
  await checkAntecedents(claims);
  checkPartNames(specification);
  const commenter = await zip.getCommenter();
  for (const treebank of [claims, specification]) await commenter.insertComments(treebank);
  expect(await (await zip.getProfanitizer()).insertComments()).toBe(null);
  await (await zip.getProfanitizer()).insertComments({ name: 'Mine', list: 'must' });
  expect(await readComments(zip)).toEqual([
    ['Antecedent Basis', 'a spring', 'This term is already introduced. See <a>claim 1 ¶1</a>.'],
    ['Antecedent Basis', 'the knob', "Can't find an introduction of this term."],
    ['Inconsistent Part Name', 'The widget 12', 'Elsewhere the sign 12 stands for another part. See <a>[0001]</a>.'],
    ['Inconsistent Part Name', 'a cap 16', 'Elsewhere the sign 16 stands for another part. See <a>"A lid 16"</a>.'],
    ['Patent Profanity', 'must', '&#34;must&#34; appears in the list &#34;Mine&#34;.'],
    ['Patent Profanity', 'must', '&#34;must&#34; appears in the list &#34;Mine&#34;.'],
  ]);
  expect(() => claims.parseSourceId('claims/a.html:x', 0)).toThrow('Invalid claimSourceId: claims/a.html:x');
});

test('fixes become suggestions of a stored document, which can be read with and without them', async () => {
  const zip = open('<p>A latch comprising the spring, wherein a spring is of steel.</p>');
  const treebank = await zip.getClaimsetTreebank();
  await checkAntecedents(treebank, { makeSuggestions: true });
  const suggester = zip.getSuggester();
  await suggester.insertSuggestions(treebank);
  expect([await suggester.getOriginalText('claims/a.html'), await suggester.getSuggestedText('claims/a.html')]).toEqual([
    ['A latch comprising the spring, wherein a spring is of steel.'],
    ['A latch comprising a spring, wherein the spring is of steel.'],
  ]);
});
