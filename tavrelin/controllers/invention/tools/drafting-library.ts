import Controller from '@ember/controller';
import { tracked } from '@glimmer/tracking';

export default class DraftingLibraryController extends Controller {
  override queryParams = ['pivot', 'afterFigureNumber'];
  @tracked pivot = '';
  @tracked afterFigureNumber = '';
}
