/** The pages of the tools window and of its settings, in the order of their lists. Those that are not built stay away. */
import type { FeatureFlags } from '../../../lib/service-interfaces/feature-flags.ts';
import { builtScreens } from '../built-screens.ts';
import type { SettingsPage } from './settings/settings-frame.gts';
import type { ToolsPage } from './tools-frame.gts';

interface Listed {
  /** Without it, the page is left out. */
  readonly needs?: (features: FeatureFlags) => unknown;
  /** Stays while the document is reviewed, as in the Tools menu. */
  readonly isForReview?: true;
}

const toolsPages: readonly (ToolsPage & Listed)[] = [
  { id: 'terms', label: 'Terms', icon: 'term' },
  { id: 'sequences', label: 'Sequences', icon: 'sequence', needs: ({ LargeMolecule }) => LargeMolecule },
  { id: 'compounds', label: 'Compounds', icon: 'compound', needs: ({ SmallMolecule }) => SmallMolecule },
  { id: 'r-groups', label: 'R-groups', icon: 'rGroup', needs: ({ SmallMolecule }) => SmallMolecule },
  { id: 'consistency', label: 'Consistency', icon: 'consistency', isForReview: true },
  { id: 'overview', label: 'Proofread', icon: 'proofreading', isForReview: true },
  { id: 'claim-tree', label: 'Claim tree', icon: 'claimTree' },
  { id: 'advanced-search', label: 'Search', icon: 'search', isForReview: true },
  {
    id: 'drafting-library',
    label: 'Library',
    icon: 'draftingLibrary',
    needs: ({ ToolsWindowDraftingLibrary }) => ToolsWindowDraftingLibrary,
  },
  { id: 'settings', label: 'Settings', icon: 'settings', isApart: true },
];

const settingsPages: Readonly<Record<'ofDocument' | 'ofUser', readonly (SettingsPage & Listed)[]>> = {
  ofDocument: [
    { id: 'document-styles', label: 'Document Styles' },
    { id: 'drawing-styles', label: 'Drawing Styles', needs: ({ DrawingStyles }) => DrawingStyles },
    { id: 'claims', label: 'Claims' },
    { id: 'figures', label: 'Figures' },
    { id: 'flag-preferences', label: 'Flag Preferences' },
  ],
  ofUser: [
    { id: 'terms', label: 'Terms and Definitions' },
    {
      id: 'range-combo',
      label: 'Range and Combination',
      needs: ({ SmallMolecule, LargeMolecule, RangeComboInsertion }) => SmallMolecule || LargeMolecule || RangeComboInsertion,
    },
    { id: 'profanity', label: 'Profanity Lists' },
    { id: 'generative-ai', label: 'Generative AI' },
    { id: 'auto-text', label: 'Auto Text' },
    { id: 'user-dictionary', label: 'Spellchecker', isForReview: true },
    { id: 'preferences', label: 'Preferences' },
  ],
};

const TOOLS = 'invention.tools';
const SETTINGS = `${TOOLS}.settings`;

interface Shown {
  readonly features: FeatureFlags;
  readonly isInReviewMode: boolean;
}

const shown = <Page extends Listed & { readonly id: string }>(
  pages: readonly Page[],
  parent: string,
  { features, isInReviewMode }: Shown,
): readonly Page[] =>
  pages.filter(
    ({ id, needs, isForReview }) => builtScreens.has(`${parent}.${id}`) && (!needs || needs(features)) && (isForReview || !isInReviewMode),
  );

export const shownToolsPages = (window: Shown): readonly ToolsPage[] => shown(toolsPages, TOOLS, window);
export const shownSettings = (window: Shown) => ({
  ofDocument: shown(settingsPages.ofDocument, SETTINGS, window),
  ofUser: shown(settingsPages.ofUser, SETTINGS, window),
});

/** "settings" for the route "invention.tools.settings.terms" below "invention.tools". */
export const childOf = (parent: typeof TOOLS | typeof SETTINGS, route: string | null): string =>
  route?.startsWith(`${parent}.`) ? route.slice(parent.length + 1).split('.')[0]! : '';
