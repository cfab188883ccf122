/** The drafting library beside an open document, into which it can insert. The address may say what it lists first. */
import Route from '@ember/routing/route';
import { ContentRepository } from '../../content-repository/library/content-repository.ts';
import { ContentRepositoryModel, listTypes } from '../../content-repository/screen/library-model.ts';
import type { DocumentModel } from '../../text-window/document-route.ts';

interface Params {
  readonly pivot?: string;
  readonly afterFigureNumber?: string;
}

export class LibraryRoute extends Route {
  override queryParams = { pivot: { refreshModel: true }, afterFigureNumber: { refreshModel: true } };
  /** Reading all files takes a while: they stay for as long as the window does. */
  private repository: Promise<ContentRepository> | undefined;

  override async model({ pivot, afterFigureNumber }: Params): Promise<ContentRepositoryModel> {
    const { services } = (this.modelFor('invention') as DocumentModel).windowSyncingManager;
    const model = new ContentRepositoryModel(await (this.repository ??= ContentRepository.create()), services);
    model.pivot = listTypes.find((type) => type === pivot);
    model.afterFigureNumber = afterFigureNumber || undefined;
    return model;
  }
}
