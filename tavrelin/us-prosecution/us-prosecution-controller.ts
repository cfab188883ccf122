/** The window of a US response: which menus it has, and its way from page to page. */
import { tracked } from '@glimmer/tracking';
import { ProsecutionController } from '../prosecution/prosecution-controller.ts';
import { chemistryItems, searchItem, toolsPage, type ProsecutionMenuExtensions } from '../prosecution/prosecution-menu.ts';
import type { PackageEditor } from './editor/package-editor.ts';

const tools = 'us-prosecution.package.tools';
const toolsPages: readonly (readonly [label: string, id: string, route: string])[] = [
  ['Boilerplate Inserts', 'openBoilerPlateInserts', 'boilerplate-inserts'],
  ['Generative AI...', 'tools_generativeAI', 'settings.generative-ai'],
  ['Auto Text', 'openAutoText', 'settings.auto-text'],
  ['Claim Template', 'openClaimTemplate', 'settings.claims'],
  ['Claim Tree', 'openClaimTree', 'claim-tree'],
];

export class USProsecutionController extends ProsecutionController {
  readonly fileType = 'us-prosecution';
  /** Once the package is generated. */
  @tracked packageEditor: PackageEditor | undefined;

  protected get searchRoute(): string | undefined {
    return this.packageEditor && `${tools}.advanced-search`;
  }
  protected get menuExtensions(): ProsecutionMenuExtensions {
    const { packageEditor } = this;
    if (!packageEditor) return { hasOneWindow: true, spellcheckerRoute: 'spellchecker-tools' };
    const toolsItems = [
      ...toolsPages.map(([label, id, route]) => toolsPage(this, label, id, `${tools}.${route}`)),
      ...chemistryItems(this.appConfig.features, 'tools_chemDrawTool'),
      searchItem(this, `${tools}.advanced-search`),
    ];
    return { fileItems: packageEditor.fileItems, toolsItems, spellcheckerRoute: `${tools}.settings.user-dictionary` };
  }
}
