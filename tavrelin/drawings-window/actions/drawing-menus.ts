/** The menus of the drawings window: Drawing, its part of View, and undo and "Select All" for the sheet. */
import { inField } from '../../common/page/in-field.ts';
import { command, withoutIdleSeparators } from '../../common/menus/menu-command.ts';
import type { AppMenu, MenuItem } from '../../common/menus/menu-item.ts';
import { separator } from '../../editor/actions/editor-action-manager.ts';
import { pasteDrawingElements } from '../../drawings/changes/clipboard-access.ts';
import type { SheetPage } from '../sheet-page.ts';
import type { CommonActionManager } from './common-actions.ts';

/** Only what can be imported already. */
function importMenu(actions: CommonActionManager, pictures: readonly MenuItem[] = []): readonly MenuItem[] {
  const submenu = [
    ...pictures,
    ...renamed('importFromFile', actions.maybeMenuItem('From File (.pdf, .vsdx)', 'importFiguresFromFile')),
    ...renamed('importFromPublishedPatent', actions.maybeMenuItem('From Patent Publication', 'importFiguresFromPatent')),
    ...renamed('importFromMarkdown', actions.maybeMenuItem('From Markdown', 'addMarkdownDrawing')),
  ];
  return submenu.length ? [{ label: 'Import', id: 'import', submenu }] : [];
}

/** The menu's ids are not those of the actions. */
const renamed = (id: string, items: readonly MenuItem[]): readonly MenuItem[] => items.map((item) => ({ ...item, id }));

/** While the document has no sheet. */
export const noSheetsMenu = (actions: CommonActionManager): AppMenu => ({
  appMenu: [
    { label: 'Drawing', submenu: [...renamed('drawingsAdd', actions.maybeMenuItem('New Sheet', 'addSheet')), ...importMenu(actions)] },
  ],
});

export function drawingMenus(page: SheetPage): AppMenu {
  const { actionManager: actions, services, undoStack, zoom } = page;
  const item = (label: string, id: string, actionId: string) => renamed(id, actions.maybeMenuItem(label, actionId));
  const pasteWithNewNumber = () => pasteDrawingElements(services, page.figure, undoStack, false);
  const find = () => {
    actions.metrics.trackEvent({ event: 'v2.drawings.findOnCanvas', from: 'accelerator' });
    page.findPartsOnCanvas([]);
  };
  const drawing = [
    ...item('New Sheet', 'drawingsAdd', 'addSheet'),
    ...item('New Sheet From Drafting Library', 'drawingsAddFromLibrary', 'openDraftingLibrarySheets'),
    ...item('Duplicate Sheet and Descriptions', 'drawingsDuplicate', 'duplicateSheets'),
    ...item('Delete Sheet and Descriptions', 'drawingsDeleteSheet', 'deleteSheet'),
    ...item('Export Sheet and Descriptions', 'drawingsExport', 'exportSheet'),
    separator,
    ...item('New Figure on this Sheet', 'drawingsAddFigure', 'addFigure'),
    ...item('Delete Figure and Description', 'drawingsDeleteFigure', 'deleteFigure'),
    separator,
    ...importMenu(actions, [
      ...item('Image Stencil (JPG, PNG, SVG)', 'drawingsImageStencil', 'importImageStencil'),
      ...item('Background Image', 'drawingsBackgroundImage', 'importImage'),
    ]),
    command('Paste with New Number', pasteWithNewNumber, { id: 'drawingsPasteWithNewNumber', accelerator: 'CommandOrControl+Shift+B' }),
    ...item('Generate Table', 'drawingsTable', 'generateDrawingsTable'),
    ...recognitionMenu(page.recognition),
    command('Find Part On Canvas...', find, { id: 'findOnCanvas', accelerator: 'CommandOrControl+Shift+F' }),
    command('Review Part Labels...', page.toggleOcrReviewMode, {
      id: 'reviewPartLabels',
      accelerator: 'Shift+Control+Space',
      enabled: page.hasOcrPlacedObjects,
    }),
  ];
  const place = { afterGroupContaining: ['zoomout'], beforeGroupContaining: ['togglefullscreen'] };
  const redo = () => inField('redo') || undoStack.redo();
  const view = [
    command('Page Zoom In', zoom.zoomIn, { id: 'pageZoomIn', accelerator: 'CommandOrControl+=', ...place }),
    command('Page Zoom Out', zoom.zoomOut, { id: 'pageZoomOut', accelerator: 'CommandOrControl+-', ...place }),
    command('Reset To Default Page Zoom', zoom.reset, { id: 'pageZoomReset', accelerator: 'CommandOrControl+0', ...place }),
    command('Redo', redo, { id: 'redoAsElsewhere', accelerator: 'Control+Y', visible: false }), // the key of all other windows
  ];
  return {
    appMenu: [
      { label: 'Drawing', submenu: withoutIdleSeparators(drawing) },
      { label: 'View', submenu: view },
    ],
    overrides: [
      command('Undo', () => inField('undo') || undoStack.undo(), { id: 'undo', accelerator: 'CommandOrControl+Z' }),
      command('Redo', redo, { id: 'redo', accelerator: 'CommandOrControl+Shift+Z' }),
      command('Select All', () => inField('selectAll') || page.selectAll(), { id: 'selectAll', accelerator: 'CommandOrControl+A' }),
    ],
  };
}

function recognitionMenu(recognition: SheetPage['recognition']): readonly MenuItem[] {
  const { enableIdentifyPartReferences, selectedImages, ocrAllImagesOnAllSheets, ocrSelectedImages } = recognition;
  if (!enableIdentifyPartReferences) return [];
  const submenu = [
    command('On all images on all sheets', ocrAllImagesOnAllSheets, { id: 'allImagesAllSheets' }),
    command('On the selected images', ocrSelectedImages, { id: 'allSelectedImages', enabled: selectedImages.length > 0 }),
  ];
  return [{ label: 'Identify Part References (OCR)', id: 'identifyPartReferences', submenu }];
}
