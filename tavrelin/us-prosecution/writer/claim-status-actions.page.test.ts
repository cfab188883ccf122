import { expect, test, vi } from 'vitest';
import type { Claim } from '../../document-services/claims/claim.ts';
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import type { ClaimActionHost } from '../../text-window/claims/claim-actions.ts';
import { claimStatusActions } from './claim-status-actions.ts';

/** The claims on which the action is used, and the one in which the caret then is. */
test.each([
  ['withdrawClaims', [2, 3], 2, 'original withdrawn withdrawn'],
  ['cancelClaims', [1, 2], 3, 'canceled canceled original'],
  ['cancelClaims', [3], 2, 'original original canceled'],
])('an undo takes back %s of %j in claim %i', async (actionId, numbers, caretIn, expected) => {
  const { claims, services } = await openClaims(['A valve.', 'A pump.', 'A fan.'], 'original');
  const statuses = () => claims.claims.map(({ amendingState }) => amendingState.status).join(' ');
  const selected = numbers.map((number) => ({ claim: claims.claims[number - 1]! }));
  let caret: Claim | undefined;
  const Action = claimStatusActions.find((each) => each.actionId === actionId)!;
  const host = {
    services,
    getSelectedClaimFields: () => selected,
    selectClaim: (claim: Claim) => (caret = claim),
    editorService: { focusEditor: vi.fn() },
    messageService: { success: vi.fn() },
  } as unknown as ClaimActionHost;
  await new Action({ ...host, actionId }).exec();
  expect([statuses(), caret?.number ?? numbers[0]]).toEqual([expected, caretIn]);
  const { commands } = claims.claims[caretIn - 1]!.body.editor!;
  for (const [command, after] of Object.entries({ undo: 'original original original', redo: expected })) {
    commands.get(command)!.execute();
    await vi.waitFor(() => expect(statuses()).toBe(after));
  }
});
