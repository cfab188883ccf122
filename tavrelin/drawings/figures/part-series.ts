/** The parts of one figure group, and the list of all. The k-th series belongs to the k-th figure group of the drawings. */
import { cached, tracked } from '@glimmer/tracking';
import { isSameList } from '../../common/is-same-list.ts';
import { captureException } from '../../common/report.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { manualPartNumber, placesInSeries, type PlaceInSeries } from './part-numbering.ts';
import type { Part } from './part.ts';
import { writePartsFiles, type NumberingScheme, type StoredPartSeries } from './stored-parts.ts';

export abstract class PartSeries<P extends Part = Part> {
  readonly id: string;
  private readonly list: { readonly seriesList: readonly PartSeries[] };
  @tracked private ownParts: readonly P[] = [];
  @tracked private scheme: NumberingScheme = 'by-series';
  @tracked private isFirstForFigure = false;

  constructor(list: { readonly seriesList: readonly PartSeries[] }, id: string) {
    this.list = list;
    this.id = id;
  }

  protected abstract newPart(id: string): P;

  get seriesList(): readonly PartSeries[] {
    return this.list.seriesList;
  }
  /** No longer in the list of series; parts can't be moved here. */
  get isDestroyed(): boolean {
    return !this.seriesList.includes(this);
  }

  get parts(): readonly P[] {
    return this.ownParts;
  }
  /** Replaces them. The same parts in the same order change nothing. */
  setParts(parts: readonly P[]): void {
    if (isSameList(parts, this.ownParts)) return;
    this.ownParts = parts;
    for (const part of parts) part.setSeries(this);
  }

  get numberingScheme(): NumberingScheme {
    return this.scheme;
  }
  set numberingScheme(scheme: NumberingScheme) {
    if (scheme === this.scheme) return;
    this.scheme = scheme;
    this.onSetProperty();
  }
  /** The first part numbers the figure itself. */
  get hasFigurePart(): boolean {
    return this.isFirstForFigure;
  }
  set hasFigurePart(hasFigurePart: boolean) {
    if (hasFigurePart === this.isFirstForFigure) return;
    this.isFirstForFigure = hasFigurePart;
    this.onSetProperty();
  }
  setProps(numberingScheme: NumberingScheme, hasFigurePart: boolean): void {
    this.numberingScheme = numberingScheme;
    this.hasFigurePart = hasFigurePart;
  }

  @cached
  private get places(): ReadonlyMap<Part, PlaceInSeries<P>> {
    return placesInSeries(this.parts, { hasFigurePart: this.hasFigurePart, isManual: this.scheme === 'manual' });
  }
  /** undefined for a part of another series. */
  placeOf(part: Part): PlaceInSeries<P> | undefined {
    return this.places.get(part);
  }
  @cached
  get partsById(): ReadonlyMap<string, P> {
    return new Map(this.parts.map((part) => [part.id, part]));
  }
  /** The first part of every group. */
  get groupRoots(): readonly P[] {
    return this.parts.filter((part) => this.placeOf(part)!.group[0] === part);
  }

  /** Default: at the end. Where numbers are typed, it gets the next even one that no figure has. */
  createPart(index = this.parts.length, id: string = crypto.randomUUID()): P {
    const place = this.clampNewPartIndex(index);
    const part = this.newPart(id);
    if (this.scheme === 'manual') part.manualNumber = this.freeNumberAfter(this.parts[place - 1]);
    this.setParts(this.parts.toSpliced(place, 0, part));
    return part;
  }
  /** "24" is taken by "24a" too. */
  private freeNumberAfter(previous: P | undefined): string {
    const taken = new Set(
      this.seriesList.flatMap(({ scheme, parts }) =>
        parts.map((part) => Number(scheme === 'manual' ? manualPartNumber(part.manualNumber).number : part.number)),
      ),
    );
    let number = (previous && Number(manualPartNumber(previous.manualNumber).number) + 2) || 2;
    while (taken.has(number)) number += 2;
    return String(number);
  }
  clampNewPartIndex(index: number): number {
    return clampIndex(index, this.parts.length, 'part');
  }

  /** The same parts, each once. */
  reorderParts(parts: readonly P[]): void {
    checkReordering(this.parts, parts, 'part');
    this.setParts(parts);
  }

  toJSON(): StoredPartSeries {
    const { id, numberingScheme, hasFigurePart, parts } = this;
    return { id, numberingScheme, hasFigurePart, parts: parts.map((part) => part.id) };
  }

  /** For series that mark a document changed. */
  protected onSetProperty(): void {}
}

export class PartsList<Series extends PartSeries = PartSeries> {
  @tracked private list: readonly Series[] = [];
  private readonly seriesFactory: (list: PartsList<Series>) => Series;

  constructor(seriesFactory: (list: PartsList<Series>) => Series) {
    this.seriesFactory = seriesFactory;
  }

  get seriesList(): readonly Series[] {
    return this.list;
  }
  set seriesList(seriesList: readonly Series[]) {
    if (!isSameList(seriesList, this.list)) this.list = seriesList;
  }

  /** Series by series. */
  @cached
  get parts(): readonly Series['parts'][number][] {
    return this.seriesList.flatMap(({ parts }) => parts);
  }
  get partGroupRoots(): readonly Series['parts'][number][] {
    return this.seriesList.flatMap(({ groupRoots }) => groupRoots);
  }
  findPartById(id: string): Series['parts'][number] | undefined {
    for (const series of this.seriesList) {
      const part = series.partsById.get(id);
      if (part) return part;
    }
    return undefined;
  }

  /** Default: at the end. */
  createSeries(index = this.seriesList.length): Series {
    const series = this.seriesFactory(this);
    this.seriesList = this.seriesList.toSpliced(clampIndex(index, this.seriesList.length, 'series'), 0, series);
    return series;
  }
  deleteSeries(series: Series): void {
    if (!this.seriesList.includes(series)) captureException('Series not found', { series: series.id });
    this.seriesList = this.seriesList.filter((other) => other !== series);
  }
  /** The same series, each once. */
  reorderSeriesList(seriesList: readonly Series[]): void {
    checkReordering(this.seriesList, seriesList, 'series');
    this.seriesList = seriesList;
  }

  /** Series that are not given are deleted there, with their parts. */
  writeToFilesystem(
    filesystem: Filesystem,
    seriesToWrite: readonly PartSeries[] = this.seriesList,
    hasChanged?: (partId: string) => boolean,
  ): void {
    const series = this.seriesList.filter((one) => seriesToWrite.includes(one));
    const parts = series.flatMap((one) => one.parts as readonly Part[]);
    writePartsFiles(
      filesystem,
      { seriesData: series.map((one) => one.toJSON()), partsData: new Map(parts.map((part) => [part.id, part.toJSON()])) },
      hasChanged,
    );
  }
}

/** A place that does not exist is reported and becomes the end. */
function clampIndex(index: number, length: number, kind: 'part' | 'series'): number {
  if (index >= 0 && index <= length) return index;
  captureException(`Invalid ${kind} index`, { index, length });
  return length;
}

export function checkReordering(old: readonly unknown[], next: readonly unknown[], kind: 'part' | 'series'): void {
  const items = new Set(next);
  if (items.size !== next.length) throw new Error(`Duplicate ${kind}`);
  if (next.length !== old.length || old.some((item) => !items.has(item))) throw new Error(`Cannot add/remove ${kind} when reordering`);
}
