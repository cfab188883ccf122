/** The pages of the tools window of a US response, and of its settings, in the order of their lists. */
import type { SettingsPage } from '../../drafting/tools/settings/settings-frame.gts';
import type { ToolsPage } from '../../drafting/tools/tools-frame.gts';

export const usToolsPages: readonly ToolsPage[] = [
  { id: 'boilerplate-inserts', label: 'Inserts', icon: 'boilerplate' },
  { id: 'claim-tree', label: 'Claim tree', icon: 'claimTree' },
  { id: 'advanced-search', label: 'Search', icon: 'search' },
  { id: 'settings', label: 'Settings', icon: 'settings', isApart: true },
];

export const usSettingsPages: Readonly<Record<'ofDocument' | 'ofUser', readonly SettingsPage[]>> = {
  ofDocument: [{ id: 'claims', label: 'Claim Template' }],
  ofUser: [
    { id: 'profanity', label: 'Profanity Lists' },
    { id: 'generative-ai', label: 'Generative AI' },
    { id: 'auto-text', label: 'Auto Text' },
    { id: 'user-dictionary', label: 'Spellchecker' },
  ],
};
