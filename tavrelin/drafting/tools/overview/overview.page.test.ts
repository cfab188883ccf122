import { click, find, findAll, waitFor, waitUntil } from '@ember/test-helpers';
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import statement from '../../../../bundle-assets/word-templates/default-ids-document.docx?url';
import { predictionPaths } from '../../../../lib/service-interfaces/examination-statistics.ts';
import { accessibilityFindings } from '../../../../tests/accessibility.ts';
import { fakeShell } from '../../../../tests/fake-bridge.ts';
import { fakeDocument } from '../../../../tests/fake-document.ts';
import { fakeServer } from '../../../../tests/fake-server.ts';
import { setupWindow, visit } from '../../../../tests/page.ts';

setupWindow();

const press = (name: string, index = 0) =>
  click(findAll('button').filter((button) => (button.getAttribute('aria-label') ?? button.textContent.trim()) === name)[index]!);
const summary = () => find('h1')!.textContent.trim().replaceAll(/\s+/g, ' ');
const checks = () => findAll('.zq-list .zq-item').map(({ textContent }) => textContent.trim().replaceAll(/\s+/g, ' '));

test('an application is proofread, and its findings are commented, corrected and left alone', async () => {
  await page.viewport(1440, 900);
  const files = fakeDocument({
    'spec/index.json': JSON.stringify({
      sections: [
        { featureConfigName: 'default', path: 'spec/a.html', title: 'Description', options: {} },
        { proxyType: 'claims', title: 'Claims', options: {}, id: 'claims' },
      ],
    }),
    'spec/a.html':
      "<p>The bracket 10 has an arm 12 and must be made of steel. A lever 12 turns the CPU. The CPU is cold. See the lid 14'. See the cap 14'.</p>",
    'claims/index.json': JSON.stringify({ claims: [{ filename: 'a.html' }] }),
    'claims/a.html':
      '<p>A bracket comprising:</p><p>a hinge, and</p><p>an arm , wherein the lever turns the arm and the lever is of steel</p>',
  });
  fakeShell.answers.getProfanityLists = () => [{ name: 'Mine', list: 'must' }];
  await visit('/application/authoring/invention/tools/overview');
  for (const box of findAll('.zq-check input')) if (!(box as HTMLInputElement).checked) await click(box);
  await press('Review File');
  await waitUntil(() => summary().endsWith('Issues') && !find('.zq-spinner'), { timeout: 20_000 });
  expect(checks()).toEqual([
    'Antecedent Basis 1',
    'Claim Support 1',
    'Formality 3',
    'Part Name Consistency 1',
    'Acronyms 1',
    'Patent Profanity 1',
    'Predictive Analytics',
  ]);
  expect(summary()).toBe('8 Total Issues');
  expect(await accessibilityFindings()).toEqual([]);

  await press('Add comment');
  await press('Ignore', 1);
  await press('Accept');
  await waitFor('[aria-label="Comment added"]');
  expect(fakeShell.callsOf('sendToDocumentWindow')).toEqual([
    ['scroll-to-editor-range', expect.objectContaining({ path: 'claims/a.html' })],
  ]);
  expect(checks().slice(0, 3)).toEqual(['Antecedent Basis 1', 'Claim Support 0', 'Formality 2']);
  await waitUntil(() => files.get('claims/a.html')!.includes('comment-start'), { timeout: 20_000 });
  expect(files.get('claims/a.html')).toMatch(/an arm, wherein the <comment-start name="[\w-]+"><\/comment-start>lever<comment-end/);

  // one check alone, then two, then all again
  await press('View All Results');
  const tick = (index: number) => click(findAll('.zq-popover input')[index]!);
  await tick(5);
  expect([checks(), summary()]).toEqual([['Acronyms 1'], '1 Issue Shown']);
  await tick(1);
  expect(checks()).toEqual(['Antecedent Basis 1', 'Acronyms 1']);
  await tick(0);
  expect(checks()).toHaveLength(7);

  // another run finds the comment
  await press('Refresh Results');
  await waitFor('[aria-label="Comment added"]', { timeout: 20_000 });
  expect(findAll('[aria-label="Comment added"]')).toHaveLength(1);
});

test('an abstract that is too long is told, and commented like other findings', async () => {
  const files = fakeDocument({
    'spec/index.json': JSON.stringify({
      sections: [{ featureConfigName: 'default', path: 'spec/a.html', title: 'Abstract', options: { isAbstract: true } }],
    }),
    'spec/a.html': `<p>${'word '.repeat(151)}</p>`,
    'review/index.json': JSON.stringify({ validationOptions: { formalities: true } }),
  });
  await visit('/application/authoring/invention/tools/overview');
  await press('Review File');
  await waitUntil(() => summary() === '1 Total Issue', { timeout: 20_000 });
  expect(find('.zq-toolbar .zq-fault')!.textContent).toBe('Abstract Section Word Count: 151');
  await press('Add comment');
  await waitUntil(() => files.get('comments.json')?.includes('High abstract word count (151 words)'), { timeout: 20_000 });
  expect(files.get('spec/a.html')).toMatch(/^<p[^>]*><comment-start/);
});

