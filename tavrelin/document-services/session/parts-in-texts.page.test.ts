import { expect, onTestFinished, test } from 'vitest';
import { mergeParts } from '../../drawings/changes/merge-parts.ts';
import { editorFeatureConfigs } from '../../editor/feature-sets.ts';
import { show } from '../../editor/testing/notation.ts';
import { tagHtml } from '../base/tag-rendering.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { ServicesManager } from './services-manager.ts';

async function openDocument(names: readonly string[], text: string) {
  const services = await ServicesManager.initialize();
  onTestFinished(() => services.destroy());
  await services.load(new MemoryFilesystem());
  const series = services.parts.createSeries();
  for (const name of names) series.createPart().name = name;
  const initialData = text.replace(
    /\[(\d)\.(\w+)\]/g,
    (_, index: string, rendering: string) => tagHtml(series.parts[Number(index)]!, { rendering }).outerHTML,
  );
  const texts = await Promise.all(
    ['spec/a.html', 'spec/b.html'].map((path) =>
      services.editorsManager.createDocumentEditor(editorFeatureConfigs.detailedDescription, { initialData, locator: { path } }),
    ),
  );
  const read = async () => (await new Promise((done) => setTimeout(done)), new Set(texts.map((editor) => show(editor))));
  return { services, parts: series.parts, read };
}

test('a part is renamed once, and every text follows', async () => {
  const { parts, read } = await openDocument(['lever', 'gear'], '<p>A [0.default] turns a [1.default], as [0.plural] do.</p>');
  parts[0]!.name = 'arm';
  expect(await read()).toEqual(new Set(['An arm 102 turns a gear 104, as arms 102 do.']));
});

test('two parts become one in every text', async () => {
  const { services, parts, read } = await openDocument(['lever', 'arm'], '<p>A [0.default] and an [1.default] at [0.number].</p>');
  mergeParts({ tagging: services.tagging, drawings: { cells: [] } }, [parts[0]!], parts[1]!);
  expect(await read()).toEqual(new Set(['An arm 102 and an arm 102 at 102.']));
  expect(services.parts.parts.map(({ reference }) => reference)).toEqual(['arm 102']);
});
