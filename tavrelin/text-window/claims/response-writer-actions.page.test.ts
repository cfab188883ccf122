import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { Action } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { ClaimEntry } from '../../document-services/prosecution/claim-groups.ts';
import { responseWriterActions, ResponseWriterActionsManager, type ResponseWriterActionHost } from './response-writer-actions.ts';

setupPage();

const seen: Record<string, unknown>[] = [];
class Spy extends Action {
  static readonly actionId = 'elaborate';
  constructor(init: any) {
    super(init);
    seen.push(init);
  }
  exec() {}
}

class Manager extends ResponseWriterActionsManager {
  readonly transformationTemplateRouteName = 'spellchecker-tools';
  readonly actions = this.createWriterActions([...responseWriterActions, Spy, class extends Spy {}]);
}

const outline = ({ label, submenu }: MenuItem): string => (submenu ? `${label}: ${submenu.map(outline).join(', ')}` : (label ?? '-'));

test('the claims menu works on the selected claims that still exist', () => {
  const { owner } = getContext() as unknown as { owner: Owner };
  const one = { number: 1, amendingState: {}, domContainer: { tags: [] } };
  const claims = { claims: [one], tagTypedReferences: vi.fn(), deleteClaims: vi.fn(), transformClaimFamily: vi.fn() };
  const openWindow = vi.fn();
  const host = {
    services: { claims },
    getSelectedClaimFields: () => [{ claim: one }, { number: 2 }] as unknown as ClaimEntry[],
    openWindow,
    insertImage: vi.fn(),
    enableParagraphNumbering: true,
  } as unknown as ResponseWriterActionHost;
  const manager = new Manager(owner, host);
  expect(manager.appMenu.map(({ label }) => label)).toEqual(['Insert', 'Format', 'Claims']);
  expect(outline(manager.appMenu[2]!)).toBe(
    'Claims: Delete Claims, Generate: Duplicate Claims, -, CRM Claims, Apparatus Claims, Dependent CRM Claims, ' +
      'Dependent Apparatus Claims, -, Define Claim Template..., -, Elaborate Text',
  );
  for (const id of ['deleteClaims', 'crmClaims', 'defineClaimTemplate']) manager.get(id).execute();
  expect([claims.deleteClaims.mock.calls, claims.transformClaimFamily.mock.calls]).toEqual([[[[one]]], [[[one], 'family-crm']]]);
  expect(openWindow).toHaveBeenCalledWith({ type: 'tools', urlPath: '/webapp/spellchecker-tools' });
  const [first, second] = seen;
  expect([first!.enableParagraphNumbering, first!.highlightState === second!.highlightState]).toEqual([false, false]);
});
