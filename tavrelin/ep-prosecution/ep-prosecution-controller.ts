/** The window of a European response: which menus it has. */
import { tracked } from '@glimmer/tracking';
import type { MenuItem } from '../common/menus/menu-item.ts';
import { ProsecutionController } from '../prosecution/prosecution-controller.ts';
import { chemistryItems, searchItem, toolsPage, type ProsecutionMenuExtensions } from '../prosecution/prosecution-menu.ts';
import type { EPPackage } from './ep-package.ts';

const tools = 'ep-prosecution.tools';
type Page = readonly [label: string, id: string, name: string, isOfBuiltPackage?: true];
const settingsPages: readonly Page[] = [
  ['Document Styles...', 'settings_document_styles', 'document-styles'],
  ['Header and Footer...', 'settings_header_footer', 'header-footer'],
  ['Claim Template...', 'settings_claim_template', 'claims', true],
  ['Attorney Signature', 'settings_attorney_signature', 'attorney-signature'],
  ['Profanity Lists...', 'settings_profanity_lists', 'profanity', true],
  ['Generative AI...', 'settings_generative_ai', 'generative-ai'],
  ['Auto Text...', 'settings_auto_text', 'auto-text', true],
];

export class EPProsecutionController extends ProsecutionController {
  readonly fileType = 'ep-prosecution';
  /** While its pages are shown. */
  @tracked builtPackage: EPPackage | undefined;

  protected get searchRoute(): string | undefined {
    return this.services.epProsecution.isPackageBuilt ? `${tools}.advanced-search` : undefined;
  }

  protected get menuExtensions(): ProsecutionMenuExtensions {
    const { prosecutionEvent, isPackageBuilt } = this.services.epProsecution;
    const pages = settingsPages.filter(([, , , isOfBuiltPackage]) => isPackageBuilt || !isOfBuiltPackage);
    const submenu: readonly MenuItem[] = [
      ...pages.map(([label, id, name]) => toolsPage(this, label, id, `${tools}.settings.${name}`)),
      ...(isPackageBuilt ? [searchItem(this, `${tools}.advanced-search`)] : []),
    ];
    return {
      hasOneWindow: !prosecutionEvent,
      fileItems: this.builtPackage?.fileItems ?? [],
      toolsItems: [
        ...(isPackageBuilt ? chemistryItems(this.appConfig.features, 'tools_chemdraw') : []),
        { label: 'Settings', id: 'settings', submenu },
      ],
      spellcheckerRoute: `${tools}.settings.user-dictionary`,
    };
  }
}
