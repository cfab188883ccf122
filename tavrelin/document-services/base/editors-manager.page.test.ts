/*
 * Opens documents in a real page, since the tests need computed styles, live commands and idle
 * time, and checks the editors that the manager makes. Most tests change a setting on the
 * document's services and then look at editors that already exist. The last one builds a manager
 * by itself to show what it does before `configure`.
 */
import { expect, test } from 'vitest';
import { editorFeatureConfigs, sectionFeatureConfigs, tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import { openDocument } from '../session/testing/open-document.ts';
import { EditorsManager } from './editors-manager.ts';

const { description } = sectionFeatureConfigs;

test('editors are as wide as the text on the paper, also when it is turned or its margins change', async () => {
  const { services } = await openDocument({ 'casedata.json': { isPageSizeA4: true } });
  const { editorsManager, styles, caseData } = services;
  const editor = await editorsManager.createDocumentEditor(description);
  const header = await editorsManager.createDocumentEditor(description, { pageDimensions: { updateHeight: 'header' } });
  // Read straight after each change without waiting, so the width has to follow synchronously.
  const widthOf = () => Math.round(parseFloat(editor.editing.view.document.getRoot()!.getStyle('width')!));
  expect([widthOf(), header.editing.view.document.getRoot()!.getStyle('min-height')]).toEqual([624, '75.6px']);
  editor.plugins.get('PageDimensions').isLandscape = true;
  expect(widthOf()).toBe(971);
  // On turned paper the top margin takes from the width: 150 more makes 971 into 961, so 15 units
  // are one pixel.
  styles.margins.top += 150;
  expect(widthOf()).toBe(961);
  caseData.isPageSizeA4 = false;
  expect(widthOf()).toBe(895);
});

test('the title page is as tall while its text sleeps, so that the page does not jump when it wakes', async () => {
  const { services } = await openDocument();
  const { text } = services.spec.titleSection.fields[0]!;
  const { leastHeight } = text;
  // Keeps the comparison below from passing with a height of next to nothing.
  expect(leastHeight).toBeGreaterThan(700);
  expect((await text.wake()).editing.view.document.getRoot()!.getStyle('min-height')).toBe(`${leastHeight}px`);
});

test('in review mode every editor tracks changes, also one that is made later', async () => {
  const { services } = await openDocument();
  const { editorsManager, caseData } = services;
  // Editors without the command give undefined, which is why both expected sets contain it.
  const isTracking = () => editorsManager.editors.map(({ commands }) => commands.get('trackChanges')?.value);
  const [early] = [await editorsManager.createDocumentEditor(editorFeatureConfigs.claim)];
  // Tracking is already on here when review mode starts. The command is a toggle, so running it
  // without looking at its value would switch this editor off.
  early.execute('trackChanges');
  caseData.isInReviewMode = true;
  await editorsManager.createDocumentEditor(editorFeatureConfigs.claim);
  const names = await editorsManager.createOffscreenEditor(tagProcessingFeatureConfigs.term);
  expect(new Set(isTracking())).toEqual(new Set([true, undefined]));
  caseData.isInReviewMode = false;
  expect(new Set(isTracking())).toEqual(new Set([false, undefined]));

  const { length } = editorsManager.editors;
  await names.destroy();
  // A destroyed editor takes itself off the manager's list.
  expect(editorsManager.editors).toHaveLength(length - 1);
});

test('a text gets an editor that was made ahead, and nothing of the text before it', async () => {
  const { services } = await openDocument({
    'claims/index.json': { claims: [{ filename: 'a.html' }, { filename: 'b.html' }], numIndependent: 2 },
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p>A bolt.</p>',
  });
  const [first, second] = services.claims.claims;
  (await first!.body.wake()).execute('insertText', { text: 'x' });
  // Gives the page an idle moment, in which an editor can be made ahead for the second claim.
  await new Promise((idle) => requestIdleCallback(idle));
  const editor = await second!.body.wake();
  const { config, commands } = editor;
  expect([config.get('locator'), config.get('collaboration')!.channelId]).toEqual([{ path: 'claims/b.html' }, 'claims/b.html']);
  // The 'x' typed into the first claim must show neither in the undo history nor in the text of
  // the second.
  expect([commands.get('undo')!.isEnabled, second!.html]).toEqual([false, '<p>A bolt.</p>']);
  const offered = config.get('tagging')!.getTaggables!().flatMap(({ tagType, tagValue }) => (tagType === 'claim' ? tagValue : []));
  // The second claim is offered the first one as a tag, but not itself.
  expect(offered).toEqual([first!.id]);
});

test('without its document it makes no editor', async () => {
  const manager = new EditorsManager();
  // The method is async, so the error arrives as a rejection. Destroying works all the same, as it
  // needs no settings.
  await expect(manager.createDocumentEditor(description)).rejects.toThrow('Editors manager not configured');
  await manager.destroy();
});
