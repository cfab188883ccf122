/** The page of the first of some new sheets, as its screen makes it, over a document in memory. */
import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { holdInput } from '../../document-services/session/testing/hold-input.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { SheetPage } from '../sheet-page.ts';
import type { DrawingsAddress } from '../ui-controller.ts';
import { openDrawingsWindow } from './open-drawings-window.ts';

export interface OpenSheetPage {
  readonly page: SheetPage;
  readonly services: ServicesManager;
  /** In document order. */
  readonly figures: readonly Figure[];
  readonly address: DrawingsAddress;
}

export async function openSheetPage(sheetCount = 1): Promise<OpenSheetPage> {
  const { services } = await openDocument();
  for (let count = 0; count < sheetCount; count++) services.drawings.addSheet();
  const { figures } = services.drawings;
  const { owner } = getContext() as unknown as { owner: Owner };
  holdInput();
  const address = await openDrawingsWindow(owner, services);
  const page = new SheetPage(owner, address);
  page.paper.interactive = true;
  return { page, services, figures, address };
}
