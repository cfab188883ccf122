/**
 * The Insert, Format and Claims menus of the window in which a response is written.
 * The US and the European writer extend the manager and put their own items around those of `claimsMenu`.
 */
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { Action } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { EditorActionManager, separator } from '../../editor/actions/editor-action-manager.ts';
import { highlightActions, highlightMenuLabels, HighlightState } from '../../editor/actions/highlight-actions.ts';
import { insertActions, type InsertDialogs } from '../../editor/actions/insert-actions.ts';
import { textActions } from '../../editor/actions/text-actions.ts';
import { claimActions, generateClaimActions, type ClaimActionHost } from './claim-actions.ts';

export type ResponseWriterActionHost = Pick<InsertDialogs, 'insertImage'> &
  Omit<ClaimActionHost, 'getTemplatesPath' | 'editorService' | 'messageService'>;

/** Made with what the screen lends and what the manager adds. */
type ResponseWriterActionClass = { readonly actionId: string } & (new (init: any) => Action);

const withoutWordings = insertActions.filter(({ actionId }) => !['insertRange', 'insertCombination'].includes(actionId));

export const responseWriterActions: readonly ResponseWriterActionClass[] = [
  ...textActions,
  ...highlightActions,
  ...withoutWordings,
  ...generateClaimActions,
  ...claimActions,
];

export abstract class ResponseWriterActionsManager<
  Host extends ResponseWriterActionHost = ResponseWriterActionHost,
> extends EditorActionManager<Host> {
  @service declare protected readonly router: RouterService;

  /** The settings page of the claim templates. */
  abstract readonly transformationTemplateRouteName: string;

  override get actionInit() {
    return { ...super.actionInit, getTemplatesPath: () => this.router.urlFor(this.transformationTemplateRouteName) };
  }

  /** Each has a highlighter of its own, and paragraphs are never numbered here. */
  protected createWriterActions(classes: readonly ResponseWriterActionClass[]): ReadonlyMap<string, Action> {
    const { transformationTemplateRouteName, host, actionInit } = this;
    return new Map(
      classes.map((Class) => {
        const { actionId } = Class;
        const own = { actionId, enableParagraphNumbering: false, highlightState: new HighlightState() };
        return [actionId, new Class({ transformationTemplateRouteName, ...host, ...actionInit, ...own })];
      }),
    );
  }

  get appMenu(): readonly MenuItem[] {
    return [this.insertMenu(), this.formatMenu(), { label: 'Claims', id: 'claimsMenu', submenu: this.claimsMenu() }];
  }

  override formatMenu(): MenuItem {
    const { label, submenu = [] } = super.formatMenu();
    return { label, submenu: [...submenu, separator, ...highlightMenuLabels.map(([actionId, name]) => this.menuItem(name, actionId))] };
  }

  claimsMenu(): readonly MenuItem[] {
    return [
      this.menuItem('Delete Claims', 'deleteClaims'),
      {
        label: 'Generate',
        id: 'generateMenu',
        submenu: [
          this.menuItem('Duplicate Claims', 'duplicateClaims'),
          separator,
          this.menuItem('CRM Claims', 'crmClaims'),
          this.menuItem('Apparatus Claims', 'apparatusClaims'),
          this.menuItem('Dependent CRM Claims', 'dependentCrmClaims'),
          this.menuItem('Dependent Apparatus Claims', 'dependentApparatusClaims'),
          separator,
          this.menuItem('Define Claim Template...', 'defineClaimTemplate'),
          separator,
          ...this.maybeMenuItem('Elaborate Text', 'elaborate'),
        ],
      },
    ];
  }
}
