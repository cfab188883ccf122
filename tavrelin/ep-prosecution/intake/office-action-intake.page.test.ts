import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { EPRegisterFetcher } from '../register/register-fetcher.ts';
import { EPRegisterManager } from '../register/register-manager.ts';
import { OfficeActionIntake } from './office-action-intake.ts';

setupPage();

async function open() {
  const { owner } = getContext() as unknown as { readonly owner: Owner };
  const { services } = await openDocument();
  const getDocList = vi.spyOn(EPRegisterManager.prototype, 'getDocList');
  const messages = owner.lookup('service:system-message') as SystemMessageService;
  const intake = new OfficeActionIntake(owner, services);
  const find = (number: string) => {
    intake.applicationNumber = number;
    intake.submitApplicationNumber();
  };
  return { owner, services, getDocList, messages, intake, find };
}

test('a register that does not help says why, and a slow one is not waited for', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { find, getDocList, intake, messages } = await open();
  getDocList
    .mockResolvedValueOnce([])
    .mockRejectedValueOnce(new Error('gateway_timeout'))
    .mockRejectedValueOnce(new Error('down'))
    .mockReturnValue(new Promise(() => {}));
  for (const [number, message] of [
    ['PCT/EP2023/999105', 'Invalid EP application number format.'],
    [' ep 24 999 101.9 ', "Unable to find any prosecution events for the application number 'ep 24 999 101.9' in the EP register."],
    ['24999101', 'The EP Register response timed out.'],
    ['24999101', 'An error occurred.'],
  ] as const) {
    find(number);
    await expect.poll(() => messages.activeMessage?.body).toBe(message);
  }
  find('24999101');
  expect([intake.isLoading, messages.activeMessage]).toEqual([true, null]);
  intake.onCancel();
  await expect.poll(() => intake.isLoading).toBe(false);
});

test('of two office actions of one day the one that was chosen is answered', async () => {
  const { find, getDocList, intake, owner, services } = await open();
  const documents = ['European search opinion', 'Annex to the communication'].map((docType) => ({
    ...{ date: '2026-10-14', docType, procedure: '', pageCount: 1 },
    pdfUrl: 'https://register.test/1?appnumber=EP24999101',
  }));
  getDocList.mockResolvedValue(documents);
  vi.spyOn(owner.lookup('service:router') as RouterService, 'transitionTo').mockReturnValue(undefined as never);
  find('24 999 101.9');
  await expect.poll(() => intake.prosecutionEvents?.all.length).toBe(2);
  intake.prosecutionEvents!.selected = intake.prosecutionEvents!.all[1]!;
  await intake.transitionToPackageBuilder();
  const { applicationNumber, date } = services.epProsecution.prosecutionEvent!;
  const fetcher = new EPRegisterFetcher({
    ...{ services, applicationNumber, officeActionDate: date, fetch, urls: {} },
    epRegisterManager: new EPRegisterManager({} as never),
  });
  expect((await fetcher.getProsecutionEvent()).officeAction).toEqual(documents[1]);
});
