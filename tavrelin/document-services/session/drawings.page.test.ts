/*
 * Builds documents with a given number of figures per sheet, changes them through the drawings
 * service, and compares numbers, parts, texts and stored files with what is expected. Numbers are
 * written as short strings, so one line shows the order of sheets, figures and groups at once.
 * Figure and part numbers are right as soon as a call returns, whereas references inside texts
 * follow in a later turn and are read after settle. Tests about storage write to an in-memory
 * filesystem and open a second document from its contents.
 */
import { expect, test, vi } from 'vitest';
import { a4Portrait } from '../../drawings/cells/page-metrics.ts';
import type { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import { copySheetsToFilesystem } from '../../drawings/figures/sheet-copies.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { openDocument, readFiles } from './testing/open-document.ts';

/**
 * A timer runs after the promise callbacks already waiting, which gives texts the chance to take
 * over new numbers.
 */
const settle = () => new Promise((done) => setTimeout(done));

/** Sheets apart by "|", each with the numbers of its figures. */
const show = ({ sheets }: DrawingsService) =>
  sheets.map(({ figures }) => figures.map(({ fullNumber }) => fullNumber).join(' ')).join(' | ');

/** As many figures on each sheet as its digit says. */
async function openWithFigures(counts: string) {
  // For example, '12' makes two sheets, the first with one figure and the second with two, shown
  // as "1 | 2 3".
  const { services, files } = await openDocument();
  const { drawings, parts } = services;
  for (const count of counts) {
    const sheet = drawings.addSheet();
    // It counts what the sheet already holds instead of adding a fixed number, so a figure that
    // comes with a new sheet is included.
    while (sheet.figures.length < Number(count)) sheet.addFigure();
  }
  // The index is looked up at each call, so after a move or deletion it can mean another figure.
  // Tests that follow one figure keep the object itself.
  const figure = (index: number) => drawings.figures[index]!;
  // Each series stands between bars, so one without parts leaves a gap, as in "102 |  | 302".
  const showParts = () => parts.seriesList.map((series) => series.parts.map(({ fullNumber }) => fullNumber).join(' ')).join(' | ');
  return { services, files, drawings, figure, showParts };
}

test('figures are numbered by their place, and the text and the parts follow', async () => {
  const { drawings, figure, showParts } = await openWithFigures('12');
  const [first, second, third] = drawings.figures;
  first!.addElement();
  third!.addElement();
  expect([show(drawings), showParts()]).toEqual(['1 | 2 3', '102 |  | 302']);

  // Grouped figures share one series of parts: the empty series of figure 2 disappears, and 302
  // becomes 202.
  third!.groupWithPrevious();
  expect([show(drawings), third!.groupLabel, showParts()]).toEqual(['1 | 2A 2B', 'FIGS. 2A-2B', '102 | 202']);
  await settle();
  expect(third!.briefDescription).toContain('>FIG. 2B</span> illustrates');

  const [a, b] = drawings.sheetGroups;
  drawings.reorderSheetGroups([b!, a!]);
  // The part numbers read as before but have changed places: the part of the figure that was 1 is
  // now 202.
  expect([show(drawings), showParts(), figure(2)]).toEqual(['1A 1B | 2', '102 | 202', first]);
  // The list has the right length but names one group twice and leaves the other out, so a check
  // of the length alone would not do.
  expect(() => drawings.reorderSheetGroups([a!, a!])).toThrow('each existing sheet group exactly once');

  third!.ungroup();
  second!.delete();
  expect([show(drawings), showParts(), drawings.figures]).toEqual(['1 | 2', '102 | 202', [third, first]]);
  // This was the only figure on its sheet, and the sheet goes with it: no bar is left.
  third!.delete();
  expect([show(drawings), showParts()]).toEqual(['1', '102']);
});

test('a new figure within a group belongs to it', async () => {
  const { drawings, figure } = await openWithFigures('12');
  // The figure is the first on its sheet, so the group now spans both sheets, which makes them one
  // sheet group.
  figure(1).groupWithPrevious();
  expect([show(drawings), drawings.sheetGroups.length]).toEqual(['1A | 1B 2', 1]);
  // Index 0 lies between 1A and the old 1B, so the new figure joins as 1B. Index 2 lies behind the
  // last of the group, so that one stands alone as 2.
  drawings.sheets[1]!.addFigure({ index: 0 });
  drawings.sheets[1]!.addFigure({ index: 2 });
  expect(show(drawings)).toBe('1A | 1B 1C 2 3');
  figure(0).delete();
  // The group has lost its first figure. The next one takes over as its root, and a root refers to
  // no other.
  expect([show(drawings), figure(0).element.rootFigureId]).toEqual(['1A 1B 2 3', undefined]);
});

test('a figure moves with its drawing, but never into a group', async () => {
  const { drawings, figure } = await openWithFigures('13');
  const [moving, first, second, last] = drawings.figures;
  second!.groupWithPrevious();
  moving!.addElement({ label: 'x' });
  const { sheet } = first!;
  expect(show(drawings)).toBe('1 | 2A 2B 3');
  // The second argument is the figure to land behind. Behind 2A would be between 2A and 2B, hence
  // the error, while behind the last figure is allowed.
  expect(() => moving!.moveTo(sheet, first)).toThrow('Invalid position to move figure');
  moving!.moveTo(sheet, last);
  expect([show(drawings), figure(3) === moving, sheet.nonFigureCells.map(({ label }) => label)]).toEqual(['1A 1B 2 3', true, ['x']]);
  const newSheet = moving!.moveToNewSheet();
  // The new sheet comes before the one that the figure left, and the drawn element has moved
  // along.
  expect([show(drawings), newSheet.nonFigureCells.length, drawings.sheets[0]]).toEqual(['1 | 2A 2B 3', 1, newSheet]);
});

test('a reference to several figures follows them', async () => {
  const { drawings, figure } = await openWithFigures('1111');
  const { 2: described } = drawings.figures;
  // The ids are given out of order on purpose: the text must still list the figures by number, as
  // "1-2 and 4".
  const value = [3, 1, 0].map((index) => figure(index).id).join(',');
  const read = async () => (await settle(), described!.detailedDescription.replace(/<[^>]+>/g, ''));
  // The "9" is outdated text that has to be replaced.
  described!.detailedDescription = `<p>See <span data-role="tag" data-type="figure" data-value="${value}">FIGS. 9</span>.</p>`;
  drawings.setTaggablesDirty();
  expect(await read()).toBe('See FIGS. 1-2 and 4.');
  figure(1).groupWithPrevious();
  expect(await read()).toBe('See FIGS. 1A-1B and 3.');
  // The higher index is deleted first, so that index 1 still means the intended figure.
  figure(3).delete();
  figure(1).delete();
  expect(await read()).toBe('See FIG. 1.');
  figure(0).delete();
  // None of the figures referred to is left, so the reference keeps its last text instead of
  // becoming empty.
  expect(await read()).toBe('See FIG. 1.');
});

test('what is stored opens as it was, and only what changed is written again', async () => {
  const { services, files, figure } = await openWithFigures('12');
  figure(0).addElement({ label: '<p>a <b>label</b></p>' });
  figure(1).detailedDescription = '<p>text</p>';
  services.write(files);
  const stored = await readFiles(files);
  const copy = await openDocument(stored);
  const onDirty = vi.fn();
  copy.services.on('dirty', onDirty);
  // Delayed updates must have run before the check, or a change caused by mere opening would go
  // unnoticed.
  await settle();
  copy.services.write(copy.files);
  expect([await readFiles(copy.files), onDirty.mock.calls.length]).toEqual([stored, 0]);

  const { drawings } = copy.services;
  // This write sets the state against which the next incremental one is compared.
  copy.services.write(copy.files, { incremental: true });
  drawings.figures[2]!.briefDescription = '<p>new</p>';
  drawings.figures[0]!.elements[0]!.label = 'other';
  const createFile = vi.spyOn(copy.files, 'createFile');
  drawings.writeToFilesystem(copy.files, { incremental: true });
  // The label is stored in its sheet's entry and the brief description in a file of its own. Both
  // lists are sorted, as the order of writing does not matter.
  expect(createFile.mock.calls.flat().sort()).toEqual(
    [drawings.figures[2]!.briefDescriptionPath, drawings.sheets[0]!.indexPath, 'drawings/index.json'].sort(),
  );
});

test('what another window drew is taken over by the sheets and figures that are there', async () => {
  const { services, files, drawings, figure } = await openWithFigures('21');
  services.write(files);
  const here = (await openDocument(await readFiles(files))).services;
  const [sheet, gone] = here.drawings.sheets;
  const [first, second] = here.drawings.figures;
  const onGone = vi.fn();
  gone!.on('syncDestroy', onGone);

  figure(0).addElement({ label: 'drawn' });
  figure(1).detailedDescription = '<p>written</p>';
  // It is the only figure on the second sheet, so that sheet disappears too, which is what onGone
  // waits for.
  figure(2).delete();
  // The new figure takes number 1. What was figure 1 becomes 2, so the part drawn on it is 202.
  drawings.sheets[0]!.addFigure({ index: 0 });
  services.write(files);
  await here.reload(files);
  expect([show(here.drawings), here.drawings.sheets, here.drawings.figures.slice(1)]).toEqual(['1 2 3', [sheet], [first, second]]);
  expect([first!.elements[0]!.partNumber, second!.detailedDescription]).toEqual(['202', expect.stringContaining('written')]);
  expect(onGone).toHaveBeenCalledOnce();

  // selected here and changed there, an element stays selected
  const [element] = first!.elements;
  first!.sheet.paper.selectElements([element!]);
  // The index is 1 because of the figure inserted in front: this is the counterpart of first.
  const [drawn] = figure(1).elements;
  Object.assign(drawn!, { position: { x: 70, y: 80 }, label: 'moved', isLocked: true });
  services.write(files);
  await here.reload(files);
  expect([first!.elements[0], first!.sheet.paper.selectedCells]).toEqual([element, [element]]);
  expect([element!.position, element!.label, first!.sheet.domContainersForCell(element!)[0]!.richText]).toEqual([
    { x: 70, y: 80 },
    'moved',
    'moved',
  ]);
  // An attribute that is removed has to travel as well as one that is set, so the whole graphs are
  // compared.
  drawn!.isLocked = undefined;
  services.write(files);
  await here.reload(files);
  expect(first!.sheet.graphJson).toEqual(figure(1).sheet.graphJson);
});

test('drawings of another document come with their groups and parts', async () => {
  const { services, files, drawings, figure } = await openWithFigures('11');
  figure(1).groupWithPrevious();
  figure(0).addElement({ label: 'x' }).descriptivePartID = services.parts.parts[0]!.id;
  services.write(files);
  // The document takes in its own files, so the ids in them are already in use. The copies need
  // new ones, or they would share parts with the originals.
  await services.merge(files);
  expect([show(drawings), services.parts.parts.map(({ fullNumber }) => fullNumber)]).toEqual(['1A | 1B | 2A | 2B', ['102', '202']]);
  const [copy] = figure(2).elements;
  const part = services.parts.parts[1]!;
  expect(copy).toMatchObject({ partId: part.id, partNumber: '202' });
  expect(figure(2).briefDescription).toContain('>FIG. 2A</span>');
});

test('a sheet is empty until something is drawn or described', async () => {
  const { drawings, figure } = await openWithFigures('1');
  const [sheet] = drawings.sheets;
  expect(sheet!.isEmpty).toBe(true);
  figure(0).addElement();
  expect(sheet!.isEmpty).toBe(false);
  figure(0).deleteCells(figure(0).cells);
  // All cells were passed, yet one remains: a figure without content still has a cell, which does
  // not count as something drawn.
  expect([sheet!.isEmpty, figure(0).cells.length]).toEqual([true, 1]);
  figure(0).briefDescription = '<p>It shows a lever.</p>';
  expect(sheet!.isEmpty).toBe(false);
});

test('on narrower paper, every sheet keeps its drawing on the page', async () => {
  const { services, drawings, figure } = await openWithFigures('11');
  const size = { width: 60, height: 40 };
  // With a width of 60, the element ends exactly at the right edge of the canvas, so narrower
  // paper would cut it off.
  for (const index of [0, 1]) figure(index).addElement({ size, position: { x: figure(index).canvas.width - 60, y: 9 } });
  services.caseData.isPageSizeA4 = true;
  const right = a4Portrait.clientSize.width - 60;
  // The sheets adapt some time after the page size is set, so the positions are polled.
  await vi.waitFor(() => expect(drawings.figures.map(({ elements }) => elements[0]!.position.x)).toEqual([right, right]));
});

test('the picture of a figure shows that figure alone', async () => {
  const { figure } = await openWithFigures('2');
  for (const index of [0, 1]) figure(index).addElement({ position: { x: 100, y: 300 * index }, size: { width: 200, height: 100 } });
  const svg = figure(0).getSvg();
  const shown = new Set(Array.from(svg.querySelectorAll('[figure-id]'), (node) => node.getAttribute('figure-id')));
  expect([shown, svg.querySelector('.sheet-number')]).toEqual([new Set([figure(0).id]), null]);
  // The element begins at x = 100, so the picture must leave at least 20 to its left.
  expect(svg.viewBox.baseVal.x).toBeLessThanOrEqual(80);
  expect(figure(0).sheet.getSvg().viewBox.baseVal.width).toBeCloseTo(figure(0).canvas.width);
});

test('copied sheets take their group, their parts and those of others that they show', async () => {
  const { services, drawings, figure, showParts } = await openWithFigures('111');
  figure(1).groupWithPrevious();
  const [lever, gear] = [0, 2].map((index) => figure(index).addElement());
  // It shows the gear's part without creating one, which makes that part external to the group of
  // figures 1A and 1B.
  figure(1).addElement({}, { addToPart: false }).partId = gear!.partId;
  const before = showParts();

  const copy = async (ignoreExternalParts: boolean) => {
    const target = new MemoryFilesystem();
    // Only the sheet of 1B is named, but the sheet of 1A must come along, since a group cannot be
    // copied in halves.
    copySheetsToFilesystem(services, [drawings.sheets[1]!], target, { ignoreExternalParts });
    const { drawings: copied, parts } = (await openDocument(await readFiles(target))).services;
    return [show(copied), parts.parts.map(({ id }) => id)];
  };
  expect(await copy(true)).toEqual(['1A | 1B', [lever!.partId]]);
  expect(await copy(false)).toEqual(['1A | 1B', [lever!.partId, gear!.partId]]);
  expect(showParts()).toBe(before);
});

test('the description of a copied sheet leaves the original its comments and tracked changes', async () => {
  const { services, figure } = await openWithFigures('1');
  const mark = (kind: string, name: string, text: string) =>
    `<${kind}-start name="${name}"></${kind}-start>${text}<${kind}-end name="${name}"></${kind}-end>`;
  const html = `<p data-is-numbered="true">A ${mark('comment', 'c', 'seal')}${mark('suggestion', 'deletion:d:ann', ' ring')}.</p>`;
  figure(0).detailedDescription = html;
  const copies = new MemoryFilesystem();
  copySheetsToFilesystem(services, services.drawings.sheets, copies);
  await services.merge(copies, { skipTagging: true });
  const { files } = await openDocument();
  services.write(files);
  const { drawings } = (await openDocument(await readFiles(files))).services;
  // The copy has lost the comment's markers but kept its text, and the suggested deletion has been
  // carried out, so " ring" is gone.
  expect(drawings.figures.map(({ detailedDescription }) => detailedDescription)).toEqual([html, '<p data-is-numbered="true">A seal.</p>']);
});

test.each(['', '{"isLandscape": fal'])(
  'a damaged sheet (%j) opens with an empty figure and is never lost; repaired, it is back with its texts',
  async (text) => {
    const { services, files, drawings, figure } = await openWithFigures('12');
    figure(0).detailedDescription = '<p>A lever.</p>';
    services.write(files);
    const stored = await readFiles(files);
    const path = drawings.sheets[0]!.indexPath;
    const { services: opened, files: disk } = await openDocument({ ...stored, [path]: text });
    expect(show(opened.drawings)).toBe('1 | 2 3');
    // Turning the page is not drawing on it, so the damaged text must still be left in place.
    opened.drawings.sheets[0]!.setLandscape(true);
    opened.write(disk, { incremental: true });
    expect(await disk.getFile(path)!.getText()).toBe(text);
    const { files: copy } = await openDocument();
    // A complete write into another filesystem has to carry the damaged text too, not just leave
    // it alone.
    opened.write(copy);
    expect(await copy.getFile(path)!.getText()).toBe(text);

    disk.createFile(path).setJson(stored[path]);
    const { services: repaired } = await openDocument(await readFiles(disk));
    expect(repaired.drawings.figures[0]!.detailedDescription).toContain('A lever.');

    // drawn on, it is kept beside the new sheet, and so are its texts
    opened.drawings.figures[0]!.addElement();
    // The second write must not take the new sheet for the damaged one, nor remove what the first
    // has set aside.
    for (let times = 0; times < 2; times++) opened.write(disk, { incremental: true });
    expect(await disk.getFile(path)!.getText()).toContain('"cells"');
    expect(await disk.getFile(path.replace('sheets', 'damaged'))?.getText()).toBe(text);
    expect(await disk.getFile(figure(0).detailedDescriptionPath)?.getText()).toContain('A lever.');
  },
);
