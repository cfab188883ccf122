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
import { CaretInText } from '../text/caret-in-text.ts';
import { CustomTyping } from '../text/custom-typing.ts';
import { InsEditing } from '../text/ins-editing.ts';
import { LineBreaks } from '../text/line-breaks.ts';
import { SelectPlaceholder } from '../text/select-placeholder.ts';
import { SelectableSingleLines } from '../text/selectable-single-lines.ts';
import { SingleParagraph } from '../text/single-paragraph.ts';
import { SupSubEditing } from '../text/sup-sub-editing.ts';
import { TabInText } from '../text/tab-in-text.ts';
import { ToolbarlessStyles } from '../text/toolbarless-styles.ts';
import type { PluginGroup } from './plugin-group.ts';

export const typingPlugins: PluginGroup = [CustomTyping, CaretInText];
export const lineBreakPlugins: PluginGroup = [LineBreaks];

export const basicStylePlugins: PluginGroup = [
  BoldEditing,
  ItalicEditing,
  UnderlineEditing,
  InsEditing,
  StrikethroughEditing,
  SubscriptEditing,
  SuperscriptEditing,
  SupSubEditing,
];
export const syntacticalStylePlugins: PluginGroup = [SubscriptEditing, SuperscriptEditing, SupSubEditing];
export const toolbarlessStylePlugins: PluginGroup = [ToolbarlessStyles];
export const highlightPlugins: PluginGroup = [HighlightEditing, SelectPlaceholder];
export const alignmentPlugins: PluginGroup = [AlignmentEditing];

export const sectionPlugins: PluginGroup = [TabInText];
export const singleLinesPlugins: PluginGroup = [SelectableSingleLines];
export const singleParagraphPlugins: PluginGroup = [SingleParagraph];
