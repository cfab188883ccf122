import type { ModelElement } from 'ckeditor5';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { bytesFromBase64 } from '../../common/files/base64.ts';
import { environment } from '../../common/environment.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { generator } from '../../editor/testing/random-edits.ts';
import { termPath } from '../storage/entry-paths.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import type { ServicesManager } from './services-manager.ts';
import { SeveralWindows } from './testing/several-windows.ts';

/** `VITE_STEPS=10000 npm test -- --project page several-windows` runs longer. */
const STEPS = Number(import.meta.env.VITE_STEPS ?? 200);
const SEED = Number(import.meta.env.VITE_SEED ?? 1);

setupPage();
const { writeDataTimeout } = environment;
beforeEach(() => void Object.assign(environment, { writeDataTimeout: 8 }));
afterEach(() => void Object.assign(environment, { writeDataTimeout }));

/** Every entry of the document as it is in this window, by its path. */
function contentOf(services: ServicesManager): Record<string, string> {
  const files = new MemoryFilesystem();
  services.write(files, { excludeGraveyard: true });
  const text = (base64: string) => new TextDecoder().decode(bytesFromBase64(base64));
  // a copy learns that its term is gone when its text is touched or read again
  const settle = (html: string) =>
    html.replaceAll(/(term:([\w-]+):definition:[\w-]+):unsynced/g, (mark, name: string, id: string) =>
      files.getFile(termPath(id)) ? mark : name,
    );
  return Object.fromEntries(Object.entries(files.toJsonSync()).map(([path, content]) => [path, settle(text(content))]));
}

test('three windows write one document in turn, and none loses what another wrote', async () => {
  const random = generator(SEED);
  const windows = await SeveralWindows.open(3, () => random(4));
  const words = new Set<string>();
  const log: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const next = random(3) ? windows.writer : random(3);
    const { services } = windows.sessions[next]!;
    let acted: unknown;
    await windows.goTo(next, () => {
      const [name, act] = acts[random(acts.length)]!;
      log.push(`${step}: window ${next} ${name}`);
      acted = act(services, `w${step}`, random);
      const content = Object.values(contentOf(services)).join(' ');
      if (/^(writes|adds)/.test(name) && content.includes(`w${step}`)) words.add(`w${step}`);
      if (name.startsWith('deletes')) for (const word of words) if (!content.includes(word)) words.delete(word);
    });
    await acted;
    if (windows.reports.length) throw new Error(`${log.slice(-15).join('\n')}`, { cause: windows.reports[0] });
    if (random(4) === 0) await new Promise((later) => setTimeout(later, random(20)));
    if (random(10)) continue;
    await windows.settled();
    const [first, ...others] = windows.sessions.map(({ services }) => contentOf(services));
    const latest = log.slice(-15).join('\n');
    for (const other of others) expect(other, latest).toEqual(first);
    const written = Object.values(first!).join(' ');
    expect(
      [...words].filter((word) => !written.includes(word)),
      latest,
    ).toEqual([]);
  }
}, 3_600_000);

type Act = (services: ServicesManager, word: string, random: (below: number) => number) => unknown;
const oneOf = <Item>(items: readonly Item[], random: (below: number) => number) => items[random(items.length)];

/** Nothing is deleted before there are a few. */
const acts: readonly (readonly [name: string, act: Act])[] = [
  ...Array.from({ length: 12 }, () => ['writes a word', insertWord] as const),
  ['changes the docket number', ({ caseData }, word) => (caseData.docketNumber = word)],
  ['writes a comment', ({ comments }, word) => comments.createThread(word, {}).addComment(word, word)],
  ['changes the margins', ({ styles }, _word, random) => (styles.margins.top = random(2000))],
  ['adds a claim', ({ claims }, word, random) => claims.addClaim({ html: `<p>${word}</p>`, index: random(claims.claims.length + 1) })],
  ['moves a claim', ({ claims }, _word, random) => claims.claims.length && claims.moveClaim(oneOf(claims.claims, random)!)],
  ['wakes a claim', ({ claims }, _word, random) => oneOf(claims.claims, random)?.body.wake()],
  ['deletes a claim', ({ claims }, _word, random) => claims.claims.length > 4 && claims.deleteClaim(oneOf(claims.claims, random)!)],
  [
    'adds a section',
    ({ spec }, word) =>
      spec.addSectionFromTemplate({ title: word, options: {}, featureConfigName: 'description', content: `<p>${word}</p>` }),
  ],
  ['turns the sections round', ({ spec }) => spec.reorderSections(spec.dynamicSections.toReversed())],
  [
    'deletes a section',
    ({ spec }, _word, random) => spec.inlineSections.length > 4 && spec.deleteSection(oneOf(spec.inlineSections, random)!),
  ],
  ['adds a sheet', ({ drawings }) => drawings.sheets.length < 5 && drawings.addSheet()],
  ['deletes a sheet', ({ drawings }, _word, random) => drawings.sheets.length > 3 && oneOf(drawings.sheets, random)!.delete()],
  [
    'creates a part',
    ({ parts }, word, random) => {
      const part = oneOf(parts.seriesList, random)?.createPart();
      if (part) part.name = word;
    },
  ],
  [
    'renames a part',
    ({ parts }, word, random) => {
      const part = oneOf(parts.parts, random);
      if (part) part.name = word;
    },
  ],
  ['deletes a part', ({ parts }, _word, random) => parts.parts.length > 4 && oneOf(parts.parts, random)!.delete()],
  ['defines a term', ({ terms }, word) => terms.addTerm(word, { definition: `<p>${word} of steel</p>` })],
  ['renames a term', ({ terms }, word, random) => terms.terms.length && (oneOf(terms.terms, random)!.html = word)],
  ['deletes a term', ({ terms }, _word, random) => terms.terms.length > 4 && oneOf(terms.terms, random)!.delete()],
  [
    'mentions a part or a term',
    (services, _word, random) => {
      const { editor, modelRoot, model } = oneOf(textsOf(services), random)!;
      const named = oneOf([...services.parts.parts, ...services.terms.terms], random);
      const block = modelRoot.getChild(0);
      if (named && block?.is('element') && editor.commands.get('insertTag') && model.schema.checkChild(block, '$text'))
        editor.execute('insertTag', named.defaultRendering, model.createPositionAt(block, 'end'));
    },
  ],
  [
    'copies a definition',
    (services, _word, random) => {
      const { editor, modelRoot, model } = oneOf(textsOf(services), random)!;
      const term = oneOf(services.terms.terms, random);
      const block = modelRoot.getChild(0);
      if (term && block?.is('element') && editor.commands.get('insertTermField'))
        editor.execute('insertTermField', term.id, 'definition', { range: model.createRange(model.createPositionAt(block, 'end')) });
    },
  ],
];

const textsOf = ({ caseData, spec, claims }: ServicesManager): RichText[] => [
  caseData.titleContainer,
  ...spec.domContainers,
  ...claims.domContainers,
];

/** Often into the same few texts. */
function insertWord(services: ServicesManager, word: string, random: (below: number) => number): void {
  const texts = textsOf(services);
  const text = texts[random(random(2) ? 4 : texts.length)]!;
  text.change((writer, root) => {
    const blocks = [...root.getChildren()].filter((child) => child.is('element') && text.model.schema.checkChild(child, '$text'));
    const block = oneOf(blocks, random) as ModelElement;
    if (random(2)) writer.insertText(`${word} `, block, 0);
    else writer.insertText(` ${word}`, block, 'end');
  });
}
