/** Buttons, placeholders and highlights inside the text that are never saved. */
import { InlineButtonsEditing } from '../inline/inline-buttons-editing.ts';
import { UiHighlightEditing } from '../inline/ui-highlight-editing.ts';
import type { PluginGroup } from './plugin-group.ts';

export const inlineButtonPlugins: PluginGroup = [InlineButtonsEditing];
export const uiHighlightPlugins: PluginGroup = [UiHighlightEditing];
