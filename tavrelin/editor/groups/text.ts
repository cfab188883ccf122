/** Typing, line breaks, character styles and editors of one or of plain lines. */
import {
  AlignmentEditing,
  BoldEditing,
  HighlightEditing,
  ItalicEditing,
  StrikethroughEditing,
  SubscriptEditing,
  SuperscriptEditing,
  UnderlineEditing,
} from 'ckeditor5';
import type { PluginGroup } from './plugin-group.ts';

export const typingPlugins: PluginGroup = [];
export const lineBreakPlugins: PluginGroup = [];

export const basicStylePlugins: PluginGroup = [
  BoldEditing,
  ItalicEditing,
  UnderlineEditing,
  StrikethroughEditing,
  SubscriptEditing,
  SuperscriptEditing,
];
export const syntacticalStylePlugins: PluginGroup = [SubscriptEditing, SuperscriptEditing];
export const toolbarlessStylePlugins: PluginGroup = [];
export const highlightPlugins: PluginGroup = [HighlightEditing];
export const alignmentPlugins: PluginGroup = [AlignmentEditing];

export const singleLinesPlugins: PluginGroup = [];
export const singleParagraphPlugins: PluginGroup = [];
