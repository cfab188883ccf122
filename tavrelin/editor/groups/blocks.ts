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
import type { PluginGroup } from './plugin-group.ts';

export const imagePlugins: PluginGroup = [
  ImageBlockEditing,
  ImageInlineEditing,
  ImageUploadEditing,
  ImageResizeEditing,
  ImageResizeHandles,
  ImageStyleEditing,
];
export const listPlugins: PluginGroup = [ListEditing, ListPropertiesEditing];
export const paragraphStylePlugins: PluginGroup = [];
export const paragraphNumberPlugins: PluginGroup = [];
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
];
export const pageColumnPlugins: PluginGroup = [];
