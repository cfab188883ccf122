import Route from '@ember/routing/route';
import { ContentRepository } from '../content-repository/library/content-repository.ts';
import { ContentRepositoryModel } from '../content-repository/screen/library-model.ts';

export default class ContentRepositoryRoute extends Route {
  override async model(): Promise<ContentRepositoryModel> {
    return new ContentRepositoryModel(await ContentRepository.create());
  }
}
