/*
 * Checks that the texts of a canvas follow its cells and write typed changes back to them. Each
 * test opens a new canvas with one figure label and one labelled cell, then changes cells or texts
 * and compares both sides. The texts are read anew through `htmls` each time, since they come and
 * go.
 */
import { expect, test, vi } from 'vitest';
import { tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { SheetCanvas } from '../canvas/sheet-canvas.ts';
import { SheetDomContainers } from './cell-dom-containers.ts';

async function open() {
  const canvas = new SheetCanvas();
  canvas.addFigureElement({ id: 'fig' } as object);
  const cell = canvas.addElement({ label: '<p>one</p>' });
  const texts = new SheetDomContainers(canvas, await makeEditor('', { features: tagProcessingFeatureConfigs.cellLabel }));
  return { canvas, cell, texts, htmls: () => texts.domContainers.map(({ html }) => html) };
}

test('a label and its text stay the same, whichever changes; only what is typed counts as a change', async () => {
  const { cell, texts } = await open();
  // The cell has no clauses here, so its label is the only text.
  const [text] = texts.domContainersForCell(cell);
  const onChange = vi.fn();
  text!.on('change', onChange);
  cell.label = '<p>two</p>';
  expect(text!.html).toBe('<p>two</p>');
  expect(onChange).toHaveBeenLastCalledWith({ noDirty: true, fromCell: true }, text);
  text!.html = '<p>three</p>';
  expect(cell.label).toBe('<p>three</p>');
  cell.label = undefined;
  expect(texts.domContainersForCell(cell)).toEqual([]);
  // An empty label still has a text; only an undefined one has none.
  cell.label = '';
  expect(texts.domContainersForCell(cell)).toHaveLength(1);
});

test('clauses keep their texts while others come and go', async () => {
  const { cell, texts, htmls } = await open();
  const clause = (id: string) => ({ id, html: `<p>${id}</p>`, type: 'wherein' }) as const;
  cell.descriptiveClauses = [clause('a'), clause('b')];
  // The label comes first and clause "a" second, so the third text is that of "b".
  const [, , b] = texts.domContainers;
  cell.descriptiveClauses = [clause('b')];
  expect(texts.domContainers[1]).toBe(b);
  b!.html = '<p>new</p>';
  expect(cell.descriptiveClauses).toEqual([{ ...clause('b'), html: '<p>new</p>' }]);
  expect(htmls()).toEqual(['<p>one</p>', '<p>new</p>']);
});

test('texts come and go with their cells', async () => {
  const { canvas, cell, texts, htmls } = await open();
  canvas.addLink({ label: 'of a link' });
  expect(htmls()).toHaveLength(2);
  cell.model.remove();
  // The link's text is still there at this point, and `renewAround` has to clear it along with
  // adding the new one.
  texts.renewAround(() => canvas.fromJSON({ cells: [{ id: 'x', type: 'qv.Element', label: 'reloaded' }], qvVersion: 14 }));
  expect(htmls()).toEqual(['<p>reloaded</p>']);
  texts.destroy();
  expect(htmls()).toEqual([]);
});
