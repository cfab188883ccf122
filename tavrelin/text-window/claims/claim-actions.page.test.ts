import { expect, test, vi } from 'vitest';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { HtmlSection } from '../../document-services/spec/spec-section.ts';
import { openClaims, tagsAreRight } from '../../document-services/session/testing/open-claims.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { select } from '../../editor/testing/notation.ts';
import { claimActions, generateClaimActions, type ClaimActionHost } from './claim-actions.ts';

async function openActions(texts: readonly string[], selected: number, status?: 'original') {
  const opened = await openClaims(texts, status);
  const { claims, services, show } = opened;
  const messages: { body: string; action: { fn: () => void } }[] = [];
  let claim: Claim = claims.claims[selected - 1]!;
  const focusEditor = vi.fn();
  const editorService = { focusEditor } as Partial<Record<keyof EditorService, unknown>>;
  const host = {
    services,
    getSelectedClaimFields: () => [{ claim }],
    selectClaim: (added: Claim) => (claim = added),
    editorService,
    messageService: { success: (message: (typeof messages)[0]) => void messages.push(message) },
  } as unknown as ClaimActionHost;
  const run = async (actionId: string) => {
    const Action = [...claimActions, ...generateClaimActions].find((each) => each.actionId === actionId)!;
    const action = new Action({ ...host, actionId });
    if (!action.isEnabled) return [];
    await action.exec();
    await tagsAreRight();
    return show();
  };
  /** `marked` is selected as a user does. */
  const elaborate = async (marked: string) => {
    const editor = await claim.body.wake();
    select(editor, marked);
    Object.assign(editorService, { focusedEditor: { editor }, selectionRange: editor.model.document.selection.getFirstRange() });
    await run('elaborate');
    return show()[claim.number - 1];
  };
  return { ...opened, run, elaborate, messages, focusEditor };
}

const valve = ['A valve comprising a lid and a seal.', 'The valve of {1}, open.', 'The valve of {2}, wide.', 'A pump.'];

test('new claims begin in the words of their neighbours, behind all that depends on the selected one', async () => {
  const { run } = await openActions(valve, 2);
  expect((await run('newSiblingClaim'))[3]).toBe('4 < 1: The valve of claim 1,');
  expect((await run('newChildClaim'))[4]).toBe('5 < 4: The valve of claim 4,');
  expect((await run('newIndependentClaim')).slice(4)).toEqual(['5 < 4: The valve of claim 4,', '6 < : ', '7 < : A pump.']);
});

test.each([
  [1, '3 < 1: The valve of claim 1,'],
  [2, '3 < 2: The pump of claim 2,'],
])('a new claim below claim %i speaks of the same thing', async (selected, expected) => {
  const { run } = await openActions(['A valve comprising a lid.', 'A pump comprising the valve of {1}.'], selected);
  expect((await run('newChildClaim')).at(-1)).toBe(expected);
});

test('an undo takes back new claims, but not one in which somebody has written', async () => {
  const { run, show, claims } = await openActions(valve, 4);
  const source = await claims.claims[3]!.body.wake();
  const before = show();
  await run('duplicateClaims');
  for (const count of [4, 5, 4, 5]) {
    source.execute(count === 4 ? 'undo' : 'redo');
    await vi.waitFor(() => expect(show()).toHaveLength(count));
  }
  expect(show()).toEqual([...before, '5 < : A pump.']);
  claims.claims[4]!.html = '<p>A fan.</p>';
  source.execute('undo');
  await tagsAreRight();
  expect(show()[4]).toBe('5 < : A fan.');
});

test('a deleted claim leaves the caret in the claim before, and comes back by its message', async () => {
  const { run, messages, show, claims, focusEditor } = await openActions(valve, 2);
  const before = show();
  expect((await run('deleteClaims'))[1]).toBe('2 < !: The valve of BROKEN CLAIM REFERENCE, wide.');
  expect(focusEditor.mock.calls[0]![0]).toEqual(claims.claims[0]!.locator);
  expect(messages[0]!.body).toBe('Claim 2 has been deleted.');
  messages[0]!.action.fn();
  await vi.waitFor(() => expect(show()).toEqual(before));
  expect(claims.claims[0]!.body.editor!.commands.get('undo')!.isEnabled).toBe(false);
});

test.each([
  ['a ^lid^ and', 'The valve of claim 1, wherein the lid comprises'],
  ['^lid and a seal.^', 'The valve of claim 1, wherein the lid and the seal comprise'],
  ['A ^valve ^comprising', 'The valve of claim 1, wherein the valve further comprises'],
])('"%s" is elaborated', async (marked, text) => {
  const { elaborate } = await openActions([valve[0]!], 1);
  expect(await elaborate(marked)).toBe(`2 < 1: ${text}`);
});

test('the summary of the description takes claims as text', async () => {
  const { run, services } = await openActions(valve, 1);
  expect(await run('crmClaims')).toEqual([]); // no method
  expect(await run('summaryFromClaims')).toEqual([]); // no summary
  const template = { title: 'Summary', options: {}, featureConfigName: 'description', content: '<p>First.</p><p></p>' } as const;
  const section = (await services.spec.addSectionFromTemplate(template)) as HtmlSection;
  await run('summaryFromClaims');
  expect(section.html.replaceAll(/ data-[\w-]+="\w+"/g, '')).toBe('<p>First.</p><p>A valve includes a lid and a seal.</p>');
});

test('a method is drawn as a flowchart', async () => {
  const method = [
    'A method for closing a valve, comprising:|receiving a signal; and|closing the valve.',
    'The method of {1}, further comprising waiting.',
  ];
  const { run, services, messages } = await openActions(method, 2);
  await run('flowchartFromClaim');
  expect(messages).toEqual(['The flowchart has been drawn as FIG. 1.']);
  const [figure] = services.drawings.figures;
  expect(figure!.detailedDescription.replaceAll(/<[^>]*>/g, '')).toContain('closes the valve');
  expect(Array.from(document.fonts, ({ family }) => family).join()).toContain('Open Sans Condensed Tall'); // else its boxes are too high
});

test('a new claim in an amended set comes last and is new', async () => {
  const { run, claims } = await openActions(valve, 1, 'original');
  expect((await run('newChildClaim')).at(-1)).toBe('5 < 1: The valve of claim 1,');
  expect(claims.claims.at(-1)!.amendingState.status).toBe('new');
});
