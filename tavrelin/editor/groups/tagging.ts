/** Tags, their hidden containers, autocomplete, labels, the insertions menu and auto-text. */
import { TagProcessing } from '../tagging/tag-processing.ts';
import type { PluginGroup } from './plugin-group.ts';

export const insertionPlugins: PluginGroup = [];
export const taggingPlugins: PluginGroup = [];
export const autoTextPlugins: PluginGroup = [];
export const tagProcessingPlugins: PluginGroup = [TagProcessing];
