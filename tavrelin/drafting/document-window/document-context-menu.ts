/** What a right click in the document offers: links of tags and lists, then the commands of the editor under the pointer. */
import type { Editor, Model } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { command } from '../../common/menus/menu-command.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { separator } from '../../editor/actions/editor-action-manager.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { highlightMenuLabels } from '../../editor/actions/highlight-actions.ts';
import { numberedListStyles } from '../../editor/actions/text-actions.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { TAG_SELECTOR } from '../../editor/tag-data.ts';
import { getTags } from '../../editor/tagging/tag.ts';
import { builtScreens } from '../built-screens.ts';
import type { InventionActionManager } from './invention-action-manager.ts';
import { alignmentItems, claimStyleItems, paragraphStyleItems } from '../../text-window/paragraph-actions.ts';
import { elementId, figureElementId } from '../../text-window/shown-document.ts';

/** What the thing under the pointer stands for. */
interface Pointed {
  readonly link?: string | undefined;
  readonly figure?: Figure | undefined;
  /** Tag values. */
  readonly termId?: string | undefined;
  readonly rGroupId?: string | undefined;
  /** Its thing is gone, or was never in this document. */
  readonly brokenTagId?: string | undefined;
}

export function contextMenuItems(manager: InventionActionManager, event: MouseEvent): readonly MenuItem[] {
  const target = event.target as Element;
  const surface = manager.editorService.getEditorContaining(target);
  const pointed = surface ? findTagged(manager, target) : findLink(manager, target);
  const groups = [
    linkItems(manager, pointed),
    ...(surface
      ? [brokenTagItems(surface.editor, pointed), ...editorGroups(manager, surface.editor.commands, pathOf(surface), pointed)]
      : []),
    surface ? chatItems(manager, surface.editor.model) : [],
  ];
  return groups.filter((items) => items.length).flatMap((items) => [...items, separator]);
}

const pathOf = ({ locator }: { readonly locator: object | undefined }) => (locator && 'path' in locator ? String(locator.path) : '');

function findTagged({ documentHost: { services } }: InventionActionManager, target: Element): Pointed {
  const tag = target.closest<HTMLElement>(TAG_SELECTOR);
  const { type, value = '' } = tag?.dataset ?? {};
  if (type === 'claim') {
    const claim = services.claims.claims.find(({ tagValue }) => tagValue === value);
    return { link: claim && `#${elementId(claim.contentFilePath)}` };
  }
  if (type === 'figure') {
    const figure = services.drawings.figures.find(({ id }) => id === value);
    return figure ? { figure, link: figureLink(services, figure) } : {};
  }
  if (tag?.dataset.broken) return { brokenTagId: tag.id };
  if (type === 'term') return { termId: services.terms.terms.find(({ tagValue }) => tagValue === value)?.tagValue };
  const field = tag ? undefined : target.closest<HTMLElement>('[data-field-type="r-group"]');
  const rGroup = type === 'r-group' ? value : field?.dataset.fieldValue;
  return rGroup ? { rGroupId: services.rGroups.rGroups.find(({ tagValue }) => tagValue === rGroup)?.tagValue } : {};
}

const LINK = '[data-nav-link]';

function findLink({ documentHost: { services } }: InventionActionManager, target: Element): Pointed {
  const row = target.closest('[role="treeitem"]');
  const element = target.closest<HTMLElement>(LINK) ?? row?.querySelector<HTMLElement>(LINK);
  if (!element) return {};
  const figure = services.drawings.figures.find(({ id }) => id === element.dataset.navLinkFigure);
  return { link: figure ? figureLink(services, figure) : element.dataset.navLink || element.getAttribute('href') || undefined, figure };
}

/** To its description; without one, to its sheet. */
function figureLink({ spec, drawings }: ServicesManager, figure: Figure): string {
  return `#${figureElementId(spec.fields, figure) ?? `sheet${drawings.sheets.indexOf(figure.sheet) + 1}`}`;
}

