/** Tags, their hidden containers, autocomplete, labels, the insertions menu and auto-text. */
import { AutoText } from '../tagging/auto-text.ts';
import { Insertions } from '../tagging/insertions.ts';
import { LabelEditing } from '../tagging/label-editing.ts';
import { TagProcessing } from '../tagging/tag-processing.ts';
import { Tagging } from '../tagging/tagging.ts';
import type { PluginGroup } from './plugin-group.ts';

export const insertionPlugins: PluginGroup = [Insertions, LabelEditing];
export const taggingPlugins: PluginGroup = [Tagging];
export const autoTextPlugins: PluginGroup = [AutoText];
export const tagProcessingPlugins: PluginGroup = [TagProcessing];
