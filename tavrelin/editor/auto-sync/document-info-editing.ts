/** Copies of the document's title, docket number, page number and attorney signature. */
import { ModelDocumentFragment, ModelElement, ModelText, Plugin, Widget, type Editor, type ModelRange } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { createEmptyDocInfo, type DocumentInfoId, type DocumentInfoItem } from '../auto-sync.ts';
import { addTrackedCommand } from '../function-command.ts';
import { autoSyncMarkerName } from '../marker-names.ts';
import { AutoSync } from './auto-sync-plugin.ts';
import { AutoSyncUI } from './auto-sync-ui.ts';
import { registerAutoSyncContentType } from './content-types.ts';
import { convertEmptyDocInfo } from './empty-doc-info.ts';
import { addSyncMarker, insertSyncedContent } from './insert-synced-content.ts';
import { ReferenceFieldsEditing } from './reference-fields-editing.ts';
import { objectsOf, type ReferenceText } from './reference-texts.ts';
import { sourceButtons } from './sync-buttons.ts';

const labels: Record<DocumentInfoId, string> = {
  title: 'Title',
  'docket-number': 'Docket Number',
  'page-number': 'Page Number',
  'attorney-signature': 'Attorney Signature',
};

export class DocumentInfoEditing extends Plugin {
  static get pluginName() {
    return 'DocumentInfoEditing' as const;
  }
  static get requires() {
    return [AutoSync, AutoSyncUI, ReferenceFieldsEditing, Widget] as const;
  }

  init(): void {
    const { editor } = this;
    const isSignature = (id: string) => id === 'attorney-signature';
    convertEmptyDocInfo(editor);
    registerAutoSyncContentType<ReferenceText>(editor, 'doc-info', {
      findTarget: (id) => this.docInfoItems.find((item) => item.id === id),
      targetToModel: (item, extra) => item.getField(extra),
      uiName: (id) => (isSignature(id) ? 'Signature' : 'Document Info'),
      getButtons: (id) =>
        isSignature(id)
          ? sourceButtons('Re-sync from Signature', 'Sync edits to Signature')
          : sourceButtons('Re-sync info', 'Sync edits to Document Info'),
    });
    addTrackedCommand(editor, 'insertDocInfo', (_editor, itemId: string, { range }: { range?: ModelRange } = {}) =>
      this.insert(itemId, range ?? editor.model.document.selection.getFirstRange()),
    );
  }

  get docInfoItems(): ReferenceText[] {
    const { editor } = this;
    return (objectsOf(editor).getDocumentInfo?.(editor) ?? []).map((item) => ({
      id: item.id,
      getField: () => readItem(item),
      setField: (name, content) => item.setItem(name === 'docket-number' ? readText(editor, content) : content),
    }));
  }

  private insert(itemId: string, range: ModelRange | null): ModelRange | undefined {
    const item = range && this.docInfoItems.find(({ id }) => id === itemId);
    const content = item?.getField(itemId);
    if (item && !content) captureException('Cannot find Document Info field', { fieldName: itemId });
    if (!range || !content) return undefined;
    return this.editor.model.change((writer) => {
      const inserted = insertSyncedContent(this.editor, content, range);
      addSyncMarker(writer, autoSyncMarkerName('doc-info', itemId, { extra: itemId }), inserted);
      return inserted;
    });
  }
}

function readItem(item: DocumentInfoItem): ModelDocumentFragment {
  const value = item.getItem();
  if (typeof value !== 'string') return value;
  const content = value.trim()
    ? new ModelText(value)
    : createEmptyDocInfo(labels[item.id], item.id === 'page-number' ? 'page-number' : undefined);
  return new ModelDocumentFragment(new ModelElement('paragraph', {}, content));
}

function readText({ data }: Editor, content: ModelDocumentFragment): string {
  return new DOMParser().parseFromString(data.stringify(content), 'text/html').body.textContent;
}
