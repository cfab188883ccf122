/** Draws suggestions: marked text carries `data-suggestion` (the id), a marked paragraph break a "¶" that can be clicked. */
import type { DowncastDispatcher, Editor, ViewDowncastWriter, ViewElement, ViewUIElement } from 'ckeditor5';
import { cellsOfLines, tableLineKind } from './table-lines.ts';

type HighlightElement = (element: ViewElement, descriptor: object, writer: ViewDowncastWriter) => void;

export function drawSuggestions(editor: Editor): void {
  const look = (markerName: string) => {
    const [, type, id] = markerName.split(':');
    return {
      classes: ['suggestion', `suggestion-${type}`],
      // a word and the one that replaces it would be checked as a single word
      attributes: { 'data-suggestion': id!, ...(type === 'deletion' && { spellcheck: 'false' }) },
    };
  };
  editor.conversion.for('editingDowncast').markerToHighlight({ model: 'suggestion', view: ({ markerName }) => look(markerName) });
  editor.conversion.for('editingDowncast').add((dispatcher: DowncastDispatcher) => {
    dispatcher.on(
      'addMarker:suggestion',
      (_event, { markerName, markerRange, item }, { mapper, writer }) => {
        if (item) return;
        const { classes, attributes } = look(markerName);
        // the mark lies on one cell of a column
        if (tableLineKind(markerRange) === 'tableCell')
          for (const cell of cellsOfLines(editor, markerRange)) {
            const view = mapper.toViewElement(cell);
            const highlight = view?.getCustomProperty('addHighlight') as HighlightElement | undefined;
            highlight?.(view!, { classes, attributes, id: markerName, priority: 10 }, writer);
            if (highlight) mapper.bindElementToMarker(view!, markerName);
          }
        const { schema } = editor.model;
        const limit = schema.getLimitElement(markerRange);
        for (const { type, item: block } of markerRange.getWalker()) {
          if (type !== 'elementEnd' || !schema.checkChild(block, '$text') || !schema.isBlock(block)) continue;
          if (schema.getLimitElement(editor.model.createPositionAt(block, 0)) !== limit) continue; // a table is marked as a whole
          const view = mapper.toViewElement(block);
          if (!view) continue;
          const mark = writer.createUIElement(
            'span',
            { ...attributes, class: [...classes, 'suggestion-break'].join(' '), contenteditable: 'false' },
            function (this: ViewUIElement, document: Document) {
              const element = this.toDomElement(document);
              element.textContent = '¶';
              return element;
            },
          );
          let place = writer.createPositionAt(view, 'end');
          while (place.nodeBefore?.is('uiElement')) place = writer.createPositionBefore(place.nodeBefore); // buttons stay last
          writer.insert(place, mark);
          mapper.bindElementToMarker(mark, markerName);
        }
      },
      { priority: 'high' },
    );
    dispatcher.on(
      'removeMarker:suggestion',
      (_event, { markerName }, { mapper, writer }) => {
        for (const element of mapper.markerNameToElements(markerName) ?? []) {
          if (!element.is('uiElement')) continue; // the engine's converter takes the rest
          mapper.unbindElementFromMarkerName(element, markerName);
          writer.clear(writer.createRangeOn(element), element);
        }
      },
      { priority: 'high' },
    );
    // after the engine has placed the caret
    dispatcher.on('selection', (_event, _data, { writer }) => keepCaretInInsertion(writer), { priority: 'lowest' });
  });
}

/** Behind one that ends a paragraph, the caret would need invisible letters, and the spell checker takes them for a part of the last word. */
function keepCaretInInsertion(writer: ViewDowncastWriter): void {
  const { selection } = writer.document;
  let place = selection.isCollapsed ? selection.getFirstPosition() : null;
  if (place?.parent.is('attributeElement') && place.parent.isEmpty) place = writer.mergeAttributes(place);
  let last = place?.nodeAfter ? null : place?.nodeBefore;
  if (!last?.is('attributeElement') || !last.hasClass('suggestion-insertion')) return;
  while (last?.is('attributeElement')) last = last.getChild(last.childCount - 1);
  if (last?.is('$text')) writer.setSelection(last, 'end');
}
