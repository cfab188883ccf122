/*
 * Checks that mentions of parts in texts follow the parts themselves: their names, merging and
 * number style. The helper puts the same text into two editors, so each test can change a part and
 * then see whether both texts show the new wording.
 */
import { expect, test } from 'vitest';
import { mergeParts } from '../../drawings/changes/merge-parts.ts';
import { editorFeatureConfigs } from '../../editor/feature-sets.ts';
import { show } from '../../editor/testing/notation.ts';
import { tagHtml } from '../base/tag-rendering.ts';
import { openDocument } from './testing/open-document.ts';

/** A document with these parts and two texts. In them, [0.plural] mentions the first part by that wording. */
async function openWithParts(names: readonly string[], text: string) {
  const { services } = await openDocument();
  const series = services.parts.createSeries();
  for (const name of names) series.createPart().name = name;
  // The digit is the position of the part in the list of names and the word is the rendering, so
  // [1.default] becomes a tag for the second part in its default wording.
  const initialData = text.replace(
    /\[(\d)\.(\w+)\]/g,
    (_, index: string, rendering: string) => tagHtml(series.parts[Number(index)]!, { rendering }).outerHTML,
  );
  const texts = await Promise.all(
    ['spec/a.html', 'spec/b.html'].map((path) =>
      services.editorsManager.createDocumentEditor(editorFeatureConfigs.detailedDescription, { initialData, locator: { path } }),
    ),
  );
  // Lets work that is already waiting run before the texts are read.
  const settle = () => new Promise((done) => setTimeout(done));
  // The set merges equal texts, so comparing it with a set of one string proves that both editors
  // show the same.
  return { services, parts: series.parts, texts, read: async () => (await settle(), new Set(texts.map((editor) => show(editor)))) };
}

test('a part is renamed once, and every text follows', async () => {
  const { parts, read } = await openWithParts(['lever', 'gear'], '<p>A [0.default] turns a [1.default], as [0.plural] do.</p>');
  parts[0]!.name = 'arm';
  // The article changes with the name, from "A lever" to "An arm".
  expect(await read()).toEqual(new Set(['An arm 102 turns a gear 104, as arms 102 do.']));
});

test('a name broken into lines on a drawing stands in one line of a text, and is found there', async () => {
  const { parts, read } = await openWithParts(['lever'], '<p>A [0.default] and a [0.plural].</p>');
  // The line break remains part of the name, but reads as a space in texts and in the wording used
  // for finding.
  parts[0]!.name = '<p>main<br>lever</p>';
  expect(await read()).toEqual(new Set(['A main lever 102 and a main levers 102.']));
  expect(parts[0]!.reference).toBe('main lever 102');
  expect(parts[0]!.defaultRendering.matchingText).toBe('main lever 102');
});

test('two parts become one in every text, which keeps its number also where the other one had that of the figure', async () => {
  const { services, parts, read } = await openWithParts(['lever', 'arm'], '<p>A [0.default] and an [1.default] at [0.number].</p>');
  parts[0]!.series.hasFigurePart = true;
  // The first part is merged into the second, so mentions of the lever now name the arm, and the
  // bare number shows 102 too.
  mergeParts({ tagging: services.tagging, drawings: { cells: [] } }, [parts[0]!], parts[1]!);
  expect(await read()).toEqual(new Set(['An arm 102 and an arm 102 at 102.']));
  expect(services.parts.parts.map(({ reference }) => reference)).toEqual(['arm 102']);
});

test('numbers of parts look as the document wants them', async () => {
  const { services, texts } = await openWithParts(['lever'], '<p>A [0.default] at [0.number].</p>');
  // Removes only span and p tags, so the strong and i elements around the numbers stay visible to
  // the comparison.
  const read = () => texts[0]!.getData().replace(/<\/?(?:span|p)[^>]*>/g, '');
  services.caseData.partNumberRenderingStyle = { bold: true };
  expect(read()).toBe('A lever <strong>102</strong> at <strong>102</strong>.');
  services.caseData.partNumberRenderingStyle = { italic: true };
  expect(read()).toBe('A lever <i>102</i> at <i>102</i>.');
  // An empty style takes the earlier markup away again.
  services.caseData.partNumberRenderingStyle = {};
  expect(read()).toBe('A lever 102 at 102.');
});
