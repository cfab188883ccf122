/** The File and Tools menus of every window of a drafting document, and Search and Replace in the shell's Edit menu. */
import type RouterService from '@ember/routing/router-service';
import type { OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import type { FeatureFlags } from '../../lib/service-interfaces/feature-flags.ts';
import { command, withoutIdleSeparators } from '../common/menus/menu-command.ts';
import type { MenuItem } from '../common/menus/menu-item.ts';
import { searchKeys } from '../common/menus/search-and-replace-item.ts';
import shellBridge from '../common/shell-bridge.ts';
import { separator } from '../editor/actions/editor-action-manager.ts';
import type FileService from '../services/file.ts';
import { builtScreens } from './built-screens.ts';

/** What the menus ask of the window. */
export interface MenuWindow {
  readonly fileService: FileService;
  readonly router: RouterService;
  readonly features: FeatureFlags;
  readonly isInReviewMode: boolean;
  readonly openWindow: { perform(options: OpenWindowOptions): Promise<unknown> };
  readonly save: (as?: 'as') => Promise<unknown>;
  readonly openExportModal: () => void;
  readonly openPageSetup: () => void;
  readonly merge: { readonly chooseFile: () => void };
  readonly takeHeapSnapshot: { perform(): Promise<unknown> };
  readonly signOut: () => unknown;
  readonly editProfile: () => unknown;
}

type Extra = Omit<MenuItem, 'label' | 'click'>;

export function fileMenu(window: MenuWindow): MenuItem {
  const { fileService: file } = window;
  const recent = file.recentFiles.map(({ path }) => command(shellBridge.system.path.basename(path), () => file.openFile.perform({ path })));
  return {
    label: 'File',
    submenu: [
      command('Open (.kv, .qv, .docx)', () => file.openFile.perform(), { id: 'openFile', accelerator: 'CommandOrControl+O' }),
      command('New File', () => shellBridge.invokeIpcCommand('openNewFileWindow'), { accelerator: 'CommandOrControl+N' }),
      { label: 'Recent Files', submenu: recent },
      command('Open from Drafting Library', () => shellBridge.invokeIpcCommand('openContentRepositoryWindow')),
      command('New Window', () => window.openWindow.perform({ type: 'document' })),
      command('Close', () => file.closeFile(), { accelerator: 'CommandOrControl+W' }),
      separator,
      command('Save', () => window.save(), { id: 'saveKvFile', accelerator: 'CommandOrControl+S' }),
      command('Save As...', () => window.save('as'), { id: 'saveKvFileAs', accelerator: 'CommandOrControl+Shift+S' }),
      command('Export...', window.openExportModal, { id: 'export', accelerator: 'CommandOrControl+Shift+E' }),
      separator,
      command('Merge Content...', window.merge.chooseFile, { id: 'import' }),
      separator,
      command('Page Setup...', window.openPageSetup, { id: 'pageSetup' }),
      separator,
      command('Sign Out', window.signOut),
      command('Edit Profile', window.editProfile),
    ],
  };
}

export const searchRoute = 'invention.tools.advanced-search';

export function toolsMenu(window: MenuWindow): MenuItem {
  const { features, isInReviewMode, router, openWindow } = window;
  const isWritable = { enabled: !isInReviewMode };
  /** Nothing for a screen that is still to be built, or that the organisation has switched off. */
  const page = (label: string, id: string, route: string, extra: Extra = {}, isShown: unknown = true): MenuItem[] =>
    isShown && builtScreens.has(route)
      ? [command(label, () => openWindow.perform({ type: 'tools', urlPath: router.urlFor(route) }), { id, ...extra })]
      : [];
  const settings = (label: string, id: string, name: string, isShown?: unknown) =>
    page(label, id, `invention.tools.settings.${name}`, {}, isShown);

  const settingsMenu = [
    ...settings('Document Styles...', 'tools_documentStyles', 'document-styles'),
    ...settings('Drawing Styles...', 'tools_drawingStyles', 'drawing-styles', !!features.DrawingStyles),
    ...settings('Claim Settings...', 'tools_claims', 'claims'),
    ...settings('Figure Settings...', 'tools_figures', 'figures'),
    ...settings('Flag Preferences...', 'tools_flagPreferences', 'flag-preferences'),
    ...settings('Terms and Definitions...', 'tools_termsDefinitions', 'terms'),
    ...settings(
      'Range and Combination...',
      'tools_rangeCombo',
      'range-combo',
      !!(features.SmallMolecule || features.LargeMolecule || features.RangeComboInsertion),
    ),
    ...settings('Profanity Lists...', 'tools_profanityLists', 'profanity'),
    ...settings('Generative AI...', 'tools_generativeAI', 'generative-ai'),
    ...settings('Auto Text...', 'tools_autoText', 'auto-text'),
    ...settings('Preferences...', 'tools_preferences', 'preferences'),
  ];
  const items = [
    ...(builtScreens.has('invention.drawings')
      ? [command('Drawing Tool...', () => openWindow.perform({ type: 'drawings' }), { id: 'tools_drawingTool', ...isWritable })]
      : []),
    ...(features.ChemDrawJS && builtScreens.has('chemdraw-editor')
      ? [command('ChemDraw Tool...', () => shellBridge.invokeIpcCommand('openChemdrawEditor'), { id: 'tools_chemDrawTool', ...isWritable })]
      : []),
    separator,
    ...page('Terms Manager...', 'tools_termsManager', 'invention.tools.terms', isWritable),
    ...page('Sequences Manager...', 'tools_sequencesManager', 'invention.tools.sequences', isWritable, features.LargeMolecule),
    ...page('R-groups Manager...', 'tools_rGroupsManager', 'invention.tools.r-groups', isWritable, features.SmallMolecule),
    ...page('Compounds Manager...', 'tools_compoundsManager', 'invention.tools.compounds', isWritable, features.SmallMolecule),
    ...page('Consistency Review...', 'tools_consistencyReview', 'invention.tools.consistency.index'),
    ...page('Proofreading Overview...', 'tools_proofreadingOverview', 'invention.tools.overview'),
    ...(settingsMenu.length ? [{ label: 'Settings', id: 'tools_settings', ...isWritable, submenu: settingsMenu }] : []),
    ...page('Claim Tree...', 'tools_claimTree', 'invention.tools.claim-tree', isWritable),
    ...page(
      'Drafting Library...',
      'tools_draftingLibrary',
      'invention.tools.drafting-library',
      isWritable,
      features.ToolsWindowDraftingLibrary,
    ),
    ...page('Search and Replace...', 'tools_advancedSearch', searchRoute, { accelerator: searchKeys() }),
    ...page('Spellchecker...', 'tools_spellchecker', 'invention.tools.settings.user-dictionary'),
    separator,
    ...(features.EnableHeapSnapshots
      ? [command('Take memory snapshot...', () => window.takeHeapSnapshot.perform(), { id: 'takeMemorySnapshot' })]
      : []),
  ];
  return { label: 'Tools', submenu: withoutIdleSeparators(items) };
}
