import type { Model, ModelElement } from 'ckeditor5';
import { expect, test, vi } from 'vitest';
import { openDocument, type Entries } from '../../document-services/session/testing/open-document.ts';
import { createTagSpan, type TagType } from '../../editor/tag-data.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { select } from '../../editor/testing/notation.ts';
import { deleteTerm } from './delete-references.ts';
import type { TermActionHost } from './term-action.ts';
import { termActions } from './term-actions.ts';

const tag = (type: TagType, value: string, text: string, rendering = 'default') =>
  createTagSpan(type, value, text, { rendering }).outerHTML;
const term = (html: string, definition = '', flagKeys: string[] = []) => ({
  html,
  definition,
  plural: '',
  isCustomPlural: false,
  flagKeys,
});
const part = (name: string) => ({ name, pluralName: '', isCustomPlural: false, numberTemplate: '{*2}', numberingMode: 'numbered' });
const lever = `<p>"${tag('term', 'a', 'Lever')}" refers to a rod.</p>`;
const document: Entries = {
  'term/metadata.json': { definitionTemplate: true },
  'term/a.json': term('lever', lever, ['flag1']),
  'term/b.json': term('gear', '<p>A gear is a wheel.</p>'),
  'term/c.json': term('arm'),
  'parts/parts.json': { series: [{ id: 's', numberingScheme: 'by-series', parts: ['p', 'q'] }] },
  'parts/p.json': part('lever'),
  'parts/q.json': part('box'),
  'claims/index.json': { claims: [{ filename: 'c.html' }] },
  'claims/c.html': `<p>Levers of steel: a ${tag('term', 'a', 'lever')}, an ${tag('term', 'c', 'arm')} and ${tag('term', 'a', 'levers', 'plural')}.</p>`,
  'spec/index.json': {
    sections: [
      { path: 'spec/a.html', featureConfigName: 'description', title: 'A', options: {} },
      { path: 'spec/b.html', featureConfigName: 'unnumbered', title: 'B', options: { isAbstract: true } },
    ],
  },
  'spec/a.html': '<p>Pivot pins hold it. Each pivot pin turns.</p><p></p>',
  'spec/b.html': `<p>${tag('term', 'a', 'Lever')} with a box.</p>`,
};

const textIn = (model: Model, block: ModelElement) => getRangeText(model, model.createRangeIn(block));

async function openActions() {
  const { services } = await openDocument(document);
  const [section, , claim] = [services.spec.fields[0]!, services.spec.fields[1]!, services.claims.claims[0]!];
  const messages: { body: string; action?: { fn(): void } }[] = [];
  const say = (message: string | (typeof messages)[0]) => void messages.push(typeof message === 'string' ? { body: message } : message);
  const editorService: Record<string, unknown> = { commands: {} };
  const render = vi.fn();
  const host = { services, editorService, messageService: { success: say, error: say }, vorlane: { render } } as unknown as TermActionHost;
  const run = async (actionId: string, selection?: string) => {
    if (selection !== undefined) {
      const editor = await section.text.wake();
      if (selection) select(editor, selection);
      else editor.model.change((writer) => writer.setSelection(editor.model.document.getRoot()!, 'end'));
      const { commands, model } = editor;
      const selectionRange = model.document.selection.getFirstRange();
      Object.assign(editorService, {
        focusedEditor: { editor },
        selectionRange,
        commands: { insertTermField: commands.get('insertTermField') },
      });
    }
    const Action = termActions.find((each) => each.actionId === actionId)!;
    const action = new Action({ ...host, actionId });
    if (!action.isEnabled) return false;
    await action.exec();
    await new Promise((next) => setTimeout(next, 5));
    return true;
  };
  const textOf = ({ content }: typeof section.text) => content.richText;
  const tagged = (type: TagType) => section.domContainer.tags.filter(({ tagData }) => tagData.type === type).length;
  return {
    services,
    run,
    render,
    messages,
    text: () =>
      Array.from(section.domContainer.modelRoot.getChildren(), (block) => textIn(section.domContainer.model, block as ModelElement)),
    claimText: () => claim.text,
    abstract: () => textOf(services.spec.fields[1]!.text),
    tagged,
  };
}

