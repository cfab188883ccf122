import { expect, test } from 'vitest';
import { SheetCanvas } from '../canvas/sheet-canvas.ts';
import { GraphObserver } from './graph-observer.ts';

const options = { ui: true };

function observe() {
  const canvas = new SheetCanvas();
  const [box, other] = [canvas.addElement({ position: { x: 1, y: 1 } }), canvas.addElement({})];
  const link = canvas.addLink({ source: { id: box.id }, target: { id: other.id }, vertices: [{ x: 5, y: 5 }] });
  const names = new Map<unknown, string>([
    [box, 'box'],
    [other, 'other'],
    [link, 'link'],
  ]);
  const steps: string[] = [];
  const observer = new GraphObserver(canvas.graph, {
    onChanged: (snapshots) =>
      steps.push(snapshots.map(({ object, prop, value }) => `${names.get(object)}.${prop}=${JSON.stringify(value)}`).join(' ')),
    onLinkAdded: () => steps.push('added'),
  });
  const drag = (batch: string, change: () => void) => {
    canvas.graph.startBatch(batch, options);
    change();
    canvas.graph.stopBatch(batch, options);
  };
  return { canvas, box: box.model, other: other.model, link: link.model, steps, observer, drag };
}

test('a drag is one step with what it changed, however many moves and batches it has', () => {
  const { box, other, link, steps, drag } = observe();
  drag('selection-translate', () => {
    for (const x of [10, 20]) drag('selection-translate', () => box.set('position', { x, y: 1 }, options));
    other.set({ position: { x: 7, y: 7 }, partNumber: '102' } as object, options);
    link.set('vertices', [{ x: 9, y: 9 }], options);
  });
  expect(steps).toEqual(['box.position={"x":1,"y":1} other.position={"x":0,"y":0} link.vertices=[{"x":5,"y":5}]']);
});

test('what is dropped where it was, or changed by the program, is no step', () => {
  const { box, link, steps, observer, drag } = observe();
  drag('pointer', () => [5, 1].forEach((x) => box.set('position', { x, y: 1 }, options)));
  drag('inspector', () => link.set('vertices', [], options));
  link.set('vertices', [{ x: 1, y: 1 }]);
  observer.destroy();
  drag('pointer', () => box.set('position', { x: 9, y: 9 }, options));
  expect(steps).toEqual([]);
});

test('an end or bend of a link that the user changes outside of any batch is a step', () => {
  const { link, steps } = observe();
  link.set('target', { x: 3, y: 4 }, options);
  expect(steps).toEqual([expect.stringMatching(/^link.target={"id"/)]);
});

test('a link drawn out of an element is added in one step; taken back, it leaves none', () => {
  const { canvas, steps, drag } = observe();
  const draw = (isKept: boolean) =>
    drag('halo', () => {
      const link = canvas.addLink({ source: { x: 0, y: 0 } });
      link.model.set('target', { x: 5, y: 5 }, options);
      if (!isKept) link.model.remove();
    });
  draw(true);
  draw(false);
  expect(steps).toEqual(['added']);
});
