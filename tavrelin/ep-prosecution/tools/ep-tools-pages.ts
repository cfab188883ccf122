/** The pages of the tools window of a European response, and of its settings, in the order of their lists. */
import type { SettingsPage } from '../../drafting/tools/settings/settings-frame.gts';
import type { ToolsPage } from '../../drafting/tools/tools-frame.gts';

export const epToolsPages: readonly ToolsPage[] = [
  { id: 'advanced-search', label: 'Search', icon: 'search' },
  { id: 'settings', label: 'Settings', icon: 'settings', isApart: true },
];

export const epSettingsPages: Readonly<Record<'ofDocument' | 'ofUser', readonly SettingsPage[]>> = {
  ofDocument: [
    { id: 'document-styles', label: 'Document Styles' },
    { id: 'header-footer', label: 'Header and Footer' },
    { id: 'claims', label: 'Claim Template' },
  ],
  ofUser: [
    { id: 'attorney-signature', label: 'Attorney Signature' },
    { id: 'profanity', label: 'Profanity Lists' },
    { id: 'generative-ai', label: 'Generative AI' },
    { id: 'auto-text', label: 'Auto Text' },
    { id: 'user-dictionary', label: 'Spellchecker' },
  ],
};