function linkItems({ documentHost: host, isInReviewMode, router }: InventionActionManager, { link, figure }: Pointed): MenuItem[] {
  if (!link) return [];
  const openDrawing = () => {
    const urlPath = router.urlFor('invention.drawings.sheet', { queryParams: { figure: figure!.id } });
    host.openWindow({ type: 'drawings', urlPath }).catch(captureException);
  };
  const canDraw = figure && !isInReviewMode && builtScreens.has('invention.drawings');
  return [
    command('Scroll to', () => host.scrollTo(link), { id: 'scrollTo' }),
    command('View in New Window', () => host.openWindow({ type: 'document', onRenderedEvent: ['scroll-to', link] }), {
      id: 'viewInNewWindow',
    }),
    ...(canDraw ? [command('Edit in Drawing Tool', openDrawing, { id: 'editInDrawingTool' })] : []),
  ];
}

function brokenTagItems({ model, commands }: Editor, { brokenTagId }: Pointed): readonly MenuItem[] {
  const tag = brokenTagId && getTags(model.document.getRoot()!).find(({ id }) => id === brokenTagId);
  return tag ? [command('Turn into Plain Text', () => commands.get('untagTag')!.execute(tag), { id: 'untag' })] : [];
}

/** Questions to the chat about the selected text. */
function chatItems({ documentHost: { chat, showPanel } }: InventionActionManager, model: Model): readonly MenuItem[] {
  const range = model.document.selection.getFirstRange()!;
  if (!chat || range.isCollapsed) return [];
  const submenu = chat.suggestPrompts(getRangeText(model, range).trim()).map(({ id, displayPrompt, suggest }) => {
    const ask = () => {
      showPanel?.('chat');
      return suggest();
    };
    return command(displayPrompt, ask, { id: `aiOption_${id}` });
  });
  const warning = chat.destination && { label: `The text is sent to ${chat.destination}`, enabled: false };
  return [{ label: 'Ask Kelvo AI Chat', id: 'askKelvoAI', submenu: [...submenu, ...(warning ? [separator, warning] : [])] }];
}

type Commands = { get(name: string): { readonly isEnabled: boolean; execute(): unknown } | undefined };

function editorGroups(manager: InventionActionManager, commands: Commands, path: string, pointed: Pointed): (readonly MenuItem[])[] {
  const { documentHost: host, isInReviewMode } = manager;
  const { SmallMolecule } = manager.appConfig.features;
  const isClaim = host.services.claims.claims.some(({ contentFilePath }) => contentFilePath === path);
  const isFigure = host.services.drawings.figures.some(({ detailedDescriptionPath }) => detailedDescriptionPath === path);
  const canTag = !!commands.get('insertTag');

  /** Opens the tools window at the thing; only with one under the pointer. */
  const edit = (label: string, id: string, route: string, value: string | undefined): readonly MenuItem[] => {
    if (!builtScreens.has(route)) return [];
    const urlPath = manager.router.urlFor(route);
    const open = () => host.openWindow({ type: 'tools', urlPath, onRenderedEvent: ['scroll-to', value!] });
    return [command(label, open, { id, enabled: !!value })];
  };
  const labels = manager.labelItems.filter(({ enabled }) => enabled);
  const remarks = manager.items([
    ['Add Comment', 'addCommentThread'],
    ['Delete Comment', 'removeCommentThread'],
    ['Accept Suggestion', 'acceptSuggestion'],
    ['Reject Suggestion', 'rejectSuggestion'],
  ]);
  if (isInReviewMode) return [remarks];
  return [
    ...(canTag
      ? [
          manager.items([
            ['Convert to Term', 'convertToTerm'],
            ['Remove as Term', 'removeAsTerm'],
          ]),
          [
            ...edit('Edit Term and Definition', 'editTerm', 'invention.tools.terms', pointed.termId),
            ...manager.items([['Insert Definition', 'insertDefinition']]),
          ],
        ]
      : []),
    manager.items([['Insert New Part Reference', 'insertNewPart']]),
    labels.length ? [{ label: 'Insert Label', submenu: labels }] : [],
    SmallMolecule
      ? [
          ...manager.items([
            ['Convert to R-Group', 'convertToRGroup'],
            ['Delete R-group', 'deleteRGroup'],
          ]),
          ...edit('Edit R-Group', 'editRGroup', 'invention.tools.r-groups', pointed.rGroupId),
        ]
      : [],
    formatItems(manager, commands, isClaim),
    tableItems(commands),
    commands.get('getChemicalData')?.isEnabled ? manager.items([['Import R-Groups', 'importRGroups']]) : [],
    remarks,
    ...(isClaim ? claimGroups(manager) : isFigure ? [manager.items([['Generate Figure Description', 'generateFigureDescription']])] : []),
  ];
}

