/**
 * The commands of the window in which an application is written, and its menus: View, Specification, Drawings, Terms, Review;
 * in review mode Insert, Format, Review. An item whose action is not in the list is left out.
 */
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import type { Action } from '../../../tolvenic/action.ts';
import { pageZoomActions, type ZoomManager } from '../../../tolvenic/page-zoom.ts';
import { command, withoutIdleSeparators } from '../../common/menus/menu-command.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { EditorActionManager, separator } from '../../editor/actions/editor-action-manager.ts';
import { highlightActions, highlightMenuLabels, HighlightState } from '../../editor/actions/highlight-actions.ts';
import { insertActions, type InsertDialogs } from '../../editor/actions/insert-actions.ts';
import { reviewActions } from '../../editor/actions/review-actions.ts';
import { textActions } from '../../editor/actions/text-actions.ts';
import type { ChatSession } from '../../llm/chat-session.ts';
import type AppConfigService from '../../services/app-config.ts';
import { builtScreens } from '../built-screens.ts';
import { ImportRGroups } from '../chemistry/import-r-groups.ts';
import { claimActions, generateClaimActions, type ClaimActionHost } from '../../text-window/claims/claim-actions.ts';
import { termActions } from '../terms/term-actions.ts';
import { documentReviewActions } from '../../text-window/document-review-actions.ts';
import { contextMenuItems } from './document-context-menu.ts';
import { drawingActions } from './drawing-actions.ts';
import { GenerateFigureDescription } from './generate-figure-description.ts';
import { documentInfoItems, getLabelNames, insertFollowingText, InsertLabel, InsertNewPart, NEW_LABEL } from './insert-references.ts';
import { historyActions, type MoveHistory } from '../../text-window/move-history.ts';
import { alignmentItems, paragraphActions, paragraphStyleItems } from '../../text-window/paragraph-actions.ts';
import { zoomMenu } from '../../text-window/zoom-menu.ts';

export interface InventionActionHost extends Partial<InsertDialogs>, Pick<ClaimActionHost, 'getSelectedClaimFields' | 'selectClaim'> {
  readonly services: ServicesManager;
  readonly openWindow: (options: OpenWindowOptions) => Promise<unknown>;
  /** Takes the id of an element or a sheet, with its "#". */
  readonly scrollTo: (target: string) => void;
  readonly openNumberedListOptions: () => void;
  readonly zoomManager: ZoomManager;
  readonly moves: MoveHistory;
  readonly chat?: ChatSession | undefined;
  /** Names a tab of the side panel. */
  readonly showPanel?: (id: string) => void;
}

/** Made with the host record and what the manager adds. */
type InventionActionClass = { readonly actionId: string } & (new (init: any) => Action);

/** Other rooms add theirs here: terms, drawings, chemistry. */
const actionClasses: readonly InventionActionClass[] = [
  ...textActions,
  ...historyActions, // in place of those for one text
  ...paragraphActions,
  ...highlightActions,
  ...insertActions,
  ...reviewActions,
  ...documentReviewActions,
  ...claimActions,
  ...generateClaimActions,
  ...pageZoomActions,
  InsertNewPart,
  ...insertFollowingText,
  GenerateFigureDescription,
  ...drawingActions,
  ...termActions,
  ImportRGroups,
];

const generatedClaims = [
  ['CRM Claims', 'crmClaims'],
  ['Apparatus Claims', 'apparatusClaims'],
  ['Dependent CRM Claims', 'dependentCrmClaims'],
  ['Dependent Apparatus Claims', 'dependentApparatusClaims'],
  ['Elaborate Text', 'elaborate'],
  separator,
  ['Flowchart', 'flowchartFromClaim'],
  ['Summary', 'summaryFromClaims'],
  separator,
  ['Define Claim Template...', 'defineClaimTemplate'],
] as const;

/** A label with its action, a submenu, or a finished item. */
type Entry = readonly [label: string, actionId: string] | MenuItem;

export class InventionActionManager extends EditorActionManager<InventionActionHost> {
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service declare readonly router: RouterService;
  readonly actions: ReadonlyMap<string, Action>;
  private readonly labels = new Map<string, InsertLabel>();

