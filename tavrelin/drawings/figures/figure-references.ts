/** How text refers to several figures at once: "FIGS. 2A-2C". */
import type { ModelDocumentFragment } from 'ckeditor5';
import { contentFromText, matchesTagText } from '../../document-services/base/tag-rendering.ts';
import { figureReferenceText } from '../../editor/figure-reference-text.ts';
import type { Taggable, TextFragment } from '../../editor/taggable.ts';
import type { FiguresList } from './figures-list.ts';

/** Made for every such tag of the document; reads the present figures each time. */
export class FigureRefTagRendering implements Taggable {
  readonly tagType = 'figure';
  readonly name = 'default';
  /** Ids joined by ",". */
  readonly tagValue: string;
  readonly figuresList: Pick<FiguresList, 'figures'>;

  constructor(tagValue: string, figuresList: FigureRefTagRendering['figuresList']) {
    this.tagValue = tagValue;
    this.figuresList = figuresList;
  }

  get tagText(): string {
    const ids = this.tagValue.split(',');
    return figureReferenceText(this.figuresList.figures.filter(({ id }) => ids.includes(id)));
  }
  get matchingText(): string {
    return this.tagText;
  }
  getContent(): ModelDocumentFragment {
    return contentFromText(this.tagText);
  }
  matches(fragment: TextFragment): boolean {
    return matchesTagText(fragment, this.tagText);
  }
}
