/** The drawings window over a document in memory, with the program's own controllers. */
import type Owner from '@ember/owner';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { InventionController } from '../../drafting/invention-controller.ts';
import { loadDrawingFonts } from '../../drawings/canvas/load-fonts.ts';
import { DrawingsController } from '../drawings-controller.ts';
import { DrawingsSheetController } from '../sheet-controller.ts';

interface Registry {
  register(name: string, value: object): void;
}

/** Give it to a `SheetScreen`. */
export async function openDrawingsWindow(owner: Owner, services: ServicesManager): Promise<DrawingsSheetController> {
  const controllers = {
    invention: InventionController,
    'invention.drawings': DrawingsController,
    'invention.drawings.sheet': DrawingsSheetController,
  };
  for (const [name, Class] of Object.entries(controllers)) (owner as Owner & Registry).register(`controller:${name}`, Class);
  const invention = owner.lookup('controller:invention') as InventionController;
  invention.model = { windowSyncingManager: { services, isWriter: true } as InventionController['model']['windowSyncingManager'] };
  await loadDrawingFonts();
  return owner.lookup('controller:invention.drawings.sheet') as DrawingsSheetController;
}
