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
  const widthOf = () => Math.round(parseFloat(editor.editing.view.document.getRoot()!.getStyle('width')!));
  expect([widthOf(), header.editing.view.document.getRoot()!.getStyle('min-height')]).toEqual([624, '75.6px']);
  editor.plugins.get('PageDimensions').isLandscape = true;
  expect(widthOf()).toBe(971);
  styles.margins.top += 150;
  expect(widthOf()).toBe(961);
  caseData.isPageSizeA4 = false;
  expect(widthOf()).toBe(895);
});

test('in review mode every editor tracks changes, also one that is made later', async () => {
  const { services } = await openDocument();
  const { editorsManager, caseData } = services;
  const isTracking = () => editorsManager.editors.map(({ commands }) => commands.get('trackChanges')?.value);
  const [early] = [await editorsManager.createDocumentEditor(editorFeatureConfigs.claim)];
  early.execute('trackChanges');
  caseData.isInReviewMode = true;
  await editorsManager.createDocumentEditor(editorFeatureConfigs.claim);
  const names = await editorsManager.createOffscreenEditor(tagProcessingFeatureConfigs.term);
  expect(new Set(isTracking())).toEqual(new Set([true, undefined]));
  caseData.isInReviewMode = false;
  expect(new Set(isTracking())).toEqual(new Set([false, undefined]));

  const { length } = editorsManager.editors;
  await names.destroy();
  expect(editorsManager.editors).toHaveLength(length - 1);
});

test('without its document it makes no editor', async () => {
  const manager = new EditorsManager();
  await expect(manager.createDocumentEditor(description)).rejects.toThrow('Editors manager not configured');
  await manager.destroy();
});
