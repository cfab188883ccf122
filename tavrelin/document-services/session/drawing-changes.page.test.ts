import { expect, test } from 'vitest';
import { AddCellsOperation, trackDeleteCellsOperation } from '../../drawings/changes/add-delete-cells.ts';
import { trackCellChangeOperation, SetPartNameViaCellOperation } from '../../drawings/changes/cell-operations.ts';
import { trackAddCellToPartOperation, trackRemoveCellFromPartOperation } from '../../drawings/changes/cell-part-operations.ts';
import { trackChangeStencilOperation } from '../../drawings/changes/change-stencil.ts';
import { trackDeleteParts } from '../../drawings/changes/delete-parts.ts';
import { copyElementsToJson } from '../../drawings/changes/drawing-clipboard.ts';
import { recordDrags } from '../../drawings/changes/graph-observer.ts';
import { trackAddLinkedFlowchartElementOperation, trackAddStepOnSide } from '../../drawings/changes/linked-flowchart-element.ts';
import { mergeParts } from '../../drawings/changes/merge-parts.ts';
import { PartCollection, trackMoveParts } from '../../drawings/changes/move-parts.ts';
import { trackSetBySeriesNumberingOperation, trackSetManualNumberingOperation } from '../../drawings/changes/numbering-operations.ts';
import {
  AddPartsOperation,
  setPartNameAndPluralWithUndo,
  trackPartChangeOperation,
  trackSetPartIncrement,
} from '../../drawings/changes/part-operations.ts';
import { trackPasteCellsOperation } from '../../drawings/changes/paste-cells.ts';
import { trackSetLandscapeOperation } from '../../drawings/changes/set-landscape.ts';
import { SubnumberingHelper } from '../../drawings/changes/subnumbering.ts';
import type { Operation, UndoStack } from '../../drawings/changes/undo-stack.ts';
import type { ElementCell } from '../../drawings/cells/cell.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { ensureTerm } from '../references/ensure-reference.ts';
import type { ServicesManager } from './services-manager.ts';
import { openDocument, readFiles } from './testing/open-document.ts';
import { openDrawing } from './testing/open-drawing.ts';

/** What is stored of cells, parts and pages. An absent attribute is its default. */
const show = ({ drawings, parts }: ServicesManager) => ({
  sheets: drawings.sheets.map(({ isLandscape, graphJson }) => ({
    isLandscape,
    cells: graphJson.cells.map((cell) => ({ outsideNumbers: false, labelVAlign: 'center', labelHAlign: 'center', ...cell })),
  })),
  series: parts.seriesList.map((series) => ({
    ...series.toJSON(),
    parts: series.parts.map((part) => ({ id: part.id, ...part.toJSON() })),
  })),
});

