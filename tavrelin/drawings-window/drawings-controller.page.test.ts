import { getContext } from '@ember/test-helpers';
import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { DrawingsController } from './drawings-controller.ts';
import { DrawingsSheetController } from './sheet-controller.ts';

setupPage();

interface TestOwner {
  register(name: string, value: unknown, options?: { readonly instantiate: boolean }): void;
  lookup(name: string): unknown;
}

async function openWindow() {
  const { services } = await openDocument();
  const { owner } = getContext() as unknown as { owner: TestOwner };
  owner.register('controller:invention', { services }, { instantiate: false });
  owner.register('controller:invention.drawings', DrawingsController);
  owner.register('controller:invention.drawings.sheet', DrawingsSheetController);
  const frame = owner.lookup('controller:invention.drawings') as DrawingsController;
  const page = owner.lookup('controller:invention.drawings.sheet') as DrawingsSheetController;
  return { frame, page, drawings: services.drawings };
}

test('the question before sheets are deleted names what goes; afterwards the next figure is shown', async () => {
  const { frame, page, drawings } = await openWindow();
  const [one, two, three] = [1, 2, 3].map(() => drawings.addSheet());
  two!.addFigure();
  const textFor = (...sheets: Parameters<typeof frame.deleteSheets>[0]) => {
    frame.deleteSheets(sheets);
    return frame.modals.context.figuresText;
  };
  expect([textFor(one!), textFor(two!), textFor(one!, three!)]).toEqual([
    'FIG. 1 and its description',
    'FIG. 2, FIG. 3 and their descriptions',
    'FIG. 1, FIG. 4 and their descriptions',
  ]);
  page.uiController.activeFigure = two!.figures[1]!;
  frame.confirmDeleteSheets([two!]);
  expect([drawings.sheets, page.activeFigure, frame.modals.name]).toEqual([[one, three], three!.figures[0], undefined]);
  frame.confirmDeleteSheets([three!]);
  expect(page.activeFigure).toBe(one!.figures[0]);
  frame.confirmDeleteSheets([one!]);
  expect(page.activeFigure).toBeUndefined();
});

test('a duplicated sheet stands behind the last, with parts of its own', async () => {
  const { frame, drawings } = await openWindow();
  const [first, second] = [drawings.addSheet(), drawings.addSheet()];
  const cell = first.figures[0]!.addElement({}, { partName: 'lever' });
  const [copy, other] = await frame.duplicateSheets.perform([first]);
  expect([drawings.sheets, other]).toEqual([[first, second, copy], undefined]);
  const part = drawings.partForCell(copy!.figures[0]!.elements[0]!)!;
  expect([part.reference, part.id === cell.partId]).toEqual(['lever 302', false]);
});
