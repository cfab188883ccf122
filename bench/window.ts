/** What a window of the program costs. Others may use the machine too: its own work counts, not the clock. */
import type { CDPSession, Frame } from 'playwright-core';

export const pause = (ms: number) => new Promise((later) => setTimeout(later, ms));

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