/** The same numbers for the same seed. */
function makeRandom(seed: number) {
  const below = (limit: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  return { below, pick: <Item>(items: readonly Item[]): Item | undefined => items[below(items.length || 1)] };
}

type Step = (figure: Figure) => Operation | undefined;

/** All that the user can do to a figure and to parts, by chance. */
function stepsOf(services: ServicesManager, undoStack: UndoStack, { below, pick }: ReturnType<typeof makeRandom>): readonly Step[] {
  const { parts, drawings } = services;
  const point = () => ({ x: below(500), y: below(700) });
  const shapes = ['rectangle', 'ellipse', 'flowchartRectangle', 'decision', 'numberElement', 'textboxLabel'];
  const some = <Item>(items: readonly Item[]) => items.filter(() => !below(3));
  const addElement: Step = (figure) => {
    const cell = figure.addElement({ shape: pick(shapes)!, position: point(), size: { width: 90, height: 50 } });
    return new AddCellsOperation(figure, [{ cell, part: drawings.partForCell(cell) }]);
  };
  const addLink: Step = (figure) => {
    const [source, target] = [pick(figure.elements), pick(figure.elements)];
    if (!source || source === target) return undefined;
    const ends = { source: { id: source.id }, target: { id: target!.id } };
    return new AddCellsOperation(figure, [{ cell: figure.addLink({ ...ends, vertices: [point()] }, { addToPart: false }) }]);
  };
  return [
    addElement,
    addElement,
    addLink,
    (figure) => trackDeleteCellsOperation(figure, some(some(figure.nonFigureCells))),
    (figure) => trackCellChangeOperation(figure, figure.cells, ['z'], () => some(figure.cells).forEach((cell) => (cell.z = below(4)))),
    (figure) =>
      trackCellChangeOperation(figure, figure.elements, ['position', 'label'], () => {
        for (const element of some(figure.elements))
          Object.assign(element, { position: point(), label: pick([undefined, '', '<p>a</p>']) });
      }),
    (figure) => trackChangeStencilOperation(figure, some(figure.elements), pick(shapes)!),
    (figure) => {
      const step = pick(figure.elements.filter(({ shapeData }) => shapeData.isFlowChartStencil));
      return step && trackAddLinkedFlowchartElementOperation(figure, step, pick(['north', 'south', 'west', 'east'] as const)!);
    },
    (figure) => {
      const cell = pick(figure.elements);
      const part = cell && drawings.partForCell(cell);
      if (!cell) return undefined;
      return part ? trackRemoveCellFromPartOperation(figure, part, cell) : trackAddCellToPartOperation(figure, cell);
    },
    (figure) => {
      const copied = some(figure.elements).slice(0, 5);
      if (!copied.length) return undefined;
      return trackPasteCellsOperation(pick(drawings.figures)!, copyElementsToJson(figure, copied), {
        services,
        linkCellsToSource: !below(2),
      });
    },
    ({ sheet }) => trackSetLandscapeOperation(drawings.sheets, !sheet.isLandscape, !below(2)),
    ({ partSeries }) => {
      const first = partSeries!.hasFigurePart && partSeries!.parts.length ? 1 : 0;
      const index = first + below(partSeries!.parts.length + 1 - first);
      const part = partSeries!.createPart(index);
      if (index) part.isGroupedWithPrevious = !below(2);
      else if (partSeries!.numberingScheme === 'by-series') partSeries!.hasFigurePart = !below(2);
      return new AddPartsOperation(partSeries!, [part]);
    },
    () => {
      const deleted = some(some(parts.parts));
      return deleted.length ? trackDeleteParts(services, deleted) : undefined;
    },
    ({ partSeries }) => {
      const moved = some(parts.parts);
      const after = pick([null, ...partSeries!.parts.filter((part) => !moved.includes(part))])!;
      if (!moved.length || !new PartCollection(services, moved).canMoveTo(partSeries!, after)) return undefined;
      return trackMoveParts(services, moved, partSeries!, after);
    },
    () =>
      setPartNameAndPluralWithUndo(some(parts.parts), (part) =>
        Object.assign(part, { name: `<p>${below(9)}</p>`, customPlural: pick([undefined, '<p>s</p>']) }),
      ),
    (figure) => {
      const cell = pick(figure.elements.filter(({ hasPart }) => hasPart));
      const part = cell && drawings.partForCell(cell);
      const oldName = part?.name;
      if (!part) return undefined;
      part.name = '<p>lever</p>';
      return new SetPartNameViaCellOperation(figure, part, cell, oldName!, part.name);
    },
    ({ partSeries }) => {
      const name = partSeries!.numberingScheme === 'manual' ? 'manualNumber' : 'increment';
      const change = (part: object) =>
        Object.assign(part, name === 'increment' ? { increment: 1 + below(5) } : { manualNumber: `${below(900)}` });
      return trackPartChangeOperation(partSeries!.parts, [name], () => some(partSeries!.parts).forEach(change));
    },
    ({ partSeries }) => {
      const [first] = partSeries!.parts;
      if (!first || partSeries!.numberingScheme === 'manual') return undefined;
      return trackSetPartIncrement(first, () => (partSeries!.hasFigurePart = !partSeries!.hasFigurePart));
    },
    () => trackSetManualNumberingOperation(some(parts.seriesList)),
    () => trackSetBySeriesNumberingOperation(some(parts.seriesList)),
    () => {
      const part = pick(parts.parts);
      const helper = part && new SubnumberingHelper(part, services, undoStack);
      if (helper?.ungroupOperation) helper.ungroupOperation.execute();
      else if (helper?.canToggleSubNumbering) helper.setNumberingMode('subnumbered');
      return undefined;
    },
  ];
}

/** A long run, once in a while: 5,000 steps take some minutes. */
const runs = [{ seed: 1, count: 150, every: 1 }];

test.for(runs)('whatever is done, undoing all gives back the beginning and redoing all the end', async ({ seed, count, every }) => {
  const { services, undoStack, figures } = await openDrawing(2);
  figures[0]!.sheet.addFigure();
  const random = makeRandom(seed);
  const steps = stepsOf(services, undoStack, random);
  const states = new Map([[0, show(services)]]);
  while (undoStack.undoStack.length < count) {
    const operation = random.pick(steps)!(random.pick(services.drawings.figures)!);
    if (operation) undoStack.add(operation);
    const { length } = undoStack.undoStack;
    if (!(length % every) && !states.has(length)) states.set(length, show(services));
  }
  const check = () => {
    const state = states.get(undoStack.undoStack.length);
    if (state) expect(show(services), `after step ${undoStack.undoStack.length}`).toEqual(state);
  };
  for (let index = 0; index < count; index++) {
    undoStack.undo();
    check();
  }
  expect(undoStack.canUndo).toBe(false);
  for (let index = 0; index < count; index++) {
    undoStack.redo();
    check();
  }
  expect([undoStack.canRedo, undoStack.undoStack.length]).toEqual([false, count]);
});

test.for([2, 3, 5])('what changes beside the steps leaves no cell without its part, and no part twice', async (seed) => {
  const { services, undoStack } = await openDrawing(2);
  const { drawings, parts } = services;
  const random = makeRandom(seed);
  const steps = stepsOf(services, undoStack, random);
  const mergeTwo = () => {
    const [part, into] = [random.pick(parts.parts), random.pick(parts.parts)];
    if (part && into && part !== into) mergeParts(services, [part], into);
  };
  const others: readonly ((figure: Figure) => unknown)[] = [
    (figure) => figure.previousFigure && figure.figureGroup.length === 1 && figure.groupWithPrevious(),
    (figure) => drawings.figures.length > 2 && figure.delete(),
    () => drawings.addSheet(),
    mergeTwo,
    () => undoStack.undo(),
  ];
  const check = () => {
    const lost = drawings.cells.filter(({ partId }) => partId && !parts.findPartById(partId));
    expect([lost, new Set(parts.parts.map(({ id }) => id)).size]).toEqual([[], parts.parts.length]);
  };
  for (let count = 0; count < 200; count++) {
    const figure = random.pick(drawings.figures)!;
    const operation = random.below(6) ? random.pick(steps)!(figure) : void random.pick(others)!(figure);
    if (operation) undoStack.add(operation);
    check();
  }
  for (const [can, move] of [
    ['canUndo', 'undo'],
    ['canRedo', 'redo'],
  ] as const)
    while (undoStack[can]) {
      undoStack[move]();
      check();
    }
});

test('steps can be undone after another window has written, and leave alone what changed there', async () => {
  const { services, files, undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const [a, b] = ['a', 'b'].map((partName) => figure!.addElement({ shape: 'decision' }, { partName }));
  undoStack.add(trackChangeStencilOperation(figure!, [a!], 'rectangle')!);
  const labels = [a!, b!].map((cell) => trackCellChangeOperation(figure!, [cell], ['label'], () => (cell.label = '<p>old</p>')));
  for (const operation of labels) undoStack.add(operation!);
  undoStack.add(trackDeleteParts(services, services.parts.parts.slice(1)));
  services.write(files);

  const other = (await openDocument(await readFiles(files))).services;
  const [there] = other.drawings.figures;
  there!.elements.find(({ id }) => id === b!.id)!.label = '<p>new</p>';
  there!.addElement({}, { partName: 'c' });
  other.write(files);
  await services.reload(files);

  while (undoStack.canUndo) undoStack.undo();
  const shown = figure!.elements.map((cell) => `${cell.shape} ${cell.label} ${services.drawings.partForCell(cell)?.reference}`);
  expect(shown).toEqual(['decision undefined a 102', 'decision <p>new</p> b 104', 'rectangle undefined c 106']);
});

test('a new name can be undone after its words have become a term', async () => {
  const { services, undoStack, figures } = await openDrawing();
  const cell = figures[0]!.addElement({}, { partName: 'lever' });
  const part = services.drawings.partForCell(cell)!;
  undoStack.add(setPartNameAndPluralWithUndo([part], () => (part.name = 'cam gear'))!);
  undoStack.add(trackCellChangeOperation(figures[0]!, [cell], ['label'], () => (cell.label = '<p>a cam</p>'))!);
  await ensureTerm('cam', services);
  for (const text of [part.name, cell.label]) expect(text).toContain('data-type="term"');
  undoStack.undo();
  undoStack.undo();
  expect([part.name, cell.label]).toEqual(['<p>lever</p>', undefined]);
});

test('bends of links between moved elements move along, and come back with undo', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const size = { width: 100, height: 30 };
  const [first, second, third] = [100, 150, 220].map((y) =>
    figure!.addElement({ shape: 'flowchartRectangle', position: { x: 100, y }, size }),
  );
  const link = (from: ElementCell, to: ElementCell, y: number) =>
    figure!.addLink({ source: { id: from.id }, target: { id: to.id }, vertices: [{ x: 110, y }] }, { addToPart: false });
  const bends = [link(first!, second!, 140), link(second!, third!, 200)].map((cell) => () => cell.vertices![0]!.y);
  const show = () => bends.map((bend) => Math.round(bend()));
  undoStack.add(trackAddLinkedFlowchartElementOperation(figure!, first!, 'south'));
  const way = Math.round(second!.position.y) - 150;
  expect([way > 0, show()]).toEqual([true, [140, 200 + way]]);
  undoStack.undo();
  expect([second!.position.y, show()]).toEqual([150, [140, 200]]);
});

test('a step added above another stands between it and the one before', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const [first, second] = ['read', 'write'].map((label, index) =>
    figure!.addElement({ shape: 'flowchartRectangle', label, position: { x: 100, y: 100 + 55 * index } }),
  );
  figure!.addLink({ source: { id: first!.id }, target: { id: second!.id } }, { addToPart: false });
  const show = () => {
    const steps = figure!.elements.toSorted((a, b) => a.position.y - b.position.y);
    const placeOf = (id: string | undefined) => steps.findIndex((step) => step.id === id);
    const links = figure!.links.map(({ source, target }) => `${placeOf(source?.id)}-${placeOf(target?.id)}`);
    return [steps.map(({ label }) => label), links.sort().join()];
  };
  undoStack.add(trackAddStepOnSide(figure!, second!, 'north'));
  expect(show()).toEqual([['read', '', 'write'], '0-1,1-2']);
  undoStack.undo();
  undoStack.add(trackAddStepOnSide(figure!, first!, 'north'));
  expect(show()).toEqual([['', 'read', 'write'], '1-0,1-2']);
});

