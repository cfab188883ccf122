/** The ways from the text into the drawings window. */
import type RouterService from '@ember/routing/router-service';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { termAction } from '../terms/term-action.ts';

interface DrawingActionHost {
  readonly services: Pick<ServicesManager, 'drawings'>;
  readonly router: RouterService;
  readonly openWindow: (options: OpenWindowOptions) => Promise<unknown>;
}

export const drawingActions = [
  termAction('drawingTool', ({ openWindow }: DrawingActionHost) => openWindow({ type: 'drawings' })),
  /** Shows it there, ready to be drawn on. */
  termAction('newSheet', ({ services, router, openWindow }: DrawingActionHost) => {
    const [figure] = services.drawings.addSheet().figures;
    return openWindow({ type: 'drawings', urlPath: router.urlFor('invention.drawings.sheet', { queryParams: { figure: figure!.id } }) });
  }),
];
