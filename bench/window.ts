/** What a window of the program costs. Others may use the machine too: its own work counts, not the clock. */
import type { CDPSession, Frame, Locator } from 'playwright-core';

export const pause = (ms: number) => new Promise((later) => setTimeout(later, ms));
export const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1]!;
export const expectText = (place: Locator, text: string): Promise<void> => place.filter({ hasText: text }).first().waitFor();

/** For each page, the longest time in which it answers nothing. */
export async function longestSteps(pages: readonly Frame[], act: () => Promise<unknown>): Promise<number[]> {
  for (const page of pages)
    await page.evaluate(() => {
      const all: number[] = ((globalThis as any).steps = [0]);
      new PerformanceObserver((list) => all.push(...list.getEntries().map(({ duration }) => duration))).observe({ type: 'longtask' });
    });
  await act();
  await pause(1500);
  return Promise.all(pages.map((page) => page.evaluate(() => Math.max(...(globalThis as any).steps))));
}

export class MeasuredWindow {
  private readonly cdp: CDPSession;
  readonly frame: Frame;
  private constructor(frame: Frame, cdp: CDPSession) {
    this.frame = frame;
    this.cdp = cdp;
  }
  static async of(frame: Frame): Promise<MeasuredWindow> {
    const cdp = await frame.page().context().newCDPSession(frame.page());
    await cdp.send('Performance.enable', { timeDomain: 'threadTicks' });
    return new MeasuredWindow(frame, cdp);
  }

  private async metric(wanted: string): Promise<number> {
    const { metrics } = await this.cdp.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === wanted)!.value;
  }
  /** In MB. */
  async memory(): Promise<number> {
    for (let i = 0; i < 3; i++) await this.cdp.send('HeapProfiler.collectGarbage');
    return (await this.metric('JSHeapUsedSize')) / 2 ** 20;
  }
  /** Milliseconds in which the page could do nothing else. */
  async busy(act: () => Promise<unknown>): Promise<number> {
    const start = await this.metric('TaskDuration');
    await act();
    return ((await this.metric('TaskDuration')) - start) * 1000;
  }
  /** Until what the last action left behind is done. */
  async rest(): Promise<void> {
    while ((await this.busy(() => pause(300))) > 10);
  }
}