test('selected words become a term, without the capital of their sentence, and the message brings a removed one back', async () => {
  const { services, run, messages, tagged } = await openActions();
  expect([await run('convertToTerm', 'pivot^ pin'), await run('removeAsTerm')]).toEqual([false, false]);
  await run('convertToTerm', '^Pivot pin^s');
  const pin = services.terms.getTerm('pivot pin')!;
  expect([pin.html, tagged('term')]).toEqual(['pivot pin', 2]);
  pin.flags.toggle('flag2');
  await run('removeAsTerm', 'pivot^ pin');
  expect([services.terms.getTerm('pivot pin'), tagged('term'), messages[0]!.body]).toEqual([
    undefined,
    0,
    'pivot pin was removed as a term.',
  ]);
  messages[0]!.action!.fn();
  await vi.waitFor(() => expect([services.terms.getTerm('pivot pin')?.flags.keys, tagged('term')]).toEqual([['flag2'], 2]));
});

test('a term that was deleted by mistake is what it was: copies of its definition follow it', async () => {
  const { services, run, text, messages, tagged } = await openActions();
  await run('insertGlossary', 'Each^');
  const mentions = tagged('term');
  const term = services.terms.getTerm('lever')!;
  const record = term.getJson();
  deleteTerm(term, { success: (message: (typeof messages)[0]) => void messages.push(message) } as never);
  messages.at(-1)!.action!.fn();
  expect(services.terms.getTerm('lever')!.getJson()).toEqual(record);
  await vi.waitFor(() => expect(tagged('term')).toBe(mentions));
  services.terms.getTerm('lever')!.html = 'bar';
  await vi.waitFor(() => expect(text()[3]).toBe('"Bar" refers to a rod.'));
});

test('definitions are put behind the paragraph as copies, or in place of an empty one', async () => {
  const { services, run, text, render } = await openActions();
  await run('insertGlossary', 'Each^');
  expect(text()).toEqual(['Pivot pins hold it. Each pivot pin turns.', 'Glossary', 'A gear is a wheel.', '"Lever" refers to a rod.', '']);
  expect(services.spec.fields[0]!.text.editor!.model.document.selection.focus!.path[0]).toBe(3); // one goes on behind them
  services.terms.getTerm('lever')!.html = 'bar';
  await vi.waitFor(() => expect(text()[3]).toBe('"Bar" refers to a rod.'));
  await run('insertDefinition', '"^Bar');
  expect(text().slice(3)).toEqual(['"Bar" refers to a rod.', '"Bar" refers to a rod.', '']);

  await run('insertAllDefinitions', '');
  const [, { terms, onChoose }] = render.mock.calls[0]!;
  onChoose(terms.slice(0, 1));
  expect(text().slice(-2)).toEqual(['"Bar" refers to a rod.', '"Bar" refers to a rod.']);
});

test('terms of claims and abstract get the numbers of their parts, and lose them again', async () => {
  const { run, render, messages, claimText, abstract } = await openActions();
  const before = [claimText(), abstract()];
  await run('addPartNumbersInClaimsAndAbstract');
  const [, { replacements, onReplace }] = render.mock.calls[0]!;
  expect(replacements.map(({ from, to, uses }: any) => [from.matchingText, to.matchingText, uses.length])).toEqual([
    ['lever', 'lever (102)', 2],
    ['levers', 'levers (102)', 1],
  ]);
  onReplace(replacements);
  const numbered = ['Levers of steel: a lever (102), an arm and levers (102).', 'Lever (102) with a box.'];
  expect([claimText(), abstract()]).toEqual(numbered);
  await run('removePartNumbersInClaimsAndAbstract');
  render.mock.calls[1]![1].onReplace(render.mock.calls[1]![1].replacements);
  expect([claimText(), abstract()]).toEqual(before);
  messages.at(-1)!.action!.fn();
  expect([claimText(), abstract()]).toEqual(numbered);
});
