import { expect, test, vi } from 'vitest';
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import { setErrorReporter } from '../../common/report.ts';
import { EditorDomContainer } from '../../editor/fields/editor-dom-container.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { select } from '../../editor/testing/notation.ts';
import { type } from '../../editor/testing/user.ts';
import { AmendingState, type ClaimStatusAction } from './amending-state.ts';
import type { Claim } from './claim.ts';

async function makeState(previousStatus: ClaimStatus | null, action: ClaimStatusAction | null = null, capitalization = 'lower') {
  const editor = await makeEditor('<p>A frame.</p>', { features: 'claim' });
  const service = { setDirty: vi.fn(), setTaggablesDirty: vi.fn(), statusCapitalization: capitalization };
  const content = new EditorDomContainer(editor);
  const claim = { body: { editor, content, on: content.on.bind(content) }, service } as unknown as Claim;
  return { editor, service, state: new AmendingState(claim, previousStatus, action) };
}

test.each<[ClaimStatus, ClaimStatusAction | null, plain: ClaimStatus, changed: ClaimStatus]>([
  ['original', null, 'original', 'currently_amended'],
  ['original', 'withdraw', 'withdrawn', 'withdrawn_ca'],
  ['original', 'rejoin', 'original', 'currently_amended'],
  ['withdrawn', null, 'withdrawn', 'withdrawn_ca'],
  ['withdrawn_ca', null, 'withdrawn', 'withdrawn_ca'],
  ['withdrawn', 'rejoin', 'previously_presented', 'currently_amended'],
  ['new', 'cancel', 'canceled', 'canceled'],
  ['not_entered', 'cancel', 'not_entered', 'not_entered'],
])('%s with the action %s is %s, and with changed text %s', async (previous, action, plain, changed) => {
  const { editor, state } = await makeState(previous, action);
  expect(state.status).toBe(plain);
  if (!editor.commands.get('trackChanges')!.value) editor.execute('trackChanges');
  select(editor, 'frame^');
  type(editor, 's');
  expect(state.status).toBe(changed);
  editor.execute('undo');
  expect(state.status).toBe(plain);
});

test('actions take each other back, and are refused where they make no sense', async () => {
  const captureException = vi.fn();
  setErrorReporter({ captureException, withScope: (run: (scope: object) => void) => run({}) } as never);
  const { state, service } = await makeState('original');
  state.withdraw();
  state.rejoin();
  expect([state.statusAction, state.status, state.canRejoin]).toEqual([null, 'original', false]);
  state.cancel();
  state.withdraw();
  state.uncancel();
  expect(state.status).toBe('original');
  expect(service.setDirty).toHaveBeenCalledTimes(4);
  state.reload('withdrawn', 'rejoin');
  expect([state.status, service.setDirty.mock.calls.length]).toEqual(['previously_presented', 4]);

  const { state: filed } = await makeState(null);
  for (const action of ['withdraw', 'rejoin', 'cancel', 'uncancel'] as const) filed[action]();
  const { state: canceled } = await makeState('canceled');
  expect([canceled.canCancel, canceled.canUncancel, filed.status, filed.displayStatus]).toEqual([false, false, null, '']);
  setErrorReporter(undefined);
  expect(captureException.mock.calls.map(([error]) => error.message.slice(7))).toEqual(
    ['withdraw', 'withdraw', 'rejoin', 'cancel', 'uncancel'].map((action) => `${action} claim`),
  );
});

test.each([
  ['title', 'Withdrawn & Currently Amended'],
  ['sentence', 'Withdrawn & currently amended'],
  ['capital', 'WITHDRAWN & CURRENTLY AMENDED'],
  ['other', 'withdrawn & currently amended'],
])('a status in %s case', async (capitalization, text) => {
  expect((await makeState('original', null, capitalization)).state.getStyledStatus('withdrawn_ca')).toBe(text);
});

test('changes are tracked in all amended claims but new ones', async () => {
  const tracks = async (status: ClaimStatus) => {
    const { editor, state } = await makeState(status);
    const before = editor.commands.get('trackChanges')!.value;
    state.destroy();
    return [before, editor.commands.get('trackChanges')!.value];
  };
  expect([await tracks('original'), await tracks('new')]).toEqual([
    [true, false],
    [false, false],
  ]);
});
