/** Draws suggestions: marked text carries `data-suggestion` (the id), a marked paragraph break a "¶" that can be clicked. */
import type { DowncastDispatcher, Editor, ViewUIElement } from 'ckeditor5';

export function drawSuggestions(editor: Editor): void {
  const look = (markerName: string) => {
    const [, type, id] = markerName.split(':');
    return { classes: ['suggestion', `suggestion-${type}`], attributes: { 'data-suggestion': id! } };
  };
  editor.conversion.for('editingDowncast').markerToHighlight({ model: 'suggestion', view: ({ markerName }) => look(markerName) });
  editor.conversion.for('editingDowncast').add((dispatcher: DowncastDispatcher) => {
    dispatcher.on(
      'addMarker:suggestion',
      (_event, { markerName, markerRange, item }, { mapper, writer }) => {
        if (item) return;
        const { classes, attributes } = look(markerName);
        for (const { type, item: block } of markerRange.getWalker()) {
          if (type !== 'elementEnd' || !editor.model.schema.checkChild(block, '$text') || !editor.model.schema.isBlock(block)) continue;
          const view = mapper.toViewElement(block);
          if (!view) continue;
          const mark = writer.createUIElement(
            'span',
            { ...attributes, class: [...classes, 'suggestion-break'].join(' ') },
            function (this: ViewUIElement, document: Document) {
              const element = this.toDomElement(document);
              element.textContent = '¶';
              return element;
            },
          );
          writer.insert(writer.createPositionAt(view, 'end'), mark);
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
  });
}
