import { expect, test } from 'vitest';
import { editorFeatureConfigs, sectionFeatureConfigs } from '../feature-sets.ts';
import { makeSleepingTexts } from '../testing/make-sleeping-texts.ts';
import { show } from '../testing/notation.ts';
import { makeSources } from '../testing/synced-sources.ts';
import { offering, taggable } from '../testing/text-taggable.ts';

const looks = (html: string) => html.replace(/ (data-list-item-id="\w+"|contenteditable="true")/g, '');
const mark = (kind: string, name: string, text: string) =>
  `<${kind}-start name="${name}"></${kind}-start>${text}<${kind}-end name="${name}"></${kind}-end>`;
const tag = '<span data-role="tag" id="x" data-type="term" data-value="wheel" data-rendering="default">wheel</span>';
const claims = [
  '<p>A coupling comprising:</p><p class="claim-level-2">a <strong>valve</strong>; and</p><ol><li>one</li><li>two</li></ol>',
  `<p>an ${mark('suggestion', 'deletion:s1:ann', 'annular')}${mark('suggestion', 'insertion:s2:ann', 'oval')} ${mark('comment', 'c1', 'seal')}</p>`,
];
const sections = [
  '<h2>FIELD</h2><p data-is-numbered="true">H<sub>2</sub>O <img data-src-hash="h1"></p><p data-do-not-number="true">x</p>',
  `<p data-is-numbered="true">a ${mark('auto-sync', 'term:t1:definition:u1:unsynced', 'round part')} and a ${tag}</p>`,
  '<p data-is-numbered="true">one<suggestion-start name="deletion:s2:ann"></suggestion-start></p>' +
    '<p data-is-numbered="true"><suggestion-end name="deletion:s2:ann"></suggestion-end>two</p>',
  '<p data-is-numbered="true">x</p><figure class="table"><table><tbody><tr><td>a</td><td>b</td></tr></tbody></table></figure>',
];

test.each([
  ['claim', editorFeatureConfigs.claim, claims],
  ['section', sectionFeatureConfigs.description, sections],
])('a %s reads and looks the same asleep and awake, and is not changed by waking', async (_kind, features, samples) => {
  const { texts } = await makeSleepingTexts(features, samples);
  for (const [index, text] of texts.entries()) {
    const html = samples[index]!;
    let changes = 0;
    text.on('change', () => changes++);
    const picture = looks(
      text
        .draw()
        .map((node) => (node as Element).outerHTML)
        .join(''),
    );
    const asleep = text.content.html;
    const editor = await text.wake();
    expect([asleep, text.content.html]).toEqual([html, html]);
    expect(looks(editor.sourceElement.innerHTML)).toBe(picture);
    await text.sleep();
    expect([text.content.html, text.editor, editor.state, changes]).toEqual([html, undefined, 'destroyed', 0]);
  }
});

test('tags follow their objects before and after, and changes are told', async () => {
  const wheel = taggable('wheel');
  const { hidden, texts: both } = await makeSleepingTexts(editorFeatureConfigs.claim, [`<p>a ${tag}</p>`, '<p>b</p>'], offering([wheel]));
  const text = both[0]!;
  const heard: unknown[] = [];
  for (const each of both) each.on('change', (flags) => heard.push([each === text, flags]));
  wheel.text = 'drum';
  hidden.execute('updateTags');
  const waking = text.wake();
  wheel.text = 'roller';
  hidden.execute('updateTags'); // while the editor is being made
  const editor = await waking;
  const texts = () => text.content.tags.map(({ structure }) => structure[0]!.text);
  expect([texts(), heard]).toEqual([
    ['roller'],
    [
      [true, {}],
      [true, {}],
    ],
  ]);
  text.content.withChangeFlags({ noDirty: true }, () => text.content.remapTags({ wheel: 'gone' }, [wheel]));
  expect([text.content.tags[0]!.tagData.value, heard.length, heard.at(-1)]).toEqual(['gone', 3, [true, { noDirty: true }]]);
  expect(await text.wake()).toBe(editor);
});

test('while changes are tracked, a renewed tag is a change of its own text', async () => {
  const wheel = taggable('wheel');
  const { hidden, texts, suggestions } = await makeSleepingTexts(
    sectionFeatureConfigs.description,
    ['<p>a</p>', `<p>the ${tag} turns</p>`],
    offering([wheel]),
  );
  hidden.execute('trackChanges');
  wheel.text = 'drum';
  hidden.execute('updateTags');
  expect(suggestions.map(({ type, locator }) => [type, locator])).toEqual([
    ['deletion', { path: 'claims/1.html' }],
    ['insertion', { path: 'claims/1.html' }],
  ]);
  const editor = await texts[1]!.wake();
  expect(show(editor)).toBe('the {wheel}[drum] turns');
  editor.execute('discardAllSuggestions');
  expect(show(editor)).toBe('the wheel turns');
});

test('copies of a definition follow it', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' } });
  const { hidden, texts } = await makeSleepingTexts(
    sectionFeatureConfigs.description,
    ['<p>b</p>', `<p>a ${mark('auto-sync', 'term:T:definition:u1', 'one')} b</p>`],
    sources,
  );
  sources.terms.T = '<p>two</p>';
  hidden.execute('updateReferenceFields', 'T', 'definition');
  expect(texts.map(({ content }) => content.richText)).toEqual(['b', 'a two b']);
});

test('a text that is destroyed while it wakes leaves no editor behind', async () => {
  const { texts } = await makeSleepingTexts(editorFeatureConfigs.claim, ['<p>a</p>']);
  const waking = texts[0]!.wake();
  await texts[0]!.destroy();
  expect((await waking).state).toBe('destroyed');
});
