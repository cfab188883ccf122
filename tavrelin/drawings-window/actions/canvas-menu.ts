/** The menu of a right click on the sheet. What it offers depends on what is selected; the press has selected what it met. */
import type { dia } from '@joint/core';
import { command } from '../../common/menus/menu-command.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { separator } from '../../editor/actions/editor-action-manager.ts';
import { moveLinkAnchorToBoundary, moveLinkAnchorToCenter } from '../../drawings/canvas/link-view.ts';
import type { Cell, ElementCell, LinkCell } from '../../drawings/cells/cell.ts';
import type { Point } from '../../drawings/cells/cell-attributes.ts';
import type { LinkRouting } from '../../drawings/cells/cell-styles.ts';
import { trackCellChangeOperation } from '../../drawings/changes/cell-operations.ts';
import { trackAddCellToPartOperation, trackRemoveCellFromPartOperation } from '../../drawings/changes/cell-part-operations.ts';
import { pasteDrawingElements } from '../../drawings/changes/clipboard-access.ts';
import { trackDeleteParts } from '../../drawings/changes/delete-parts.ts';
import { SourceConnectionPoint, TargetConnectionPoint } from '../../drawings/changes/link-properties.ts';
import { setWithUndo } from '../../drawings/changes/property-host.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import type { StickySettings } from '../../drawings/figures/sticky-settings.ts';
import type { AddFigure } from '../figure-operations.ts';
import { MergePartsDialog } from '../parts/merge-parts-dialog.gts';
import { ChoosePartPopover } from '../parts/part-chooser.gts';
import type { DrawingsUIController } from '../ui-controller.ts';
import type { SheetActionManager } from './sheet-action-manager.ts';

/** What the canvas offers to its menu. */
export interface ContextMenuHost {
  /** False when nothing was copied. */
  readonly copyElements: (elements: readonly ElementCell[]) => Promise<boolean>;
  /** With undo. False when there was nothing to delete. */
  readonly deleteCells: (cells: readonly Cell[]) => boolean;
  readonly findSelectedPartsOnCanvas: () => void;
  readonly addFigure: AddFigure;
  readonly openCropImageModal?: ((image: ElementCell) => void) | undefined;
  readonly stickySettings: StickySettings;
  readonly changePartStencil: (stencilName: string) => void;
  readonly uiController: DrawingsUIController;
  /** Where the click was, in the window. */
  readonly pointer?: Point | undefined;
}

type Items = readonly MenuItem[];

export function canvasMenuItems(manager: SheetActionManager, host: ContextMenuHost): Items {
  const { selectedLink, selectedElements } = manager.paper;
  const groups = [
    clipboardItems(manager, host),
    ...selectionGroups(manager, host, selectedLink, selectedElements),
    findItems(manager, host),
  ];
  return groups.filter(({ length }) => length).flatMap((items) => [...items, separator]);
}

function selectionGroups(manager: SheetActionManager, host: ContextMenuHost, link: LinkCell | undefined, elements: readonly ElementCell[]) {
  const history = [
    manager.menuItem('Undo', 'undo', { accelerator: 'CommandOrControl+Z' }),
    manager.menuItem('Redo', 'redo', { accelerator: 'CommandOrControl+Shift+Z' }),
  ];
  const order: MenuItem = {
    label: 'Order',
    id: 'order',
    submenu: [
      manager.menuItem('Bring Forward', 'bringForward'),
      manager.menuItem('Send Backward', 'sendBackward'),
      manager.menuItem('Send to Back', 'sendToBack'),
      manager.menuItem('Bring to Front', 'bringToFront'),
    ],
  };
  const group: MenuItem = {
    label: 'Group',
    id: 'group',
    submenu: [manager.menuItem('Group', 'groupElements'), manager.menuItem('Ungroup', 'ungroupElements')],
  };
  const isSomeFree = manager.paper.selectedCells.some(({ isLocked }) => !isLocked);
  const lock = manager.menuItem(isSomeFree ? 'Lock' : 'Unlock', 'toggleLock');
  const toggles = [toggleItem(manager, 'toggleGuides', 'Guides'), toggleItem(manager, 'toggleGrid', 'Grid')];
  const sheet = [
    manager.menuItem('Add Sheet', 'addSheet'),
    manager.menuItem('Duplicate Sheet And Descriptions', 'duplicateSheets'),
    manager.menuItem('Delete Sheet and Descriptions', 'deleteSheet'),
    manager.menuItem('Export Sheet and Descriptions', 'exportSheet'),
  ];
  const { width, height } = manager.canvas;
  const newFigure = command('New Figure on this Sheet', () => host.addFigure({ x: width / 2, y: height / 2 }, { activate: true }), {
    id: 'addFigure',
  });
  const remove = command('Delete Element', () => host.deleteCells(manager.paper.selectedCells.filter(canDelete)), {
    id: 'drawingsDelete',
    accelerator: 'Backspace',
  });

  if (manager.figureSelected) return [history, toggles, [order], sheet, [newFigure, manager.menuItem('Delete Figure', 'deleteFigure')]];
  if (link) return [[remove], history, linkItems(manager, host, link), [order, lock], partItems(manager, host)];
  if (!elements.length) return [history, toggles, sheet, [newFigure]];
  return [[remove], history, elementItems(manager, host, elements), [group, order, lock], partItems(manager, host)];
}

