/** Where the copies of terms' definitions, of the title and the like find their sources. */
import { ModelDocumentFragment, ModelElement, type Editor } from 'ckeditor5';
import { createEmptyDocInfo, isEmptySyncedContent, type AutoSyncObjects, type DocumentInfoItem } from '../../editor/auto-sync.ts';
import { copyContent } from '../../editor/fields/copy-content.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { ServicesManager } from './services-manager.ts';

export function autoSyncObjects(services: ServicesManager): AutoSyncObjects {
  const { terms, sequences, compounds, rGroups, autoSyncManager } = services;
  return {
    getTerms: () =>
      terms.terms.map(({ id, definitionDomContainer: text }) => ({ id, getDefinition: reader(text), setDefinition: writer(text) })),
    getSequences: () =>
      sequences.sequences.map(({ id, listingDomContainer: text }) => ({ id, getListing: reader(text), setListing: writer(text) })),
    getCompounds: () =>
      compounds.compounds.map(({ id, structureDomContainer: text }) => ({ id, getStructure: reader(text), setStructure: writer(text) })),
    getRGroups: () =>
      rGroups.rGroups.map(({ id, descriptions }) => ({
        id,
        descriptions: descriptions.map(({ id, domContainer: text }) => ({ id, getValue: reader(text), setValue: writer(text) })),
      })),
    getPartsList: () => [...autoSyncManager.partsList],
    getDocumentInfo: (editor) => documentInfo(services, editor),
  };
}

const reader = (text: RichText) => () => text.toDocumentFragment();
const writer = (text: RichText) => (content: ModelDocumentFragment) => text.setFromDocumentFragment(content);

function documentInfo({ caseData, epProsecution }: ServicesManager, { data }: Editor): DocumentInfoItem[] {
  return [
    {
      id: 'title',
      getItem: () => orPlaceholder(copyContent(caseData.titleContainer), 'Title'),
      setItem: (title) => caseData.titleContainer.setFromDocumentFragment(title as ModelDocumentFragment),
    },
    {
      id: 'docket-number',
      getItem: () => caseData.docketNumber,
      setItem: (docketNumber) => void (caseData.docketNumber = docketNumber as string),
    },
    {
      id: 'attorney-signature',
      getItem: () => orPlaceholder(data.parse(epProsecution.attorneySignature), 'Attorney Signature'),
      setItem: (signature) => void (epProsecution.attorneySignature = data.stringify(signature as ModelDocumentFragment)),
    },
    { id: 'page-number', getItem: () => '', setItem: () => {} },
  ];
}

function orPlaceholder(content: ModelDocumentFragment, label: string): ModelDocumentFragment {
  return isEmptySyncedContent(content) ? new ModelDocumentFragment(new ModelElement('paragraph', {}, createEmptyDocInfo(label))) : content;
}
