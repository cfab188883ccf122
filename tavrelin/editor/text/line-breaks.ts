/** A line break of loaded or pasted HTML becomes a blank, unless another converter takes it. */
import { Plugin } from 'ckeditor5';

export class LineBreaks extends Plugin {
  static get pluginName() {
    return 'LineBreaks' as const;
  }

  init(): void {
    this.editor.conversion.for('upcast').add((dispatcher) =>
      dispatcher.on(
        'element:br',
        (_event, data, { consumable, schema, writer }) => {
          if (!consumable.test(data.viewItem, { name: true }) || !schema.checkChild(data.modelCursor, '$text')) return;
          consumable.consume(data.viewItem, { name: true });
          const start = data.modelCursor;
          writer.insertText(' ', start);
          data.modelRange = writer.createRange(start, start.getShiftedBy(1));
          data.modelCursor = data.modelRange.end;
        },
        { priority: 'low' },
      ),
    );
  }
}
