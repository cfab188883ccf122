/** One call that waits for a pause. A new one takes its place; `flush` makes it now. */
export class PendingCall {
  private call: (() => void) | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  get isDue(): boolean {
    return !!this.call;
  }

  schedule(call: () => void, delay: number): void {
    clearTimeout(this.timer);
    this.call = call;
    this.timer = setTimeout(this.flush, delay);
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.call = undefined;
  }

  readonly flush = (): void => {
    const { call } = this;
    this.cancel();
    call?.();
  };
}
