/** What a reference to figures reads like: "FIG. 3A", "FIGS. 1 to 3 and 5". */
import { formatList } from '../claim-language/format-list.ts';

/** How references to figures are worded. */
export interface FigureTagSettings {
  /** "FIG." */
  readonly prefix: string;
  /** "FIGS." */
  readonly plural: string;
  /** Before the last of several; "and" when not set. */
  readonly connectorPhrase?: string;
  readonly useOxfordComma?: boolean;
  /** Between the ends of a range; an en dash when not set. */
  readonly rangeConnector?: string;
  /** "Enumerated" lists every number, "Connector" writes ranges. */
  readonly rangeType?: 'Enumerated' | 'Connector';
}

export interface ReferredFigure {
  readonly fullNumber: string;
  readonly service: { readonly figures: readonly unknown[]; readonly figureTagSettings: FigureTagSettings };
}

export interface FigureListItem {
  /** Place among all figures: neighbours become a range. */
  readonly index: number;
  readonly fullNumber: string;
}

export function figureReferenceText(figures: readonly ReferredFigure[]): string {
  const [first] = figures;
  if (!first) return 'BROKEN FIGURE REFERENCE';
  const { figureTagSettings } = first.service;
  if (figures.length === 1) return `${figureTagSettings.prefix} ${first.fullNumber}`;
  const items = figures.map((figure) => ({ index: figure.service.figures.indexOf(figure), fullNumber: figure.fullNumber }));
  return figureListText(figureTagSettings, items);
}

export function figureListText(settings: FigureTagSettings, items: readonly FigureListItem[]): string {
  const list = formatList(items, {
    conjunction: settings.connectorPhrase ?? 'and',
    serialComma: settings.useOxfordComma,
    rangeDelimiter: settings.rangeConnector || '–',
    ...(settings.rangeType === 'Enumerated' && { minRangeDelta: Number.MAX_VALUE }),
    mapper: { getIndex: ({ index }) => index, render: ({ fullNumber }) => fullNumber },
  });
  return `${settings.plural} ${list}`;
}
