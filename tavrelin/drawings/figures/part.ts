/** A numbered reference sign (housing 102). */
import { cached, tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import { PartGroup } from './part-group.ts';
import { bySeriesPartNumber, manualPartNumber, type PartNumbering } from './part-numbering.ts';
import type { PartSeries } from './part-series.ts';
import {
  defaultPartIncrement,
  incrementFromNumberTemplate,
  templateOfNumbers,
  type PartNumberingMode,
  type StoredPart,
} from './stored-parts.ts';

/** Offered by the parts screens. */
export const partIncrementOptions = [1, 2, 4, 5, 10] as const;

/**
 * A part has a typed number from the start, since the setter refuses an empty one. In a "manual"
 * series createPart replaces it with a free number.
 */
const DEFAULT_NUMBER = '2';

/**
 * Keeps what is typed or chosen for a part and works out its number from its place in the series,
 * so a change to one part can renumber those behind it. Setters end in onSetProperty, which
 * subclasses can override. The series owns the order: a part moves by setParts on the series,
 * which then calls setSeries here.
 */
export class Part {
  readonly id: string;
  /**
   * Field values are made before the constructor body runs, so the group can't read the id or the
   * series while it is being built.
   */
  readonly group: PartGroup = new PartGroup(this);
  @tracked private home: PartSeries;
  @tracked private text = { name: '', pluralName: '', isCustomPlural: false };
  @tracked private typedNumber = DEFAULT_NUMBER;
  @tracked private step = defaultPartIncrement;
  @tracked private isGrouped = false;
  @tracked private mode: PartNumberingMode = 'numbered';

  constructor(id: string, series: PartSeries) {
    this.id = id;
    this.home = series;
  }

  /** A part that has left its series is reported and still gives it. */
  get series(): PartSeries {
    if (!this.home.placeOf(this)) captureException('Part not in part series', { part: this.id, series: this.home.id });
    return this.home;
  }

  /** HTML. */
  get name(): string {
    return this.text.name;
  }
  set name(name: string) {
    // A plural made from the old name no longer fits and is emptied: "levers" goes when "lever"
    // becomes "arm". One typed by hand stays.
    const { pluralName, isCustomPlural } = this.text;
    this.text = { name, pluralName: isCustomPlural ? pluralName : '', isCustomPlural };
    this.onSetProperty();
  }
  get nameRichText(): string {
    return stripHtmlExceptSubSup(this.name);
  }
  /** HTML. Empty when nobody has made one from the name. */
  get pluralName(): string {
    return this.text.pluralName;
  }
  get isCustomPlural(): boolean {
    return this.text.isCustomPlural;
  }
  setAutoPlural(): void {
    this.text = { ...this.text, pluralName: '', isCustomPlural: false };
    this.onSetProperty();
  }
  setCustomPlural(html: string): void {
    this.text = { ...this.text, pluralName: html, isCustomPlural: true };
    this.onSetProperty();
  }

  /** Counts in a "manual" series. */
  get manualNumber(): string {
    return this.typedNumber;
  }
  set manualNumber(number: string) {
    // Trimmed before it is compared, so " 12 " on top of "12" is no change.
    const trimmed = number.trim();
    if (!trimmed) throw new Error('Manual number must be non-empty');
    if (trimmed === this.typedNumber) return;
    this.typedNumber = trimmed;
    this.onSetProperty();
  }

  /** Counts in a "by-series" series: the number is the next multiple of it. */
  get increment(): number {
    return this.step;
  }
  set increment(increment: number) {
    if (!Number.isInteger(increment) || increment <= 0) throw new Error('Increment must be positive number');
    if (increment === this.step) return;
    this.step = increment;
    this.onSetProperty();
  }

  get isGroupedWithPrevious(): boolean {
    return this.isGrouped;
  }
  set isGroupedWithPrevious(isGrouped: boolean) {
    if (isGrouped === this.isGrouped) return;
    this.isGrouped = isGrouped;
    this.onSetProperty();
  }

  get numberingMode(): PartNumberingMode {
    return this.mode;
  }
  set numberingMode(mode: PartNumberingMode) {
    if (mode === this.mode) return;
    this.mode = mode;
    this.onSetProperty();
  }
  get isSubnumbered(): boolean {
    return this.mode !== 'numbered';
  }

  /**
   * Holds both ways of numbering, with the one that counts spread on top. For the second series
   * and a minor number of 4, bySeries is 204. A part that has left its series gets minor number 0,
   * and a series that is no longer in the list counts as number 0, so reading a number of either
   * doesn't throw.
   */
  @cached
  get numbering(): PartNumbering {
    const { series } = this;
    const manual = manualPartNumber(this.manualNumber);
    const place = series.placeOf(this) ?? { minorNumber: 0, subNumber: '' };
    const bySeries = bySeriesPartNumber(series.seriesList.indexOf(series) + 1, place);
    return { ...(series.numberingScheme === 'manual' ? manual : bySeries), manual, bySeries };
  }
  get number(): string {
    return this.numbering.number;
  }
  /** The letters behind a shared number. */
  get subNumber(): string {
    return this.numbering.suffix;
  }
  get fullNumber(): string {
    return this.numbering.fullNumber;
  }
  /** "housing 102" */
  get reference(): string {
    return `${this.nameRichText} ${this.fullNumber}`.trim();
  }
  /** Numbers the figure itself. */
  get isFigurePart(): boolean {
    const { hasFigurePart, parts } = this.series;
    // True for the whole first group, not just its first part: they share the number of the
    // figure.
    return hasFigurePart && this.group.parts[0] === parts[0];
  }

  /**
   * Goes through the setters, so an increment of 0 or a blank number throws here too, and values
   * that stay the same report no change.
   */
  setProps(increment: number, manualNumber: string, isGroupedWithPrevious: boolean, numberingMode: PartNumberingMode): void {
    this.increment = increment;
    this.manualNumber = manualNumber;
    this.isGroupedWithPrevious = isGroupedWithPrevious;
    this.numberingMode = numberingMode;
  }

  /** To the end of another series. */
  moveTo(series: PartSeries): void {
    // Checked before the part leaves, so a refused move changes nothing. Leaving comes before
    // joining: a part moved to its own series goes to the end and isn't there twice.
    if (series.isDestroyed) throw new Error('Cannot move part to destroyed series');
    this.leaveSeries();
    series.setParts([...series.parts, this]);
  }
  delete(): void {
    this.leaveSeries();
  }
  private leaveSeries(): void {
    // Reads home and not series, which would report a part that has already left.
    const { home } = this;
    home.setParts(home.parts.filter((part) => part !== this));
  }

  toJSON(): StoredPart {
    const { name, pluralName, isCustomPlural, isGroupedWithPrevious, numberingMode } = this;
    // The scheme of the series decides how the template is written, and in loadNumbers how it is
    // read. A series must therefore have its scheme before its parts are loaded.
    const numberTemplate = templateOfNumbers(this, this.home.numberingScheme);
    return { name, pluralName, isCustomPlural, numberTemplate, isGroupedWithPrevious, numberingMode };
  }
  loadFromJSON(record: StoredPart): void {
    const { name, pluralName, isCustomPlural } = record;
    this.loadNumbers(record);
    // Set as a whole: the name setter would empty a stored plural that wasn't typed by hand.
    this.text = { name, pluralName, isCustomPlural };
    this.onSetProperty();
  }
  protected loadNumbers({ numberTemplate, isGroupedWithPrevious, numberingMode }: StoredPart): void {
    const { increment, manualNumber } = incrementFromNumberTemplate(numberTemplate, this.home.numberingScheme);
    this.setProps(increment, manualNumber, isGroupedWithPrevious, numberingMode);
  }

  /** For the series that takes the part in. */
  setSeries(series: PartSeries): void {
    // setParts calls this for each part in the new list, so those that were there already must not
    // count as changed.
    if (series === this.home) return;
    this.home = series;
    this.onSetProperty();
  }

  /** For parts that mark a document changed. */
  protected onSetProperty(): void {}
}