test('steps stay on the page when another one comes between them', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const { height } = figure!.canvas;
  const steps = [0, 1, 2, 3].map((place) =>
    figure!.addElement({
      shape: 'flowchartRectangle',
      position: { x: 100, y: 100 + (place * (height - 200)) / 3 },
      size: { width: 200, height: 80 },
    }),
  );
  for (const [index, step] of steps.slice(1).entries())
    figure!.addLink({ source: { id: steps[index]!.id }, target: { id: step.id } }, { addToPart: false });
  const places = () => steps.map(({ position }) => Math.round(position.y));
  const before = places();
  for (let count = 0; count < 6; count++) undoStack.add(trackAddLinkedFlowchartElementOperation(figure!, steps[2]!, 'south'));
  const after = places();
  expect(after).toEqual(after.toSorted((a, b) => a - b));
  expect(after.at(-1)! + 80).toBeLessThanOrEqual(figure!.element.position.y + 1);
  for (let count = 0; count < 6; count++) undoStack.undo();
  expect(places()).toEqual(before);
});

test('steps beside a centred one become as narrow as the page has room', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const { width } = figure!.canvas;
  const source = figure!.addElement({
    shape: 'flowchartRectangle',
    position: { x: width / 2 - 113, y: 100 },
    size: { width: 226, height: 40 },
  });
  const row = () => figure!.elements.filter(({ shape }) => shape === 'flowchartRectangle').sort((a, b) => a.position.x - b.position.x);
  for (const direction of ['east', 'east', 'west'] as const)
    undoStack.add(trackAddLinkedFlowchartElementOperation(figure!, source, direction));
  const edges = row().flatMap(({ position: { x }, size }) => [x, x + size.width]);
  expect(edges).toHaveLength(8);
  expect([0, ...edges, width + 1]).toEqual([0, ...edges, width + 1].toSorted((a, b) => a - b));
  for (let count = 0; count < 3; count++) undoStack.undo();
  expect(row().map(({ size }) => size.width)).toEqual([226]);
});

test('a drag and a link drawn out of an element are steps', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const [cell, other] = [figure!.addElement(), figure!.addElement()];
  const observer = recordDrags(undoStack, figure!);
  const { graph } = figure!.canvas;
  const drag = (name: string, change: () => void) => {
    graph.startBatch(name, { ui: true });
    change();
    graph.stopBatch(name, { ui: true });
  };
  drag('pointer', () => cell.translate(30, 40));
  drag('halo', () => figure!.addLink({ source: { id: cell.id }, target: { id: other.id } }, { addToPart: false }));
  const show = () => [cell.position, figure!.links.length];
  const states = [show()];
  for (const action of ['undo', 'undo', 'redo', 'redo'] as const) {
    undoStack[action]();
    states.push(show());
  }
  const [start, end] = [
    { x: 0, y: 0 },
    { x: 30, y: 40 },
  ];
  expect(states).toEqual([
    [end, 1],
    [end, 0],
    [start, 0],
    [end, 0],
    [end, 1],
  ]);
  observer.destroy();
});