/** Links go even when they are locked. */
export const canDelete = (cell: Cell): boolean => cell.isLink || !(cell.isFigure || cell.isLocked);
export const canCopy = (element: ElementCell): boolean => !element.isFigure && !element.isLocked;

function clipboardItems(manager: SheetActionManager, host: ContextMenuHost): Items {
  const { page, paper } = manager;
  const { services, undoStack } = page;
  const { selectedElements } = paper;
  const enabled = selectedElements.length > 0 && !manager.figureSelected;
  const copied = selectedElements.filter(canCopy);
  const copy = async () => copied.length > 0 && host.copyElements(copied);
  const paste = (linkCellsToSource: boolean) => pasteDrawingElements(services, page.getActiveFigure(), undoStack, linkCellsToSource);
  const key = (letter: string) => `CommandOrControl+${letter}`;
  return [
    command('Cut', async () => (await copy()) && host.deleteCells(copied), { id: 'drawingsCut', accelerator: key('X'), enabled }),
    command('Copy', copy, { id: 'drawingsCopy', accelerator: key('C'), enabled }),
    command('Paste', () => paste(true), { id: 'drawingsPaste', accelerator: key('V') }),
    command('Paste with New Number', () => paste(false), { id: 'drawingsPasteWithNewNumber', accelerator: key('Shift+B') }),
  ];
}

/** Its words say what it does, so it has no tick. */
function toggleItem(manager: SheetActionManager, actionId: string, name: string): MenuItem {
  const { isOn, execute } = manager.get(actionId);
  return { id: actionId, label: `${isOn ? 'Hide' : 'Show'} ${name}`, click: execute };
}

function elementItems(manager: SheetActionManager, host: ContextMenuHost, elements: readonly ElementCell[]): Items {
  const { selectedImage } = manager;
  const { openCropImageModal } = host;
  if (selectedImage) return openCropImageModal ? [command('Crop', () => openCropImageModal(selectedImage), { id: 'crop' })] : [];
  if (manager.get('editEquation').isEnabled) return [manager.menuItem('Edit Equation', 'editEquation')];
  const enabled = elements.length === 1;
  return [
    command('Edit Points', () => manager.paper.showPathEditor(), { id: 'editPoints', enabled: manager.paper.canEditPath }),
    command('Set as Default Stencil', () => host.changePartStencil(elements[0]!.shape), { id: 'changePartStencil', enabled }),
  ];
}

const routings: readonly (readonly [label: string, id: string, routing: LinkRouting])[] = [
  ['Straight', 'linkRoutingStraight', 'straight'],
  ['Curved', 'linkRoutingCurved', 'curved'],
  ['Orthogonal', 'linkRoutingOrthogonal', 'orthogonal'],
  ['Orthogonal left', 'linkRoutingOrthogonalLeft', 'oneSideLeft'],
  ['Orthogonal right', 'linkRoutingOrthogonalRight', 'oneSideRight'],
  ['Orthogonal top', 'linkRoutingOrthogonalTop', 'oneSideTop'],
  ['Orthogonal bottom', 'linkRoutingOrthogonalBottom', 'oneSideBottom'],
];

