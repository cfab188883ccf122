import { expect, test } from 'vitest';
import { tagProcessingFeatureConfigs } from '../feature-sets.ts';
import { RichTextContainer } from '../fields/rich-text-container.ts';
import { TaggableSet } from '../taggable.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { offering, taggable } from '../testing/text-taggable.ts';

test('hidden fields of one editor are tagged each by its own rule', async () => {
  const [widget, gear] = [taggable('widget'), taggable('gear')];
  const own = new Map<string, unknown>();
  const editor = await makeEditor('', {
    features: tagProcessingFeatureConfigs.term,
    ...offering([widget, gear], { tagProcessing: { canTag: (id, object) => own.get(id) !== object } }),
  });
  const [one, two] = [new RichTextContainer(editor), new RichTextContainer(editor)];
  own.set(one.id, widget);
  const changed: string[][] = [];
  editor.on('change:containers', (_event, ids) => changed.push(ids));
  const tagged = () => [one, two].map(({ tags }) => tags.map(({ tagData }) => tagData.value).join());

  one.html = 'a widget gear';
  two.html = '<p>widget</p>';
  expect([tagged(), changed]).toEqual([
    ['', ''],
    [[one.id], [two.id]],
  ]);
  const before = one.tags;
  editor.execute('findAndTagInAllContainers', TaggableSet.fromTaggables([widget, gear]));
  expect(tagged()).toEqual(['gear', 'widget']);
  const { tags } = one;
  widget.text = 'gadget';
  editor.execute('updateTags');
  expect([two.richText, one.tags === tags, before === tags]).toEqual(['gadget', true, false]);

  expect(editor.commands.get('undo')!.isEnabled).toBe(false);

  changed.length = 0;
  editor.model.change((writer) => {
    const range = writer.createRange(writer.createPositionAt(one.modelRoot, 0), writer.createPositionAt(two.modelRoot, 'end'));
    writer.addMarker('comment:x', { range, usingOperation: true, affectsData: true });
  });
  expect(changed).toEqual([[one.id]]);
  editor.editing.reconvertMarker('comment:x');
  two.html = '<p>gear</p>';
  expect(changed).toEqual([[one.id], [two.id]]);
  editor.execute('updateContainer', 'unknown', null);
  expect(editor.execute('getContainerHtml', 'unknown')).toBe(null);
});
