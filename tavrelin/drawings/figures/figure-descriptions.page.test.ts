/*
 * Checks figure descriptions against the services of a really opened document, with a small object
 * in place of the drawings service. `open` makes two part series and one figure that uses the
 * second, so a result of 1 can't come from a default of the first. The tests then follow the
 * changed mark through sleeping and waking, and a new part into its series.
 */
import { expect, test, vi } from 'vitest';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { FigureDescriptions, figureDescriptionInsertions } from './figure-descriptions.ts';

async function open() {
  const { services } = await openDocument();
  const series = [services.parts.createSeries(), services.parts.createSeries()];
  const figure = { briefDescriptionPath: 'drawings/f/brief-description.html', partSeries: series[1] };
  const setDirty = vi.fn();
  const drawings = { setDirty, figures: [figure], labelsManager: services.labelsManager, taggablesForFigureDescriptions: [] } as any;
  const descriptions = new FigureDescriptions(drawings, services.parts);
  await descriptions.initialize(services.editorsManager);
  return { descriptions, series, setDirty, insertions: figureDescriptionInsertions(services.parts, drawings) };
}

test('a description is written when someone changed it, asleep or awake, and not when it was loaded', async () => {
  const { descriptions, setDirty } = await open();
  const description = descriptions.create('drawings/f/brief-description.html', '<p>one</p>');
  description.withoutDirty(() => (description.html = '<p>reloaded</p>'));
  expect([description.isDirty, setDirty.mock.calls.length]).toEqual([false, 0]);
  // Waking moves the text into an editor. That must keep the reloaded words and not count as a
  // change.
  await description.text.wake();
  expect([description.html, description.isDirty]).toEqual([expect.stringContaining('reloaded'), false]);
  description.html = '<p>typed</p>';
  expect([description.isDirty, setDirty.mock.calls.length]).toEqual([true, 1]);
  await description.destroy();
});

test('a part made in a description joins the series of its figure and counts on as the last one there', async () => {
  const { series, insertions } = await open();
  series[1]!.createPart().increment = 10;
  const index = insertions.getCreatePartSeriesIndex!('drawings/f/brief-description.html');
  // The second path belongs to no figure, so there is no series to choose.
  expect([index, insertions.getCreatePartSeriesIndex!('spec/x.html')]).toEqual([1, undefined]);
  expect(insertions.createPart!(index!)).toBe(series[1]!.parts[1]);
  // The new part takes over the 10 of the part before it.
  expect(series[1]!.parts[1]!.increment).toBe(10);
});