  constructor(owner: Owner, host: InventionActionHost) {
    super(owner, host);
    const init = {
      ...host,
      ...this.actionInit,
      enableParagraphNumbering: host.services.caseData.enableParagraphNumbering,
      highlightState: new HighlightState(),
      transformationTemplateRouteName: 'invention.tools.settings.claims',
      router: this.router,
      getTemplatesPath: () => this.router.urlFor('invention.tools.settings.claims'),
    };
    const needed: Readonly<Record<string, unknown>> = {
      defineClaimTemplate: builtScreens.has('invention.tools.settings.claims'),
      insertRange: host.openInsertRangeModal,
      insertCombination: host.openInsertCombinationModal,
    };
    const isBuilt = ({ actionId }: InventionActionClass) => !(actionId in needed) || !!needed[actionId];
    this.actions = new Map(
      actionClasses.filter(isBuilt).map((Class) => [Class.actionId, new Class({ ...init, actionId: Class.actionId })]),
    );
  }

  get documentHost(): InventionActionHost {
    return this.host;
  }
  get isInReviewMode(): boolean {
    return this.host.services.caseData.isInReviewMode;
  }

  get appMenu(): readonly MenuItem[] {
    return this.isInReviewMode
      ? [this.insertMenu(), this.formatMenu(), this.reviewMenu()]
      : [zoomMenu(this), this.specificationMenu(), this.drawingsMenu(), this.termsMenu(), this.reviewMenu()].filter(
          ({ submenu }) => submenu?.length,
        );
  }

  getContextMenuItems = (event: MouseEvent): readonly MenuItem[] => contextMenuItems(this, event);

  /** Items without an action fall away, and so do menus without items. */
  items(entries: readonly Entry[]): readonly MenuItem[] {
    const items = entries.flatMap((entry): readonly MenuItem[] => {
      if (!Array.isArray(entry)) return (entry as MenuItem).submenu?.length === 0 ? [] : [entry as MenuItem];
      return this.maybeMenuItem(...(entry as readonly [string, string]));
    });
    return withoutIdleSeparators(items);
  }
  private menu(label: string, entries: readonly Entry[], id?: string): MenuItem {
    return { label, ...(id && { id }), submenu: this.items(entries) };
  }

  get generateMenu(): readonly MenuItem[] {
    return this.items(generatedClaims as readonly Entry[]);
  }

  /** One for each name of a label that the document knows. */
  get labelItems(): readonly MenuItem[] {
    return [...getLabelNames(this.host.services.labelsManager), NEW_LABEL].map((name) => {
      const action = this.labels.get(name) ?? new InsertLabel({ actionId: `label-${name}`, name, editorService: this.editorService });
      this.labels.set(name, action);
      return { label: name, id: action.actionId, enabled: action.isEnabled, click: action.execute };
    });
  }

  specificationMenu(): MenuItem {
    return this.menu('Specification', [
      ['New Independent Claim', 'newIndependentClaim'],
      this.menu('New Dependent Claim', [
        ['New Sibling Claim', 'newSiblingClaim'],
        ['New Child Claim', 'newChildClaim'],
      ]),
      ['Duplicate Claims', 'duplicateClaims'],
      ['Delete Claims', 'deleteClaims'],
      { label: 'Generate from Selected Claims', submenu: this.generateMenu },
      ['Auto-Indent Claims', 'autoIndentClaims'],
      separator,
      ['Generate Figure Description', 'generateFigureDescription'],
      this.menuItem('Renumber Parts', 'renumberParts', { id: 'specRenumberParts' }),
      this.menu('Add/Remove Part Numbers in Claims && Abstract', [
        ['Add Part Numbers in Claims && Abstract', 'addPartNumbersInClaimsAndAbstract'],
        ['Remove Part Numbers in Claims && Abstract', 'removePartNumbersInClaimsAndAbstract'],
      ]),
      separator,
      this.insertMenu({ withReferences: true }),
      this.formatMenu(),
    ]);
  }

