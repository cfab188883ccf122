/** The pages of the workbench, by the name in their address. */
import type { ComponentLike } from '@glint/template';
import { AnnotationsPage } from './pages/annotations.gts';
import { ButtonsPage } from './pages/buttons.gts';
import { EditorsPage } from './pages/editors.gts';
import { FramesPage } from './pages/frames.gts';
import { ListsPage } from './pages/lists.gts';
import { OverlaysPage } from './pages/overlays.gts';

export type PageName = 'buttons' | 'overlays' | 'frames' | 'lists' | 'annotations' | 'editors';

export const pages: Record<PageName, ComponentLike> = {
  buttons: ButtonsPage,
  overlays: OverlaysPage,
  frames: FramesPage,
  lists: ListsPage,
  annotations: AnnotationsPage,
  editors: EditorsPage,
};
