/** Keeps exactly one part series per group of figures. The root of a group is its first figure. */
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import { keepingNumbers } from './part-group.ts';
import type { PartSeries } from './part-series.ts';
import type { Part } from './part.ts';
import type { DocumentPartSeries } from './parts-service.ts';

interface NumberedFigure {
  readonly id: string;
  readonly rootFigureId: string;
  /** In document order. */
  readonly figureGroup: readonly NumberedFigure[];
  readonly cells: readonly { readonly partId?: string | undefined }[];
}

interface SeriesOwner<Series> {
  readonly seriesList: readonly Series[];
  createSeries(): Series;
  deleteSeries(series: Series): void;
  reorderSeriesList(seriesList: readonly Series[]): void;
  withoutDirty<Result>(action: () => Result): Result;
}

export class PartAutomations<Series extends PartSeries = DocumentPartSeries> {
  private readonly parts: SeriesOwner<Series>;
  private readonly drawings: { readonly rootFigures: readonly NumberedFigure[] };
  @tracked private seriesByRoot: ReadonlyMap<string, Series> = new Map();

  constructor(parts: SeriesOwner<Series>, drawings: PartAutomations<Series>['drawings']) {
    this.parts = parts;
    this.drawings = drawings;
  }

  get rootFigureIdToSeries(): ReadonlyMap<string, Series> {
    return this.seriesByRoot;
  }

  /** After loading: the k-th group has the k-th series. */
  initialize(): void {
    const { parts } = this;
    const { rootFigures } = this.drawings;
    const missing = rootFigures.length - parts.seriesList.length;
    if (missing > 0) {
      captureException('Missing part series', { figureGroups: rootFigures.length, series: parts.seriesList.length });
      parts.withoutDirty(() => {
        for (let count = 0; count < missing; count++) parts.createSeries();
      });
    }
    this.seriesByRoot = new Map(rootFigures.map(({ id }, index) => [id, parts.seriesList[index]!]));
  }

  onNewRootFigure(figure: NumberedFigure): Series {
    const series = this.createSeriesFor(figure);
    this.syncOrder();
    return series;
  }

  /** Before the figure leaves its group: the next one takes its series over. Without one, parts go to other figures that show them. */
  onDeleteRootFigure(figure: NumberedFigure): void {
    const series = this.seriesByRoot.get(figure.id);
    if (!series) return captureException('No series for figure', { figure: figure.id });
    const heir = figure.figureGroup.find(({ id }) => id !== figure.id);
    this.assign([figure.id], heir && [heir.id, series]);
    if (heir) return;
    for (const { id, figureGroup } of this.drawings.rootFigures) {
      const target = this.seriesByRoot.get(id); // the figure that goes has none any more
      if (target) this.movePartGroups(series.groupRoots.filter(isShown(partsShownOn(figureGroup))), target);
    }
    this.parts.deleteSeries(series);
  }

  /** The series follow the figures; those that belong to none come last. */
  syncOrder(): void {
    const { rootFigures } = this.drawings;
    const used = rootFigures.map((figure) => {
      const series = this.seriesByRoot.get(figure.id);
      if (!series) captureException('No series for figure', { figure: figure.id });
      return series ?? this.createSeriesFor(figure);
    });
    const { seriesList } = this.parts;
    const ordered = [...used, ...seriesList.filter((series) => !used.includes(series))];
    if (ordered.some((series, index) => series !== seriesList[index])) this.parts.reorderSeriesList(ordered);
  }

  /** Before the figure joins the group of the target: its parts go along. */
  onGroupFigureWith(figure: NumberedFigure, target: NumberedFigure): void {
    if (figure.rootFigureId !== figure.id) throw new Error('Cannot group a non-root figure');
    const [series, targetSeries] = [this.seriesOf(figure), this.seriesOf(target)];
    this.movePartGroups(series.groupRoots, targetSeries);
    this.assign([figure.id]);
    this.parts.deleteSeries(series);
  }

  /** After the figure left the group of `former`: what only it shows goes along. */
  onUngroupFigure(figure: NumberedFigure, former: NumberedFigure): void {
    const isOwn = isShown(partsShownOn([figure]));
    const isOfOthers = isShown(partsShownOn(former.figureGroup.filter(({ id }) => id !== figure.id)));
    const formerSeries = this.seriesOf(former);
    const series = this.onNewRootFigure(figure);
    series.numberingScheme = formerSeries.numberingScheme; // typed numbers stay
    this.movePartGroups(
      formerSeries.groupRoots.filter((root) => isOwn(root) && !isOfOthers(root)),
      series,
    );
  }

  private movePartGroups(roots: readonly Series['groupRoots'][number][], series: Series): void {
    keepingNumbers(
      roots.flatMap(({ group }) => group.parts),
      series,
      () => {
        for (const { group } of roots) group.moveTo(series);
      },
    );
  }

  private seriesOf({ rootFigureId }: NumberedFigure): Series {
    const series = this.seriesByRoot.get(rootFigureId);
    if (!series) throw new Error('No series for figure');
    return series;
  }
  private createSeriesFor(figure: NumberedFigure): Series {
    const series = this.parts.createSeries();
    this.assign([], [figure.id, series]);
    return series;
  }
  private assign(leaving: readonly string[], joining?: readonly [string, Series]): void {
    const kept = Array.from(this.seriesByRoot).filter(([id]) => !leaving.includes(id));
    this.seriesByRoot = new Map(joining ? [...kept, joining] : kept);
  }
}

const partsShownOn = (figures: readonly NumberedFigure[]): ReadonlySet<string | undefined> =>
  new Set(figures.flatMap(({ cells }) => cells.map(({ partId }) => partId)));

/** Or one that is numbered with it. */
const isShown =
  (shown: ReadonlySet<string | undefined>) =>
  ({ group }: Part): boolean =>
    group.parts.some(({ id }) => shown.has(id));
