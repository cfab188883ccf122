/**
 * Finds for each number of a series the template that makes it from the number before.
 * Few changes of template along the series are best, then templates early in the caller's list.
 */
import { NumberTemplate, type TemplateRendering } from './number-template.ts';
import { findFittest } from './numbers/genetic-search.ts';
import { ParkMillerRandom } from './numbers/park-miller-random.ts';

export interface InferredTemplate {
  readonly rendered: string;
  readonly template: string;
  render(previous: number): TemplateRendering;
}

export interface InferenceOptions {
  /** Taken off every number first. */
  readonly startNum?: number;
  readonly maxProcessingTime?: number;
  readonly statsCb?: (stats: { readonly cumulativeError: number; readonly elapsedTime: number }) => void;
}

/** A template's written form for each number. */
type Assignment = readonly string[];

/** Among the candidates "{=0}" stands for a fixed number, whatever it is. */
const ANY_FIXED = '{=0}';
const RANDOM_DRAWS = 50;
const random = new ParkMillerRandom(12345);

/** Only the first expression of each candidate counts. */
export function inferNumberTemplates(
  numbers: readonly number[],
  candidateTemplates: readonly (NumberTemplate | string)[],
  { startNum = 0, maxProcessingTime = 100, statsCb }: InferenceOptions = {},
): InferredTemplate[] {
  random.reset();
  const candidates = candidateTemplates.map(String);
  const series = numbers.map((number) => number - startNum).sort((a, b) => a - b);
  const possibilities = series.map((number, index) => possibleTemplates(number, series[index - 1] ?? 0, candidates));
  const answer = (assignment: Assignment): InferredTemplate[] =>
    series.map((number, index) => toInferred(number, assignment[index]!, startNum));
  if (possibilities.every(({ length }) => length === 1)) return answer(possibilities.flat());

  const startTime = performance.now();
  const hasTime = (): boolean => performance.now() - startTime < maxProcessingTime;
  const chosen: string[] = [];
  let cumulativeError = 0;
  for (const length of runLengths(series)) {
    const run = possibilities.slice(chosen.length, chosen.length + length);
    const shared = candidates.find((candidate) => run.every((templates) => templates.includes(candidate)));
    const assignment = shared ? run.map(() => shared) : searchAssignment(run, candidates, hasTime);
    cumulativeError += templateCost(assignment, candidates);
    chosen.push(...assignment);
  }
  statsCb?.({ cumulativeError: cumulativeError / series.length, elapsedTime: performance.now() - startTime });
  return answer(chosen);
}

function possibleTemplates(number: number, previous: number, candidates: Assignment): Assignment {
  const fixed = `{=${number}}`;
  const possible = candidates.flatMap((candidate) => {
    if (candidate === ANY_FIXED) return fixed;
    const [expression] = NumberTemplate.fromString(candidate);
    return expression?.render(previous).rendered === String(number) ? candidate : [];
  });
  return possible.length ? possible : [fixed];
}

/** Cuts the series where the gaps change: the lengths of its runs. */
function runLengths(series: readonly number[]): number[] {
  const lengths: number[] = [];
  let length = 0;
  let mean = 0;
  series.forEach((number, index) => {
    length++;
    const gap = (series[index + 1] ?? Infinity) - number;
    mean = (mean * (length - 1) + gap) / length;
    if (gap <= 10 && gap <= 1.7 * mean && gap >= mean / 1.7) return;
    lengths.push(length);
    length = mean = 0;
  });
  return lengths;
}

/** Every run of one template costs by its place in the list, and a fixed number most. */
function templateCost(assignment: Assignment, candidates: Assignment): number {
  return assignment.reduce((cost, template, index) => cost + (template === assignment[index - 1] ? 0 : costOf(template, candidates)), 0);
}

function costOf(template: string, candidates: Assignment): number {
  const place = candidates.indexOf(template);
  return place < 0 ? 2 : place / candidates.length;
}

function searchAssignment(run: readonly Assignment[], candidates: Assignment, hasTime: () => boolean): Assignment {
  const pick = (templates: Assignment): string => templates[Math.floor(random.next() * templates.length)]!;
  const population = new Map([greedyAssignment(run, candidates)].map((assignment) => [assignment.join(), assignment]));
  for (let draw = 0; draw < RANDOM_DRAWS; draw++) {
    const assignment = run.map(pick);
    population.set(assignment.join(), assignment);
  }
  if (population.size === 1) return [...population.values()][0]!;

  const cost = (assignment: Assignment): number => templateCost(assignment, candidates);
  const open = run.flatMap(({ length }, index) => (length > 1 ? index : []));
  return findFittest([...population.values()], {
    random: () => random.next(),
    hasTime,
    fitness: (assignment) => 1_000_000 - cost(assignment),
    beats: (one, other) => {
      const difference = cost(one) - cost(other);
      return Math.abs(difference) > 0.01 ? difference < 0 : earlierTemplates(one, other, candidates) >= 0;
    },
    crossover: (one, other) => one.map((template, index) => (random.next() < 0.5 ? template : other[index]!)),
    mutate: (assignment) => {
      const place = open[Math.floor(random.next() * open.length)]!;
      return assignment.with(place, pick(run[place]!.filter((template) => template !== assignment[place])));
    },
  });
}

/** For each number the template that costs least after those before it. */
function greedyAssignment(run: readonly Assignment[], candidates: Assignment): Assignment {
  const assignment: string[] = [];
  for (const templates of run) {
    const last = assignment.at(-1);
    const cost = (template: string): number => (template === last ? 0 : costOf(template, candidates));
    assignment.push(templates.reduce((best, template) => (cost(template) < cost(best) ? template : best)));
  }
  return assignment;
}

/** In how many places more the first has a template earlier in the list than the other has. */
function earlierTemplates(one: Assignment, other: Assignment, candidates: Assignment): number {
  return one.reduce((sum, template, index) => sum + Math.sign(costOf(other[index]!, candidates) - costOf(template, candidates)), 0);
}

function toInferred(number: number, chosen: string, startNum: number): InferredTemplate {
  const template = chosen.replace(/^\{=(-?\d+)\}$/, (_, fixed: string) => `{=${startNum + Number(fixed)}}`);
  return {
    rendered: String(number + startNum),
    template,
    render: (previous) => {
      const rendering = NumberTemplate.fromString(template).render(previous + startNum);
      return { ...rendering, slots: rendering.slots.map((slot) => slot - startNum) };
    },
  };
}
