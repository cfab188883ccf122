/** Opens the page of terms, where the definition of this one can be written at once. */
import type { InventionController } from '../../invention-controller.ts';

export const openTerm = ({ openWindow, router }: InventionController, id: string): Promise<void> =>
  openWindow.perform({ type: 'tools', urlPath: router.urlFor('invention.tools.terms'), onRenderedEvent: ['scroll-to', id] });
