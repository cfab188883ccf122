/** What the library screen is given. It stands in a window of its own and, beside an open document, in the tools window. */
import { tracked } from '@glimmer/tracking';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { ContentRepository } from '../library/content-repository.ts';
import { searchSections } from '../library/search-blocks.ts';
import { SheetSvgQueue } from '../library/sheet-previews.ts';

/** `metaSection`: where a search looks. */
export const listTypeInfo = {
  files: { label: 'Files', uiName: 'file', plural: 'files', metaSection: undefined },
  terms: { label: 'Terms', uiName: 'term', plural: 'defined terms', metaSection: searchSections.terms },
  figures: { label: 'Figures', uiName: 'figure', plural: 'figures', metaSection: searchSections.detailedDescription },
} as const;

export type ListType = keyof typeof listTypeInfo;
export const listTypes = Object.keys(listTypeInfo) as ListType[];

export class ContentRepositoryModel {
  readonly repository: ContentRepository;
  /** The open document's; without one, nothing can be inserted. */
  readonly services: ServicesManager | undefined;
  @tracked pivot: ListType | undefined;
  /** Inserted sheets go behind this figure's group. */
  @tracked afterFigureNumber: string | undefined;
  readonly sheetSvgQueue = new SheetSvgQueue();

  constructor(repository: ContentRepository, services?: ServicesManager) {
    this.repository = repository;
    this.services = services;
  }

  get listType(): ListType {
    return this.pivot ?? 'files';
  }
}
