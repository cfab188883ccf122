/** What stands where a document-info field has nothing to show yet. Selected and deleted as a whole. */
import { toWidget, type Editor } from 'ckeditor5';

const NAME = 'emptyDocInfo';
const ROLE = 'empty-doc-info';

export function convertEmptyDocInfo({ conversion, model }: Editor): void {
  model.schema.register(NAME, {
    allowWhere: '$text',
    allowChildren: '$text',
    allowAttributes: ['exportField', 'data-role'],
    isInline: true,
    isObject: true,
  });
  conversion.for('upcast').elementToElement({
    view: { name: 'span', attributes: { 'data-role': ROLE } },
    model: (view, { writer }) => {
      const exportField = view.getAttribute('data-export-field');
      return writer.createElement(NAME, exportField ? { exportField } : {});
    },
    converterPriority: 'high',
  });
  conversion.for('dataDowncast').elementToElement({
    model: NAME,
    view: (item, { writer }) => {
      const exportField = item.getAttribute('exportField') as string | undefined;
      return writer.createContainerElement('span', { 'data-role': ROLE, ...(exportField && { 'data-export-field': exportField }) });
    },
  });
  conversion.for('editingDowncast').elementToElement({
    model: NAME,
    view: (_item, { writer }) => toWidget(writer.createContainerElement('span', { 'data-role': ROLE }), writer),
  });
}
