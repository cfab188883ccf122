/** "from about 5 mg to about 20 mg, such as from about 5 mg to about 10 mg, …": a range, and all the narrower ones a step makes. */

export interface RangeWording {
  readonly name: string;
  /** With {from}, {to} and {unit}. */
  readonly text: string;
}

export interface RangeEntry {
  /** As typed: "1,000" and "0.50" stay so. */
  readonly from: string;
  readonly to: string;
  readonly unit: string;
  readonly step: string;
}

type Pair = readonly [from: string, to: string];

/** More than these are listed only when the user says so. */
export const USUAL_NARROWER = 50;
/** Nobody reads more, and the window would stand still. */
export const MOST_NARROWER = 2000;

const narrower = { before: ', such as ', between: ', ', last: ', or ' };

/** "5 mg" as {from} {unit}; without a unit no blank is left over, and "5%" has none. */
export const writeRange = ({ text }: RangeWording, [from, to]: Pair, unit: string): string =>
  text
    .replaceAll(/\{(from|to|unit)\}/g, (_, name: string) => ({ from, to, unit: unit.trim() })[name]!)
    .replaceAll(/\s+(?=[,;%]|$)/g, '')
    .replaceAll(/ {2,}/g, ' ');

const readNumber = (text: string): number =>
  /^\s*[-+−]?[\d,]*\.?\d+\s*$/.test(text) ? Number(text.replaceAll(',', '').replace('−', '-')) : NaN;
const decimalsOf = (text: string): number => /\.(\d+)\s*$/.exec(text)?.[1]!.length ?? 0;

/** How many narrower ranges there are; 0 where the numbers can't be read or the step is not within the range. */
export function countNarrower({ from, to, step }: RangeEntry): number {
  const steps = Math.floor((readNumber(to) - readNumber(from)) / readNumber(step) + 1e-9);
  const reachesEnd = Math.abs(readNumber(from) + steps * readNumber(step) - readNumber(to)) < 1e-9;
  return steps > 0 && Number.isFinite(steps) ? (steps * (steps + 1)) / 2 - (reachesEnd ? 1 : 0) : 0;
}

/** By their lower and then their upper end; the whole range is none of them. Their numbers look like those typed: "1,000", "2.0". */
function narrowerPairs(entry: RangeEntry): Pair[] {
  const [start, end, step] = [entry.from, entry.to, entry.step].map(readNumber) as [number, number, number];
  const decimals = [entry.from, entry.to].map(decimalsOf);
  const { format } = new Intl.NumberFormat('en', {
    useGrouping: `${entry.from}${entry.to}`.includes(','),
    minimumFractionDigits: Math.min(...decimals),
    maximumFractionDigits: Math.max(...decimals, decimalsOf(entry.step)),
  });
  const points: string[] = [];
  for (let index = 0; start + index * step <= end + 1e-9; index++) points.push(format(start + index * step));
  const isWhole = (from: string, to: string) => readNumber(from) === start && readNumber(to) === end;
  return points.flatMap((from, index) => points.slice(index + 1).flatMap((to): Pair[] => (isWhole(from, to) ? [] : [[from, to]])));
}

export function rangeText(wording: RangeWording, entry: RangeEntry, withNarrower: boolean): string {
  const write = (pair: Pair) => writeRange(wording, pair, entry.unit);
  const whole = write([entry.from.trim(), entry.to.trim()]);
  const count = withNarrower ? countNarrower(entry) : 0;
  if (!count || count > MOST_NARROWER) return whole;
  const texts = [...new Set(narrowerPairs(entry).map(write))].filter((text) => text !== whole);
  if (!texts.length) return whole;
  const last = texts.pop()!;
  return whole + narrower.before + (texts.length ? texts.join(narrower.between) + narrower.last : '') + last;
}
