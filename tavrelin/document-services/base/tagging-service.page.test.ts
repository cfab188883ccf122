import { expect, test, vi } from 'vitest';
import { EventEmitter } from '../../common/event-emitter.ts';
import { setErrorReporter } from '../../common/report.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { taggable } from '../../editor/testing/text-taggable.ts';
import { TaggingService, type TagProvider } from './tagging-service.ts';

class Names extends EventEmitter<{ taggablesDirty: [] }> implements TagProvider {
  taggables: readonly Taggable[];
  constructor(...names: string[]) {
    super();
    this.taggables = names.map((name) => taggable(name));
  }
  getTaggables = () => this.taggables;
}
const settled = () => new Promise((next) => setTimeout(next));

test('objects are offered in the order of their providers, in one list that stays the same while they do', () => {
  const tagging = new TaggingService(() => []);
  const [parts, terms] = [new Names('valve', 'seal'), new Names('fluid')];
  tagging.registerTagProvider(parts);
  tagging.registerTagProvider(terms);
  tagging.registerTagProvider(parts);
  const all = tagging.tagRenderings;
  expect([all.map(({ matchingText }) => matchingText), tagging.tagRenderings === all]).toEqual([['valve', 'seal', 'fluid'], true]);
  tagging.unregisterTagProvider(parts);
  expect(tagging.tagRenderings).toEqual(terms.taggables);
});

test('names are found in all texts, and follow when their object is renamed', async () => {
  const names = new Names('valve');
  const getTaggables = () => names.taggables;
  const editors = await Promise.all(
    ['<p>A valve.</p>', '<p>No.</p>'].map((html) => makeEditor(html, { config: { tagging: { getTaggables } } })),
  );
  const tagging = new TaggingService(() => editors);
  tagging.registerTagProvider(names);
  await tagging.tagThings();
  expect(editors.map(({ plugins }) => plugins.get('TaggingEditing').tags.length)).toEqual([1, 0]);

  const { tagValue } = names.taggables[0]!;
  names.taggables = [taggable('gate', { tagValue })];
  names.fire('taggablesDirty');
  await settled();
  expect(editors[0]!.getData().replaceAll(/<[^>]*>/g, '')).toBe('A gate.');
});

test('hundreds of tags follow piece by piece, and all at once for whoever needs them', async () => {
  const names = new Names('valve');
  const editor = await makeEditor(`<p>${'A valve. '.repeat(100)}</p>`, { config: { tagging: { getTaggables: () => names.taggables } } });
  const tagging = new TaggingService(() => [editor]);
  tagging.registerTagProvider(names);
  await tagging.tagThings();
  const count = (word: string) =>
    editor
      .getData()
      .replaceAll(/<[^>]*>/g, '')
      .split(word).length - 1;
  const rename = (name: string) => (names.taggables = [taggable(name, { tagValue: names.taggables[0]!.tagValue })]);

  rename('gate');
  const steps = tagging.updateTagsInSteps();
  expect([count('gate'), count('valve')]).toEqual([25, 75]);
  editor.model.change((writer) => writer.insertText('Old. ', editor.model.document.getRoot()!.getChild(0) as never, 0));
  await steps;
  expect([count('gate'), count('valve'), count('Old.')]).toEqual([100, 0, 1]);

  rename('seal');
  void tagging.updateTagsInSteps();
  tagging.updateTags();
  expect([count('seal'), count('gate')]).toEqual([100, 0]);
});

test('names that keep changing each other are given up, and reported once', async () => {
  const reports: unknown[] = [];
  setErrorReporter({
    captureException: (error: unknown) => void reports.push(error),
    withScope: (run: (scope: object) => void) => run({}),
  } as never);
  const execute = vi.fn((name: string) => name === 'updateTags' || 0);
  const tagging = new TaggingService(() => [{ commands: new Map([['insertTag', {}]]), execute } as never]);
  expect([tagging.updateTags(), tagging.updateTags()]).toEqual([false, false]);
  const names = new Names();
  tagging.registerTagProvider(names);
  execute.mockClear();
  names.fire('taggablesDirty');
  names.fire('taggablesDirty');
  await settled();
  expect([execute.mock.calls.filter(([name]) => name === 'updateTags').length, reports.length]).toEqual([50, 1]);
  setErrorReporter(undefined);
});

test('an undo in a text leaves the names tagged that were found there meanwhile', async () => {
  const names = new Names('valve');
  const editor = await makeEditor('<p>A valve.</p>', { config: { tagging: { getTaggables: () => names.taggables } } });
  editor.model.change((writer) => writer.insertText('Old. ', editor.model.document.getRoot()!.getChild(0) as never, 0));
  const tagging = new TaggingService(() => [editor]);
  tagging.registerTagProvider(names);
  await tagging.tagThings();
  const tags = () => [editor.getData().replaceAll(/<[^>]*>/g, ''), editor.plugins.get('TaggingEditing').tags.length];
  expect(tags()).toEqual(['Old. A valve.', 1]);
  editor.execute('undo');
  expect(tags()).toEqual(['A valve.', 1]);
  editor.execute('redo');
  expect(tags()).toEqual(['Old. A valve.', 1]);
});
