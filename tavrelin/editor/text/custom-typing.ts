/**
 * Ctrl+Shift+Space types a no-break space. Shift+Enter is Enter: texts have paragraphs and no other line breaks.
 * What is typed at a selected picture or formula goes on below it, or behind it in the line: a new one is selected, and the next
 * letter would replace it.
 * "[general field]" of a template is highlighted until something is typed over it. What is typed before or behind it is text of one's own.
 */
import { Plugin, priorities, ViewDocumentDomEventData, type ViewDocumentEnterEvent, type ViewDocumentInsertTextEvent } from 'ckeditor5';
import { getRangeText } from '../fields/model-text.ts';

const PLACEHOLDER = /^\[[^[\]]*\]$/;

export class CustomTyping extends Plugin {
  static get pluginName() {
    return 'CustomTyping' as const;
  }

  init(): void {
    const { keystrokes, editing, model } = this.editor;
    const { view } = editing;
    const harden = (_event: unknown, data: ViewDocumentEnterEvent['args'][0]) => {
      data.isSoft = false;
    };
    this.listenTo<ViewDocumentEnterEvent>(view.document, 'enter', harden, { context: '$capture', priority: 'highest' });
    const goOnBehind = (_event: unknown, data: ViewDocumentInsertTextEvent['args'][0]) => {
      const selected = model.document.selection.getSelectedElement();
      if (selected?.name === 'imageInline') model.change((writer) => writer.setSelection(selected, 'after'));
      else if (selected && model.schema.isObject(selected) && model.schema.isBlock(selected))
        this.editor.execute('insertParagraph', { position: model.createPositionAfter(selected) });
      else return;
      data.selection = view.document.selection;
    };
    // behind the engine's caret beside a picture, which has a place of its own
    this.listenTo<ViewDocumentInsertTextEvent>(view.document, 'insertText', goOnBehind, { priority: priorities.high - 1 });
    const fillIn = () => {
      const { selection } = model.document;
      const range = selection.getFirstRange()!;
      const { isAtStart, nodeAfter, nodeBefore, parent } = range.start;
      const isBefore = range.isCollapsed && isAtStart && !!nodeAfter?.is('$text') && nodeAfter.data.startsWith('[');
      const lineBefore = isAtStart && parent.is('element') ? parent.previousSibling : null;
      const last = lineBefore?.is('element') ? lineBefore.getChild(lineBefore.childCount - 1) : nodeBefore;
      const isBehind = range.isCollapsed && !!last?.is('$text') && PLACEHOLDER.test(last.data);
      if (!isBefore && !isBehind && !PLACEHOLDER.test(getRangeText(model, range))) return;
      model.change((writer) => writer.removeSelectionAttribute('highlight'));
    };
    this.listenTo(this.editor.commands.get('insertText')!, 'execute', fillIn, { priority: 'highest' });
    keystrokes.set('Ctrl+Shift+Space', (event, cancel) => {
      cancel();
      const { domEvent } = event as unknown as ViewDocumentDomEventData<KeyboardEvent>; // the engine's type names the event inside
      view.document.fire(
        'insertText',
        new ViewDocumentDomEventData(view, domEvent, { text: '\u00a0', selection: view.document.selection }),
      );
    });
  }
}
