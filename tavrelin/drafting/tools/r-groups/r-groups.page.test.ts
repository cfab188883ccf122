import { expect, test } from 'vitest';
import { lookup, setupPage } from '../../../../tests/page.ts';
import { openDocument } from '../../../document-services/session/testing/open-document.ts';
import type SystemMessageService from '../../../services/system-message.ts';
import { RGroupsController } from './r-groups-controller.ts';
import { getOwner, setOwner } from '@ember/owner';

setupPage();

async function openPage(groups: Readonly<Record<string, readonly string[]>>) {
  const { services } = await openDocument();
  for (const [name, descriptions] of Object.entries(groups)) {
    const group = services.rGroups.addRGroup(name);
    for (const html of descriptions) group.addDescription(html);
  }
  const controller = RGroupsController.create();
  setOwner(controller, getOwner(lookup('editor'))!);
  Object.defineProperty(controller, 'inventionController', { value: { services } });
  const text = () =>
    Object.fromEntries(services.rGroups.sortedRGroups.map(({ name, descriptionsHtml }) => [name, descriptionsHtml.join(' ')]));
  const message = () => lookup<SystemMessageService>('system-message').activeMessage!;
  return { controller, services, text, message };
}
const p = (text: string) => `<p>${text}</p>`;

test('descriptions are selected across groups, and a group that loses all of them goes', async () => {
  const { controller, text } = await openPage({ R1: ['a', 'b'], R2: ['c', 'd'], R10: [] });
  const [a, b, c, d] = controller.flatDescriptions as never[];
  const selected = () => controller.flatDescriptions.filter(controller.isDescriptionSelected).map(({ richText }) => richText).join(''); // prettier-ignore
  const click = (description: never, keys: MouseEventInit = {}) => {
    controller.onDescriptionEditorClick(description, new MouseEvent('click', keys));
    return selected();
  };
  expect([
    click(b!, { shiftKey: true }),
    click(d!, { shiftKey: true }),
    click(c!, { ctrlKey: true }),
    click(a!),
    click(c!, { shiftKey: true }),
  ]).toEqual(['b', 'bcd', 'bd', 'a', 'abc']);
  controller.deleteSelectedDescriptions([...controller.selection.ids]);
  expect([text(), selected()]).toEqual([{ R2: p('d') }, '']);
});

test('a deleted description comes back to its place', async () => {
  const { controller, text, message } = await openPage({ R1: ['a', 'b', 'c'] });
  controller.deleteDescription(controller.flatDescriptions[1]!);
  expect(text()).toEqual({ R1: `${p('a')} ${p('c')}` });
  message().action!.fn!();
  expect(text()).toEqual({ R1: `${p('a')} ${p('b')} ${p('c')}` });
});

test('a dragged R-group brings only what is new, and a name that exists leads to a merge', async () => {
  const { controller, services, text, message } = await openPage({ R1: ['a'], R2: ['b'] });
  await controller.importFromClipboard({ id: 'x', name: 'r1', descriptions: [p('a')] });
  expect(String(message().body)).toBe('"R1" already exists in this file with the same descriptions.');
  await controller.importFromClipboard({ id: 'x', name: 'R1', descriptions: [p('a'), p('c'), p('d')] });
  expect(String(message().body)).toBe('"2 new descriptions added to existing "R1".');
  message().action!.fn!();
  await controller.importFromClipboard({ id: 'x', name: 'R3<img src=x onerror=alert(1)>', descriptions: [p('e')] });
  expect(String(message().body)).toBe('"R3" has been added successfully.');
  expect(text()).toEqual({ R1: p('a'), R2: p('b'), R3: p('e') });

  const [first, second] = services.rGroups.sortedRGroups;
  controller.editRGroup(first!, 'r1');
  controller.editRGroup(first!, 'R2');
  expect(controller.modals.context).toEqual({ source: first, target: second, isEdit: true });
  controller.mergeRGroups(first!, second!);
  controller.onMergeClosed();
  expect([controller.modals.name, text()]).toEqual([undefined, { R2: `${p('b')} ${p('a')}`, R3: p('e') }]);
});
