/** What the search page is given: the whole application, and the query that stands in its address. */
import type { ModelElement } from 'ckeditor5';
import Controller, { inject as controller } from '@ember/controller';
import shellBridge from '../../../common/shell-bridge.ts';
import { captureException } from '../../../common/report.ts';
import type { InventionController } from '../../invention-controller.ts';
import type { Match, TextQuery } from './find-text.ts';

export class AdvancedSearchController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;

  queryParams = ['searchTerm', 'isCaseSensitive', 'isWholeWord', 'isIncludingTags'];
  searchTerm = '';
  isCaseSensitive = '';
  isWholeWord = '';
  isIncludingTags = '';

  get sections() {
    const { titleSection, dynamicSections } = this.inventionController.services.spec;
    return [titleSection, ...dynamicSections];
  }
  get initialState(): TextQuery {
    const { searchTerm, isCaseSensitive, isWholeWord, isIncludingTags } = this;
    const isOn = (value: string) => value === 'true';
    return {
      searchTerm,
      isCaseSensitive: isOn(isCaseSensitive),
      isWholeWord: isOn(isWholeWord),
      isIncludingTags: isOn(isIncludingTags),
    };
  }

  /** In the document window. */
  showMatch = (match: Match): void => {
    const field = this.sections.flatMap(({ fields }) => fields).find(({ domContainer }) => isIn(match, domContainer.modelRoot));
    if (!field) return;
    const { modelRoot } = field.domContainer;
    const place = { path: field.path, range: { start: positionIn(modelRoot, match, 'start'), end: positionIn(modelRoot, match, 'end') } };
    shellBridge.invokeIpcCommand('sendToDocumentWindow', 'scroll-to-editor-range', place).catch(captureException);
  };
}

const isIn = ({ block }: Match, root: Match['block']): boolean => block.getAncestors({ includeSelf: true }).includes(root);

/** Here a text may be one of many in a hidden editor; the document window gives it an editor alone. */
const positionIn = (root: ModelElement, match: Match, side: 'start' | 'end'): number[] => [
  ...match.block.getPath().slice(root.getPath().length),
  match[side],
];