test('what the server predicts is shown, and similar documents are disclosed', async () => {
  const template = new Uint8Array(await (await fetch(statement)).arrayBuffer());
  fakeDocument({
    'casedata.json': JSON.stringify({ docketNumber: '12-3' }),
    'review/index.json': JSON.stringify({ validationOptions: { predictiveAnalytics: true } }),
  });
  const document = { owner: 'Alder', title: 'Valve', uri: 'https://a.test/' };
  const at = (path: string) => `https://app.kelvo.test${path}`;
  fakeServer({
    [at(predictionPaths.artUnits)]: new Response('Broken', { status: 500 }),
    [at(predictionPaths.eligibility)]: { aliceScore: 83, words: ['stores'] },
    [at(predictionPaths.similarDocuments)]: [
      { ...document, displayNumber: 'US9876543B1', publicationDate: '03/04/2021' },
      { ...document, displayNumber: 'EP1234567A1', publicationDate: '' },
    ],
  });
  await visit('/application/authoring/invention/tools/overview');
  await press('Review File');
  await waitUntil(() => findAll('.zq-predictions .zq-link').length === 2 && find('.zq-predictions .zq-fault'), { timeout: 20_000 });
  expect(checks()).toEqual(['Predictive Analytics']);
  await press('Show information');
  await press('Show documents');
  expect(find('.zq-score')!.ariaLabel).toBe('Eligibility 83%');
  expect(await accessibilityFindings()).toEqual([]);
  await click('[data-open-external]');
  expect(fakeShell.opened).toEqual(['https://a.test/']);

  fakeShell.files['/resources/word-templates/default-ids-document.docx'] = template;
  fakeShell.answers.getResourcesDir = () => '/resources';
  fakeShell.answers.exportFileAs = () => '/a.docx';
  await press('Export IDS');
  await waitUntil(() => fakeShell.files['/a.docx'], { timeout: 20_000 });
  expect(fakeShell.callsOf('exportFileAs')).toEqual([['12-3 - IDS.docx']]);
  const text = new TextDecoder().decode(unzipSync(fakeShell.files['/a.docx'] as Uint8Array)['word/document.xml']);
  expect([text.includes('US-9876543-B1'), text.includes('03-04-2021'), text.includes('EP-')]).toEqual([true, true, false]);
  await waitUntil(() => find('.zq-toast-message')?.textContent.includes('1 document without a date of publication had to be left out.'));

  // a server that knows nothing, and one that answers something else
  fakeServer({ [at(predictionPaths.artUnits)]: [], [at(predictionPaths.eligibility)]: {}, [at(predictionPaths.similarDocuments)]: [] });
  await press('Refresh Results');
  await waitUntil(() => find('.zq-predictions')?.textContent.includes('No art unit data found.'), { timeout: 8000 });
  expect(findAll('.zq-predictions .zq-fault').map(({ textContent }) => textContent.trim())).toEqual(['The server did not answer.']);
  expect(find('.zq-predictions .zq-spinner')).toBe(null);
});

test('a list of words is edited where it is chosen, and stays the one of the document', async () => {
  const files = fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [{ featureConfigName: 'default', path: 'spec/a.html', title: '', options: {} }] }),
    'spec/a.html': '<p>It is obvious and must turn.</p>',
    'review/index.json': JSON.stringify({ validationOptions: { profanities: true, profanityList: 'must' } }),
  });
  fakeShell.answers.getProfanityLists = () => [
    { name: 'Short', list: 'all' },
    { name: 'Mine', list: 'must' },
  ];
  await visit('/application/authoring/invention/tools/overview');
  await press('Edit lists');
  await waitFor('.zq-dialog .rule, .zq-dialog .ck-content p', { timeout: 20_000 });
  expect(await accessibilityFindings()).toEqual([]);
  await userEvent.click(find('.zq-rules [contenteditable]')!.lastElementChild!);
  await userEvent.keyboard('{Control>}{End}{/Control}{Enter}obvious');
  await press('Done');
  await press('Review File');
  await waitUntil(() => summary() === '2 Total Issues', { timeout: 20_000 });
  expect(fakeShell.callsOf('setProfanityLists').at(-1)).toEqual([
    [
      { name: 'Short', list: 'all' },
      { name: 'Mine', list: 'must\r\nobvious' },
    ],
  ]);
  await waitUntil(() => files.get('review/index.json')!.includes('obvious'), { timeout: 20_000 });
});
