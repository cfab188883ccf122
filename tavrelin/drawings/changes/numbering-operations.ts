/** Undo for how series are numbered: by place, or as typed. Parts keep the numbers that they show as far as that can be. */
import { inferNumberTemplates } from '../../claim-language/infer-number-templates.ts';
import { incrementOfTemplate, NumberTemplatePresets } from '../../claim-language/number-template.ts';
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import { defaultPartIncrement, type NumberingScheme } from '../figures/stored-parts.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/**
 * Switches series between numbers that follow from their place and numbers that are typed in, and
 * back again on undo. The constructor of `SetNumberingOperation` first records the values of the
 * parts and then switches; undo puts the records back, and redo runs the same switch again. Both
 * find the series by id and act only on those that still have the scheme they expect. The `track`
 * functions pass on just the series that need a switch.
 */
type PartNumbers = Parameters<DocumentPart['setProps']>;

interface SeriesRecord {
  readonly id: string;
  readonly hasFigurePart: boolean;
  readonly parts: ReadonlyMap<string, PartNumbers>;
}

/**
 * The values stand in the order of the arguments of `setProps`, so that `restoreSeries` can spread
 * them into the call.
 */
const recordSeries = ({ id, hasFigurePart, parts }: DocumentPartSeries): SeriesRecord => ({
  ...{ id, hasFigurePart },
  parts: new Map(parts.map((part) => [part.id, [part.increment, part.manualNumber, part.isGroupedWithPrevious, part.numberingMode]])),
});

class SetNumberingOperation implements Operation {
  private readonly scheme: NumberingScheme;
  private readonly records: readonly SeriesRecord[];

  /** Switches them. */
  constructor(seriesList: readonly DocumentPartSeries[], scheme: NumberingScheme) {
    this.scheme = scheme;
    // Must come before the switch, which overwrites these values.
    this.records = seriesList.map(recordSeries);
    seriesList.forEach(switches[scheme]);
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, (scheme) => scheme === this.scheme, restoreSeries);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, (scheme) => scheme !== this.scheme, switches[this.scheme]);
  }

  private getAction(
    { services }: OperationUI,
    isPresent: (scheme: NumberingScheme) => boolean,
    change: (series: DocumentPartSeries, record: SeriesRecord) => void,
  ): Action | undefined {
    // Series that are gone or have another scheme by now are skipped; when none is left there is
    // no action.
    const found = this.records.flatMap((record) => {
      const series = services.parts.seriesList.find(({ id }) => id === record.id);
      return series && isPresent(series.numberingScheme) ? [{ series, record }] : [];
    });
    return found.length ? () => found.forEach(({ series, record }) => change(series, record)) : undefined;
  }
}

export class SetToManualNumberingOperation extends SetNumberingOperation {
  constructor(seriesList: readonly DocumentPartSeries[]) {
    super(seriesList, 'manual');
  }
}

export class SetToBySeriesNumberingOperation extends SetNumberingOperation {
  constructor(seriesList: readonly DocumentPartSeries[]) {
    super(seriesList, 'by-series');
  }
}

/** Series that are numbered so already stay as they are. */
export function trackSetManualNumberingOperation(seriesList: readonly DocumentPartSeries[]): Operation | undefined {
  const others = seriesList.filter(({ numberingScheme }) => numberingScheme !== 'manual');
  return others.length ? new SetToManualNumberingOperation(others) : undefined;
}

export function trackSetBySeriesNumberingOperation(seriesList: readonly DocumentPartSeries[]): Operation | undefined {
  const others = seriesList.filter(({ numberingScheme }) => numberingScheme !== 'by-series');
  return others.length ? new SetToBySeriesNumberingOperation(others) : undefined;
}

const switches = {
  manual(series: DocumentPartSeries): void {
    const numbers = series.parts.map(({ fullNumber }) => fullNumber); // each depends on the parts before it
    // What was shown becomes the typed number. The increment is passed through unchanged, while
    // grouping with the previous part ends.
    series.parts.forEach((part, index) => part.setProps(part.increment, numbers[index]!, false, 'numbered'));
    series.setProps('manual', false);
  },

  'by-series'(series: DocumentPartSeries): void {
    const [first] = series.parts;
    // A series with major number 2 has the base 200, and its counted numbers lie between 200 and
    // 299.
    const base = 100 * (first?.numbering.bySeries.majorNumber ?? 0);
    const increments = incrementsFor(
      series.parts.map(({ number }) => Number(number)).filter((number) => number !== base && !Number.isNaN(number)),
      base,
    );
    // The first part stands for the figure when its number is the base itself, such as 200. That
    // number was left out of the list above, so the part keeps its own increment.
    const hasFigurePart = Number(first?.number) === base;
    for (const part of series.parts) {
      const increment = hasFigurePart && part === first ? part.increment : increments.get(Number(part.number));
      // Parts without an inferred increment get 1, and the number they show can then change. The
      // typed number is kept all the same.
      part.setProps(increment ?? 1, part.manualNumber, false, 'numbered');
    }
    // Comes last, so that the loop still reads the numbers of the old scheme.
    series.setProps('by-series', hasFigurePart);
  },
} satisfies Record<NumberingScheme, unknown>;

/** The steps that lead from number to number; none when the numbers can't come from counting in this series. */
function incrementsFor(numbers: readonly number[], base: number): ReadonlyMap<number, number> {
  // With base 200, the numbers 202, 204, 210 pass, while 204, 202 or a 302 do not: they must rise
  // and stay within the hundred. The first one has no predecessor and is compared with -1.
  const isCounted = numbers.every((number, index) => number >= base && number < base + 100 && number > (numbers[index - 1] ?? -1));
  if (!isCounted) return new Map();
  const { by2, by1, by10, by4, by5, by0 } = NumberTemplatePresets;
  const inferred = inferNumberTemplates(numbers, [by2, by1, by10, by4, by5, by0], { startNum: base });
  // A template whose increment is 0 counts as 1.
  return new Map(inferred.map(({ rendered, template }) => [Number(rendered), incrementOfTemplate(template) || 1]));
}

/** Parts that came since keep the number that they show. */
function restoreSeries(series: DocumentPartSeries, { hasFigurePart, parts }: SeriesRecord): void {
  const numbers = series.parts.map(({ fullNumber }) => fullNumber);
  // A part with a record gets its four old values back; one without gets the default increment and
  // its present number as the typed one.
  series.parts.forEach((part, index) =>
    part.setProps(...(parts.get(part.id) ?? ([defaultPartIncrement, numbers[index]!, false, 'numbered'] satisfies PartNumbers))),
  );
  // There are just two schemes, and undo only passes series that still have the new one, so the
  // other one is the scheme from before.
  series.setProps(series.numberingScheme === 'manual' ? 'by-series' : 'manual', hasFigurePart);
}
