/** The parts of one figure group. The k-th series belongs to the k-th figure group of the drawings. */
import type { NumberingScheme, StoredPartSeries } from './stored-parts.ts';
import type { Part } from './part.ts';

export interface PartSeries<P extends Part = Part> {
  readonly id: string;
  readonly parts: readonly P[];
  numberingScheme: NumberingScheme;
  /** The first part numbers the figure itself. */
  hasFigurePart: boolean;
  /** The first part of every group. */
  readonly groupRoots: readonly P[];
  /** No longer in the list of series; parts can't be moved here. */
  readonly isDestroyed: boolean;
  setProps(numberingScheme: NumberingScheme, hasFigurePart: boolean): void;
  /** Default: at the end. */
  createPart(index?: number): P;
  /** The same parts, each once. */
  reorderParts(parts: readonly P[]): void;
  clampNewPartIndex(index: number): number;
  toJSON(): StoredPartSeries;
}

export interface PartsList<Series extends PartSeries = PartSeries> {
  readonly seriesList: readonly Series[];
  /** Series by series. */
  readonly parts: readonly Series['parts'][number][];
  findPartById(id: string): Series['parts'][number] | undefined;
  /** Default: at the end. */
  createSeries(index?: number): Series;
  deleteSeries(series: Series): void;
  /** The same series, each once. */
  reorderSeriesList(seriesList: readonly Series[]): void;
}
