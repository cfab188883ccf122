import { expect, test } from 'vitest';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import { select } from '../../editor/testing/notation.ts';
import { clipboard } from '../../editor/testing/user.ts';
import { makeFiles, openDocument } from '../session/testing/open-document.ts';

const label = (id: string, name: string) => `<span data-role="label" value="${id}">${name}</span>`;
const section = (name: string) => ({ path: `spec/${name}.html`, featureConfigName: 'description', title: name, options: {} });
const later = (ms = 0) => new Promise((next) => setTimeout(next, ms));

test('labels are numbered by name in reading order, also in texts that wake, and references follow', async () => {
  const { services } = await openDocument({
    'spec/index.json': { sections: [section('a'), section('b')] },
    'spec/a.html': `<p>${label('e1', 'Equation')}</p><p>${label('t1', 'Table')}</p>`,
    'spec/b.html': `<p>${label('e2', 'Equation')}</p>`,
  });
  const { labelsManager, spec } = services;
  const show = () => labelsManager.labels.map(({ id, name, number }) => `${id}: ${name} ${number}`);
  expect(show()).toEqual(['e1: Equation 1', 't1: Table 1', 'e2: Equation 2']);
  expect(labelsManager.labelNames).toEqual(['Equation', 'Table']);

  const [a, b] = spec.inlineSections;
  await b!.text.wake();
  await expect.poll(() => b!.editor!.ui.view.editable.element!.textContent).toContain('Equation 2');
  await b!.text.sleep();
  expect(show()).toContain('e2: Equation 2');

  const changes: string[] = [];
  labelsManager.on('taggablesDirty', () => changes.push('taggablesDirty'));
  a!.html = '<p>none</p>';
  await expect.poll(show).toEqual(['e2: Equation 1']);
  spec.setDirty();
  await later();
  expect(changes).toHaveLength(1);
});

test('header, footer and merged texts may each have a copy of one title, also under one name, and all follow it', async () => {
  const copy =
    '<auto-sync-start name="doc-info:title:title:"></auto-sync-start>Valve<auto-sync-end name="doc-info:title:title:"></auto-sync-end>';
  const texts = { 'title.html': '<p>Valve</p>', 'spec/header.html': `<p>${copy}</p>`, 'spec/footer.html': `<p>${copy}</p>` };
  const { services } = await openDocument({ ...texts, 'spec/index.json': { sections: [section('a')] }, 'spec/a.html': `<p>${copy}</p>` });
  await services.merge(makeFiles({ 'spec/index.json': { sections: [section('b')] }, 'spec/b.html': `<p>${copy}</p>` }));
  services.caseData.title = '<p>Pump</p>';
  const { headerSection, footerSection, inlineSections } = services.spec;
  await expect
    .poll(() => [headerSection, footerSection, ...inlineSections].map(({ html }) => htmlToPlainText(html)))
    .toEqual(Array(4).fill('Pump'));
});

test('a label copied into another text is one of its own, and one that moves there stays the same', async () => {
  const { services } = await openDocument({
    'spec/index.json': { sections: [section('a'), section('b')] },
    'spec/a.html': `<p>${label('e1', 'Equation')}x</p>`,
    'spec/b.html': '<p>y</p>',
  });
  const [a, b] = await Promise.all(services.spec.inlineSections.map(({ text }) => text.wake()));
  const ids = () => services.labelsManager.labels.map(({ id }) => id);
  const carry = (kind: 'copy' | 'cut') => {
    select(a!, '^<Equation>^x');
    clipboard(b!, 'paste', clipboard(a!, kind).getData('text/html'));
  };
  carry('copy');
  expect([ids()[0], new Set(ids()).size]).toEqual(['e1', 2]);
  b!.execute('undo');
  carry('cut');
  expect(ids()).toEqual(['e1']);
});

test('a copied text refers to its own labels, and to those that were not copied', async () => {
  const [own, other] = [crypto.randomUUID(), crypto.randomUUID()];
  const reference = (id: string) => createTagSpan('label', id, 'Equation 0').outerHTML;
  const text = { 'spec/b.html': `<p>${label(own, 'Equation')}: ${reference(own)}, ${reference(other)}</p>` };
  const { services } = await openDocument({
    'spec/index.json': { sections: [section('a'), section('b')] },
    'spec/a.html': `<p>${label(other, 'Equation')}</p>`,
    ...text,
  });
  await services.merge(makeFiles({ 'spec/index.json': { sections: [{ ...section('b'), title: 'c' }] }, ...text }));
  await expect
    .poll(() => services.spec.inlineSections.map(({ html }) => htmlToPlainText(html)))
    .toEqual(['Equation', 'Equation: Equation 2, Equation 1', 'Equation: Equation 3, Equation 1']);
});

test('a list of parts in the text follows numbers and names, until the user edits the list', async () => {
  const { services } = await openDocument({
    'spec/index.json': { sections: [section('a'), section('b')] },
    'spec/a.html': '<p></p>',
    'spec/b.html': '<p></p>',
  });
  const part = services.parts.createSeries().createPart();
  const editors = await Promise.all(services.spec.inlineSections.map(({ text }) => text.wake()));
  for (const editor of editors) editor.execute('insertPartsList');
  editors[1]!.model.change((writer) => {
    const root = editors[1]!.model.document.getRoot()!;
    writer.insertText('mine', root.getChild(root.childCount - 1) as never, 1);
  });
  await later();
  part.name = 'lever';
  const texts = () => services.spec.inlineSections.map(({ html }) => htmlToPlainText(html));
  await expect.poll(texts).toEqual([expect.stringContaining(`${part.fullNumber} lever`), expect.stringContaining(`1mine02`)]);
});
