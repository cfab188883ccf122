import { Marker } from 'ckeditor5';
import { expect, test, vi } from 'vitest';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { press } from '../testing/user.ts';
import { markersAt } from './markers-at.ts';

const mark = (name: string, text: string) =>
  `<suggestion-start name="${name}"></suggestion-start>${text}<suggestion-end name="${name}"></suggestion-end>`;

test('the markers of a paragraph are found wherever it goes, and those that reach over it', async () => {
  const editor = await makeEditor(`<p>${mark('deletion:1:ann', 'one')} two</p><p>three</p><p>four</p>`);
  const { model } = editor;
  const find = (part: string) => {
    select(editor, part);
    return markersAt(model, model.document.selection.getFirstRange()!, 'suggestion').map(({ name }) => name.split(':')[2]);
  };
  expect([find('^one'), find('^three')]).toEqual([['1'], []]);
  select(editor, 'o^ne');
  editor.execute('enter');
  expect([find('^ne'), find('ne two^'), find('o^')]).toEqual([['1'], ['1'], ['1']]);
  select(editor, 'tw^o|three|fo^ur');
  model.change((writer) =>
    writer.addMarker('suggestion:deletion:2:ann', {
      range: model.document.selection.getFirstRange()!,
      usingOperation: true,
      affectsData: true,
    }),
  );
  expect([find('^three'), find('four^'), find('o^').sort()]).toEqual([['2'], ['2'], ['1', '2']]);
  editor.execute('undo');
  expect(find('four^')).toEqual([]);
});

/** Else every letter takes longer in a long document. */
test('no letter reads the tracked changes of other paragraphs', async () => {
  const far = Array.from({ length: 40 }, (_, index) => `<p>the ${mark(`deletion:${index}:ann`, 'old')} one</p>`).join('');
  const editor = await makeEditor(`<p>${mark('deletion:near:ann', 'foo')} bar</p>${far}`, offering([taggable('widget')]));
  await press(editor, '{ArrowDown}');
  for (const isTracked of [false, true]) {
    if (isTracked) editor.execute('trackChanges');
    select(editor, 'bar^');
    await press(editor, ' x');
    const readers = new Set<string>();
    for (const method of ['getRange', 'getStart', 'getEnd'] as const) {
      const original = Marker.prototype[method] as () => never;
      vi.spyOn(Marker.prototype, method).mockImplementation(function (this: Marker) {
        const calls = new Error().stack!.split('\n').slice(1);
        const caller = calls.find((call) => !/page\.test|tinyspy|@vitest/.test(call)) ?? '';
        if (/:\d+:ann$/.test(this.name) && caller.includes('/tavrelin/')) readers.add(caller.trim());
        return original.call(this);
      });
    }
    await press(editor, 'widget y{Backspace}');
    vi.restoreAllMocks();
    expect([...readers]).toEqual([]);
  }
  expect(show(editor)).toContain('{foo} bar[ xwidget ] xwidget |');
});
