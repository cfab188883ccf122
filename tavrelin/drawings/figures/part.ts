/** A numbered reference sign (housing 102) and the group it is numbered in. */
import type { PartNumberingMode, StoredPart } from './stored-parts.ts';
import type { PartNumberings } from './part-numbering.ts';
import type { PartSeries } from './part-series.ts';

/** Offered by the parts screens. */
export const partIncrementOptions = [1, 2, 4, 5, 10] as const;

export interface Part {
  readonly id: string;
  /** A part that has left its series is reported and still gives it. */
  readonly series: PartSeries;
  name: string;
  readonly nameRichText: string;
  readonly pluralName: string;
  readonly isCustomPlural: boolean;

  /** Counts in a "manual" series. Empty is refused. */
  manualNumber: string;
  /** Counts in a "by-series" series; a positive whole number. */
  increment: number;
  isGroupedWithPrevious: boolean;
  numberingMode: PartNumberingMode;

  readonly group: PartGroup;
  readonly numbering: PartNumberings;
  readonly number: string;
  /** The letters behind a shared number. */
  readonly subNumber: string;
  readonly fullNumber: string;
  /** Name and full number. */
  readonly reference: string;
  readonly isSubnumbered: boolean;
  /** Numbers the figure itself. */
  readonly isFigurePart: boolean;

  setProps(increment: number, manualNumber: string, isGroupedWithPrevious: boolean, numberingMode: PartNumberingMode): void;
  /** To the end of another series. */
  moveTo(series: PartSeries): void;
  delete(): void;
  toJSON(): StoredPart;
}

export interface PartNumbering {
  readonly prefix: string;
  readonly number: string;
  readonly suffix: string;
  readonly fullNumber: string;
}

/** Consecutive parts that are numbered one by one or share a number. In a manual series every part is alone. */
export interface PartGroup {
  readonly part: Part;
  readonly parts: readonly Part[];
  /** That of the first part; setting it sets all. */
  numberingMode: PartNumberingMode;
  readonly isSubnumbered: boolean;
  readonly isFigurePartGroup: boolean;
  reorderParts(parts: readonly Part[]): void;
  /** Without a part to stand before, the group goes to the end. */
  moveTo(series: PartSeries, before?: Part | null): void;
  movePartToNewGroup(part: Part, series: PartSeries): void;
  movePartIntoGroup(part: Part, target: Part): void;
  deletePart(part: Part): void;
}
