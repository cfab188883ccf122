/**
 * Each file of this folder names the plugins of one family, group by group, in load order.
 * A new plugin is added there; `createEditor` decides by the features which groups an editor gets.
 */
import type { Editor, PluginConstructor } from 'ckeditor5';

export type PluginGroup = readonly PluginConstructor<Editor>[];
