/** The editor of every text field, and the context that several of them share. Made by `createEditor`. */
import { Clipboard, Context, Enter, IndentEditing, Paragraph, PasteFromOffice, SelectAllEditing, Typing, UndoEditing } from 'ckeditor5';
import './engine.css';
import { undoPlugins } from './groups/collaboration.ts';
import { pastePlugins } from './groups/paste.ts';
import { lineBreakPlugins, typingPlugins } from './groups/text.ts';
import { SourceElementEditor } from './source-element-editor.ts';

const LANGUAGE = 'en';

export class RichTextEditor extends SourceElementEditor {
  static override get editorName() {
    return 'RichTextEditor' as const;
  }
  static override defaultConfig = { ...SourceElementEditor.defaultConfig, language: LANGUAGE };
  static override builtinPlugins = [
    Clipboard,
    Enter,
    SelectAllEditing,
    Typing,
    ...typingPlugins,
    IndentEditing,
    UndoEditing,
    ...undoPlugins,
    Paragraph,
    PasteFromOffice,
    ...lineBreakPlugins,
    ...pastePlugins,
  ];
}

export class RichTextEditorContext extends Context {
  static override defaultConfig = { language: LANGUAGE };
}
