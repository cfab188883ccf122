/** The page of the first of some new sheets, as its screen makes it, over a document in memory. */
import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { UndoStack } from '../../drawings/changes/undo-stack.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { StickySettings } from '../../drawings/figures/sticky-settings.ts';
import type { DrawingsController } from '../drawings-controller.ts';
import { SheetPage } from '../sheet-page.ts';
import { DrawingsUIController, type DrawingsAddress } from '../ui-controller.ts';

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
  const address: DrawingsAddress = { activeFigure: figures[0], tab: 'stencils' };
  const uiController = new DrawingsUIController(address, services);
  const { owner } = getContext() as unknown as { owner: Owner };
  const drawingsController = {
    stickySettings: new StickySettings(),
    systemMessage: owner.lookup('service:system-message'),
    metrics: owner.lookup('service:metrics'),
  } as unknown as DrawingsController;
  const page = new SheetPage(owner, { uiController, undoStack: new UndoStack(uiController), drawingsController });
  page.paper.interactive = true;
  return { page, services, figures, address };
}