function linkItems({ page, paper }: SheetActionManager, { stickySettings }: ContextMenuHost, link: LinkCell): Items {
  const { services, undoStack } = page;
  const figure = page.getActiveFigure();
  const host = { services, undoStack, stickySettings, figure, link };
  const connect = (word: string, Property: typeof SourceConnectionPoint): MenuItem => {
    const to = (value: 'anchor' | 'default') => () => void (new Property(host).value = value);
    const id = `linkConnect${word}`;
    return {
      label: `Connect ${word}`,
      id,
      submenu: [
        command('To Anchor Point', to('anchor'), { id: `${id}ToAnchor` }),
        command('To Outline', to('default'), { id: `${id}ToOutline` }),
      ],
    };
  };
  const anchor = (word: string, end: 'source' | 'target'): MenuItem => {
    const id = `linkAnchor${word}`;
    const toBorder = () => moveLinkAnchorToBoundary(link.model.findView(paper.paper) as dia.LinkView as never, end);
    return {
      label: `Anchor ${word}`,
      id,
      submenu: [
        command('To Center', () => moveLinkAnchorToCenter(link.model, end), { id: `${id}ToCenter` }),
        command('To Border', toBorder, { id: `${id}ToBorder`, enabled: link[end]?.id !== undefined }),
      ],
    };
  };
  const routingItems = routings.map(([label, id, routing]) =>
    command(label, () => setWithUndo(undoStack, figure, [link], { routing }), { id }),
  );
  return [
    { label: 'Routing', id: 'linkRouting', submenu: routingItems },
    connect('Start', SourceConnectionPoint),
    connect('End', TargetConnectionPoint),
    anchor('Start', 'source'),
    anchor('End', 'target'),
  ];
}

function partItems(manager: SheetActionManager, host: ContextMenuHost): Items {
  const { page, paper, selectedParts, selectedPart: part } = manager;
  const { services, undoStack } = page;
  const [cell, second] = paper.selectedCells;
  const figure = page.getActiveFigure();
  const isFree = { enabled: !second && !part };
  const isNumbered = { enabled: !second && !!part };
  const choosePart = (header: string, distance: number, onPartChosen: (chosen: DocumentPart) => void) => {
    const { x, y } = host.pointer ?? { x: 100 - distance, y: 100 - distance };
    manager.vorlane.render(ChoosePartPopover, { services, part, anchorX: x + distance, anchorY: y + distance, header, onPartChosen });
  };
  const changePart = ({ id }: DocumentPart) => {
    const operation = trackCellChangeOperation(figure, [cell!], ['partId'], () => (cell!.partId = id));
    if (operation) undoStack.add(operation);
  };
  const merge = (mergeIntoPart: DocumentPart) =>
    manager.vorlane.render(MergePartsDialog, { services, partsToMerge: [part!], mergeIntoPart });
  const deleteBoth = () => {
    host.deleteCells(paper.selectedCells);
    undoStack.add(trackDeleteParts(services, selectedParts));
  };
  return [
    command('New Part', () => undoStack.add(trackAddCellToPartOperation(figure, cell!)), { id: 'addNumber', ...isFree }),
    command('Change Part', () => choosePart('Choose a new Part', 40, changePart), { id: 'changePart', enabled: !second }),
    command('Delete Number', () => undoStack.add(trackRemoveCellFromPartOperation(figure, part!, cell!)), {
      id: 'deleteNumber',
      ...isNumbered,
    }),
    command('Merge Parts', () => choosePart(`Merge Part ${part!.fullNumber} Into`, 20, merge), { id: 'mergeParts', ...isNumbered }),
    command('Delete Part And Element', deleteBoth, { id: 'deletePartAndElement', ...isNumbered }),
    command('View In Parts List', () => host.uiController.scrollToParts(selectedParts), { id: 'viewInPartsList', ...isNumbered }),
  ];
}

function findItems({ metrics }: SheetActionManager, { findSelectedPartsOnCanvas }: ContextMenuHost): Items {
  const find = () => {
    metrics.trackEvent({ event: 'v2.drawings.findOnCanvas', from: 'canvas context menu' });
    findSelectedPartsOnCanvas();
  };
  return [command('Find Part(s) on Canvas', find, { id: 'findPartOnCanvas', accelerator: 'CommandOrControl+Shift+F' })];
}
