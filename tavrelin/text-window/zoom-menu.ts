/** The zoom of the pages, beside that of the whole window in the shell's View menu. */
import type { MenuItem } from '../common/menus/menu-item.ts';
import type { EditorActionManager } from '../editor/actions/editor-action-manager.ts';

const place = { afterGroupContaining: ['zoomout'], beforeGroupContaining: ['togglefullscreen'] };

export const zoomMenu = (actions: EditorActionManager): MenuItem => ({
  label: 'View',
  submenu: [
    actions.menuItem('Page Zoom In', 'pageZoomIn', place),
    actions.menuItem('Page Zoom Out', 'pageZoomOut', place),
    actions.menuItem('Reset To Default Page Zoom', 'pageZoomReset', place),
  ],
});