  drawingsMenu(): MenuItem {
    return this.menu('Drawings', [
      ['New Sheet...', 'newSheet'],
      ['Drawing Tool...', 'drawingTool'],
      ['Generate Flowchart from Claim', 'flowchartFromClaim'],
      ['Generate Figure Description', 'generateFigureDescription'],
      this.menuItem('Renumber Parts', 'renumberParts', { id: 'drawingsRenumberParts' }),
    ]);
  }

  termsMenu(): MenuItem {
    const rGroups: readonly Entry[] = [
      separator,
      ['Convert to R-Group', 'convertToRGroup'],
      ['Delete R-Group', 'deleteRGroup'],
      ['Find and Tag R-Groups', 'findAndTagRGroups'],
    ];
    return this.menu('Terms', [
      ...this.toolsPage('Terms Manager...', 'termsManager', 'invention.tools.terms'),
      ['Find and Tag Terms', 'findAndTagTerms'],
      ['Add New Term', 'addNewTerm'],
      ['Import Terms', 'importTerms'],
      separator,
      ['Convert to Term', 'convertToTerm'],
      ['Remove as Term', 'removeAsTerm'],
      ...(this.appConfig.features.SmallMolecule ? rGroups : []),
      separator,
      ['Insert Glossary', 'insertGlossary'],
      ['Insert All Definitions...', 'insertAllDefinitions'],
    ]);
  }

  reviewMenu(): MenuItem {
    return this.menu('Review', [
      ['Add Comment', 'addCommentThread'],
      ['Delete Comment', 'removeCommentThread'],
      ['Delete All Comments', 'deleteAllComments'],
      separator,
      ['Accept Suggestion', 'acceptSuggestion'],
      ['Accept All Suggestions', 'acceptAllSuggestions'],
      ['Reject Suggestion', 'rejectSuggestion'],
      ['Reject All Suggestions', 'rejectAllSuggestions'],
      separator,
      ['Previous Comment or Suggestion', 'prevAnnotation'],
      ['Next Comment or Suggestion', 'nextAnnotation'],
      separator,
      ...this.toolsPage('Consistency Review...', 'checkConsistency', 'invention.tools.consistency.index'),
      ...this.toolsPage('Proofreading Overview...', 'proofreadingOverview', 'invention.tools.overview'),
    ]);
  }

  private toolsPage(label: string, id: string, route: string): readonly MenuItem[] {
    if (!builtScreens.has(route)) return [];
    return [command(label, () => this.host.openWindow({ type: 'tools', urlPath: this.router.urlFor(route) }), { id })];
  }

  override insertMenu({ withReferences = false } = {}): MenuItem {
    const { label, submenu = [] } = super.insertMenu();
    const { SmallMolecule, LargeMolecule, RangeComboInsertion } = this.appConfig.features;
    const wordings: readonly Entry[] = [
      ['Range...', 'insertRange'],
      ['Combination...', 'insertCombination'],
    ];
    const references: readonly Entry[] = [
      separator,
      { label: 'Label', submenu: this.labelItems },
      ['Insert New Part Reference', 'insertNewPart'],
    ];
    return this.menu(label!, [
      ...submenu,
      ['Table', 'insertTable'],
      ['Parts List', 'insertPartsList'],
      { label: 'Document Info', submenu: this.items(documentInfoItems) },
      ...(SmallMolecule || LargeMolecule || RangeComboInsertion ? wordings : []),
      ...(withReferences ? references : []),
    ]);
  }

  override formatMenu(): MenuItem {
    const { label, submenu = [] } = super.formatMenu();
    return this.menu(label!, [
      ...submenu,
      separator,
      { label: 'Paragraph Style', submenu: this.items(paragraphStyleItems) },
      ...(this.host.services.caseData.enableParagraphNumbering ? [['Numbered Paragraph', 'paragraphNumbered'] as const] : []),
      { label: 'Alignment', submenu: this.items(alignmentItems) },
      { label: 'Highlight', submenu: this.items(highlightMenuLabels.map(([actionId, name]) => [name, actionId])) },
      separator,
      this.columnsItem,
    ]);
  }

  /** Columns change how the pages are laid out, which a reviewer leaves alone. */
  get columnsItem(): MenuItem {
    const item = this.menuItem('Two Columns', 'twoColumns');
    return { ...item, enabled: item.enabled && !this.isInReviewMode };
  }
}
