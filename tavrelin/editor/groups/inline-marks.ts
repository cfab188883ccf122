/** Buttons, placeholders and highlights inside the text that are never saved. */
import type { PluginGroup } from './plugin-group.ts';

export const inlineButtonPlugins: PluginGroup = [];
export const uiHighlightPlugins: PluginGroup = [];
