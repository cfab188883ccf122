/** One line of the table that `npm run bench` prints. */
export interface BenchRow {
  readonly work: string;
  /** Medians, in milliseconds unless `unit` says otherwise. */
  readonly ours: number;
  /** What stands beside us, measured in the same run; absent where only our own figure counts. */
  readonly rival?: { readonly name: string; readonly value: number };
  /** Highest ratio to the rival, or highest own figure without one. */
  readonly limit: number;
  readonly unit?: string;
}

/** Median of `runs` timings; the first, cold one is left out. */
export async function median(run: () => unknown, runs = 5): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i <= runs; i++) {
    const start = performance.now();
    await run();
    if (i) times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[runs >> 1]!;
}
