import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { FindOnCanvasState } from './find-on-canvas.ts';
import { openSheetPage } from './testing/open-sheet-page.ts';
import { partsPanelPartIdAttr, partsPanelPartSeriesIdAttr, sheetsPanelSheetIdAttr } from './ui-controller.ts';

setupPage();

test('a panel begins at the active figure, stays where the user left it, and begins anew with the next figure', async () => {
  const { page, figures, address } = await openSheetPage(2);
  const { uiController: ui } = page;
  const [first, second] = figures;
  ui.shownPanelTab = 'sheets';
  expect([address.tab, ui.panelsScrollState.sheets]).toEqual(['sheets', `#${sheetsPanelSheetIdAttr(first!.sheet)}`]);
  ui.panelsScrollState.sheets = 120;
  ui.shownPanelTab = 'sheets';
  expect(ui.panelsScrollState.sheets).toBe(120);
  ui.activeFigure = second!;
  expect([ui.panelsScrollState.sheets, ui.sheetSelectionManager.selectedItems]).toEqual([undefined, [second!.sheet]]);
  ui.shownPanelTab = 'parts';
  expect(ui.panelsScrollState.parts).toBe(`#${partsPanelPartSeriesIdAttr(second!.partSeries!)}`);
});

test('parts that are to be seen are shown among all parts, in the panel or by an event to it', async () => {
  const { page, figures, services, address } = await openSheetPage(2);
  const { uiController: ui } = page;
  const cells = figures.map((figure) => figure.addElement());
  const [one, two] = cells.map((cell) => services.drawings.partForCell(cell)!);
  ui.selectedPartsFilter = ui.partsFilters.unplaced;
  expect(ui.filteredParts).toEqual([]);
  const heard: unknown[] = [];
  ui.on('scrollToParts', (parts) => heard.push(parts));
  ui.scrollToParts([two!]);
  expect([address.tab, ui.panelsScrollState.parts, ui.filteredParts, heard]).toEqual([
    'parts',
    `#${partsPanelPartIdAttr(two!)}`,
    [one, two],
    [],
  ]);
  ui.scrollToParts([one!, two!]);
  expect(heard).toEqual([[one, two]]);
});

test('the search goes through the figures in order, around the end, and follows what is deleted', async () => {
  const { page, figures, services } = await openSheetPage(3);
  const { uiController: ui } = page;
  const part = figures[0]!.partSeries!.createPart();
  part.name = 'Spring';
  const cells = [2, 0].map((index) => Object.assign(figures[index]!.addElement({}, { addToPart: false }), { partId: part.id }));
  const state = new FindOnCanvasState(services, ui, []);
  const place = () => [state.resultNumber, state.resultCells.length, figures.indexOf(ui.activeFigure)];
  expect(place()).toEqual([0, 0, 0]);
  state.search('no, spr');
  const places = [place()];
  for (const step of [state.skipToNextResult, state.skipToNextResult, state.skipToPrevResult]) {
    step();
    places.push(place());
  }
  expect(places).toEqual([
    [1, 2, 0],
    [2, 2, 2],
    [1, 2, 0],
    [2, 2, 2],
  ]);
  figures[2]!.deleteCell(cells[0]!);
  expect(place()).toEqual([0, 1, 2]);
  part.delete();
  expect(state.resultCells).toEqual([]);
});
