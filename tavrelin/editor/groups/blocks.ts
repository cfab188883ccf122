/** Images as blocks of text, lists, tables, paragraph styles and numbers, page columns. */
import {
  ImageBlockEditing,
  ImageInlineEditing,
  ImageResizeEditing,
  ImageResizeHandles,
  ImageStyleEditing,
  ImageUploadEditing,
  ListEditing,
  ListPropertiesEditing,
  TableCellPropertiesEditing,
  TableCellWidthEditing,
  TableClipboard,
  TableColumnResize,
  TableEditing,
  TableKeyboard,
  TableMouse,
  TablePropertiesEditing,
  TableSelection,
  Widget,
} from 'ckeditor5';
import { DisableNestingTables } from '../blocks/disable-nesting-tables.ts';
import { ImageCaptionPlugin } from '../blocks/image-caption-plugin.ts';
import { ListCleanup } from '../blocks/list-cleanup.ts';
import { ListSyncEditing } from '../blocks/list-sync-editing.ts';
import { PageColumnsEditing } from '../blocks/page-columns-editing.ts';
import { ParagraphLevelStylesEditing } from '../blocks/paragraph-level-styles-editing.ts';
import { ParagraphNumbersEditing } from '../blocks/paragraph-numbers-editing.ts';
import { TableMarkersPatch } from '../blocks/table-markers-patch.ts';
import { WYSIWYGLists } from '../blocks/wysiwyg-lists.ts';
import type { PluginGroup } from './plugin-group.ts';

export const imagePlugins: PluginGroup = [
  ImageBlockEditing,
  ImageInlineEditing,
  ImageUploadEditing,
  ImageCaptionPlugin,
  ImageResizeEditing,
  ImageResizeHandles,
  ImageStyleEditing,
];
export const listPlugins: PluginGroup = [ListEditing, ListPropertiesEditing, ListCleanup, ListSyncEditing, WYSIWYGLists];
export const paragraphStylePlugins: PluginGroup = [ParagraphLevelStylesEditing];
export const paragraphNumberPlugins: PluginGroup = [ParagraphNumbersEditing];
export const tablePlugins: PluginGroup = [
  Widget,
  TableEditing,
  TableSelection,
  TableMouse,
  TableKeyboard,
  TableClipboard,
  TablePropertiesEditing,
  TableCellPropertiesEditing,
  TableCellWidthEditing,
  TableColumnResize,
  DisableNestingTables,
  TableMarkersPatch,
];
export const pageColumnPlugins: PluginGroup = [PageColumnsEditing];
