/** What can be done from the text with drawings and their parts. */
import type RouterService from '@ember/routing/router-service';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import { hostAction } from '../../../tolvenic/host-action.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { renumberParts } from './renumber-parts.ts';

interface DrawingActionHost {
  readonly services: Pick<ServicesManager, 'drawings' | 'parts' | 'spec'>;
  readonly messageService: Pick<SystemMessages, 'success'>;
  readonly router: RouterService;
  readonly openWindow: (options: OpenWindowOptions) => Promise<unknown>;
}

export const drawingActions = [
  hostAction('renumberParts', ({ services, messageService }: DrawingActionHost) => {
    const undo = renumberParts(services);
    messageService.success(
      undo
        ? { body: 'Parts have been renumbered in the order in which the text names them.', action: { text: 'Undo', fn: undo } }
        : 'Parts are numbered in the order in which the text names them.',
    );
  }),
  hostAction('drawingTool', ({ openWindow }: DrawingActionHost) => openWindow({ type: 'drawings' })),
  /** Shows it there, ready to be drawn on. */
  hostAction('newSheet', ({ services, router, openWindow }: DrawingActionHost) => {
    const [figure] = services.drawings.addSheet().figures;
    return openWindow({ type: 'drawings', urlPath: router.urlFor('invention.drawings.sheet', { queryParams: { figure: figure!.id } }) });
  }),
];