function formatItems(manager: InventionActionManager, commands: Commands, isClaim: boolean): readonly MenuItem[] {
  const font = manager.items([
    ['Bold', 'bold'],
    ['Italic', 'italic'],
    ['Underline', 'underline'],
    ['Strikethrough', 'strikethrough'],
    ['Subscript', 'subscript'],
    ['Superscript', 'superscript'],
    ...(commands.get('styleParagraphs') ? [separator, ...(isClaim ? claimStyleItems : paragraphStyleItems)] : []),
    ...(commands.get('highlight') ? [separator, ...highlightMenuLabels.map(([actionId, name]) => [name, actionId] as const)] : []),
  ]);
  const numbers = manager.items([
    ['Continue Numbering', 'continueNumbering'],
    ['Restart Numbering', 'restartNumbering'],
    command('Numbered List Options...', manager.documentHost.openNumberedListOptions),
    separator,
    ['Default (from Style Template)', 'numberedListDefault'],
    ...numberedListStyles.map(([actionId, label]) => [label, actionId] as const),
  ]);
  const paragraph = manager.items([
    ...(commands.get('bulletedList')
      ? ([
          ['Bulleted List', 'bulletedList'],
          { label: 'Numbered List', id: 'numberedList', submenu: numbers },
          ['Decrease Indent', 'decreaseIndent'],
          ['Increase Indent', 'increaseIndent'],
        ] as const)
      : []),
    ...(commands.get('alignment') ? [separator, ...alignmentItems] : []),
  ]);
  return [
    { label: 'Font', submenu: font },
    ...(paragraph.length ? [{ label: 'Paragraph', submenu: paragraph }] : []),
    ...(commands.get('setPageColumns') ? [manager.columnsItem] : []),
  ];
}

const tableCommands = [
  ['Insert Row Above', 'insertTableRowAbove'],
  ['Insert Row Below', 'insertTableRowBelow'],
  ['Insert Column Left', 'insertTableColumnLeft'],
  ['Insert Column Right', 'insertTableColumnRight'],
  ['Delete Row', 'removeTableRow'],
  ['Delete Column', 'removeTableColumn'],
] as const;

/** Only with the caret in a table. */
function tableItems(commands: Commands): readonly MenuItem[] {
  if (!commands.get('insertTableRowAbove')?.isEnabled) return [];
  const submenu = tableCommands.map(([label, id]) => {
    const { isEnabled: enabled } = commands.get(id)!;
    return command(label, () => commands.get(id)!.execute(), { id, enabled });
  });
  return [{ label: 'Table', submenu }];
}

function claimGroups(manager: InventionActionManager): (readonly MenuItem[])[] {
  const add = manager.items([
    ['Dependent Sibling Claim', 'newSiblingClaim'],
    ['Dependent Child Claim', 'newChildClaim'],
    ['Independent Claim', 'newIndependentClaim'],
  ]);
  return [
    [
      { label: 'Add New Claim', submenu: add },
      ...manager.items([
        ['Duplicate Claim', 'duplicateClaims'],
        ['Delete Claim', 'deleteClaims'],
      ]),
    ],
    [{ label: 'Generate', submenu: manager.generateMenu }, ...manager.items([['Auto-Indent', 'autoIndentClaims']])],
  ];
}
