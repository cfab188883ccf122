/** The parts that stand next to a part and are numbered with it, one by one or with a shared number. In a manual series every part is alone. */
import type { Part } from './part.ts';
import { checkReordering, type PartSeries } from './part-series.ts';
import type { PartNumberingMode } from './stored-parts.ts';

export class PartGroup {
  readonly part: Part;

  constructor(part: Part) {
    this.part = part;
  }

  get parts(): readonly Part[] {
    return this.part.series.placeOf(this.part)?.group ?? [this.part];
  }

  /** That of the first part; setting it sets all. */
  get numberingMode(): PartNumberingMode {
    return this.parts[0]!.numberingMode;
  }
  set numberingMode(mode: PartNumberingMode) {
    for (const part of this.parts) part.numberingMode = mode;
  }
  get isSubnumbered(): boolean {
    return this.parts[0]!.isSubnumbered;
  }
  get isFigurePartGroup(): boolean {
    return this.parts[0]!.isFigurePart;
  }

  reorderParts(parts: readonly Part[]): void {
    const { parts: old, numberingMode } = this;
    checkReordering(old, parts, 'part');
    const { series } = this.part;
    series.reorderParts(series.parts.toSpliced(series.parts.indexOf(old[0]!), old.length, ...parts));
    parts.forEach((part, index) => (part.isGroupedWithPrevious = index > 0));
    parts[0]!.group.numberingMode = numberingMode;
  }

  /** Without a part to stand before, the group goes to the end. */
  moveTo(series: PartSeries, before: Part | null = null): void {
    if (before && !series.parts.includes(before)) throw new Error('beforePart must be in target series');
    if (before && before.group.parts[0] !== before) throw new Error('beforePart must be first in its group');
    for (const head of [this.parts[0]!, before]) if (head) head.isGroupedWithPrevious = false; // each may head its series by chance
    moveBefore(this.parts, series, before);
  }

  /** At the end of the series. */
  movePartToNewGroup(part: Part, series: PartSeries): void {
    this.checkMember(part, 'move part from');
    this.takeOut(part, () => moveBefore([part], series, null));
    part.isGroupedWithPrevious = false; // it may have headed its series by chance
    part.group.numberingMode = 'numbered';
  }

  /** To its end. */
  movePartIntoGroup(part: Part, target: Part): void {
    this.checkMember(part, 'move part from');
    const { parts, numberingMode } = target.group;
    if (parts.includes(part)) return this.reorderParts([...parts.filter((other) => other !== part), part]);
    const { series } = target;
    this.takeOut(part, () => moveBefore([part], series, series.parts[series.parts.indexOf(parts.at(-1)!) + 1] ?? null));
    part.isGroupedWithPrevious = true;
    part.numberingMode = numberingMode;
  }

  deletePart(part: Part): void {
    this.checkMember(part, 'delete part from');
    this.takeOut(part, () => part.delete());
  }

  private checkMember(part: Part, what: string): void {
    if (!this.parts.includes(part)) throw new Error(`Cannot ${what} different group`);
  }

  /** The others stay together and are numbered as before. */
  private takeOut(part: Part, leave: () => void): void {
    const { parts, numberingMode } = this;
    const others = parts.filter((other) => other !== part);
    leave();
    const newHead = part === parts[0] ? others[0] : part;
    if (newHead) newHead.isGroupedWithPrevious = false;
    if (others[0]) others[0].group.numberingMode = numberingMode;
  }
}

/** Where numbers are typed, parts that come from numbering by place keep the numbers they show. */
export function keepingNumbers(parts: readonly Part[], series: PartSeries, move: () => void): void {
  const counted = parts.filter((part) => part.series.numberingScheme !== 'manual');
  const numbers = series.numberingScheme === 'manual' ? counted.map((part) => [part, part.fullNumber] as const) : [];
  move();
  for (const [part, number] of numbers) {
    part.manualNumber = number;
    part.isGroupedWithPrevious = false;
    part.numberingMode = 'numbered';
  }
}

function moveBefore(parts: readonly Part[], series: PartSeries, before: Part | null): void {
  for (const part of parts) if (part.series !== series) part.moveTo(series);
  const others = series.parts.filter((part) => !parts.includes(part));
  const index = before ? others.indexOf(before) : others.length;
  if (index >= 0) series.reorderParts(others.toSpliced(index, 0, ...parts));
}
