/** How text refers to figures. Both renderings read the present figures each time. */
import type { TextTagRendering } from '../../document-services/base/tag-rendering.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { Figure } from './figure.ts';
import type { FiguresList } from './figures-list.ts';

export const BROKEN_FIGURE_REFERENCE = 'BROKEN FIGURE REFERENCE';

/** One figure. */
export interface FigureTagRendering extends TextTagRendering<Figure> {
  readonly tagType: 'figure';
  readonly name: 'default';
}

/** Several figures; `tagValue` has their ids joined by ",". Made for every such tag of the document. */
export interface FigureRefTagRendering extends Taggable {
  readonly tagType: 'figure';
  readonly name: 'default';
  readonly figuresList: FiguresList;
  readonly tagText: string;
}
