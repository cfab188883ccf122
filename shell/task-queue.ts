/** Runs tasks one after the other, in the order in which they came. */
export class TaskQueue {
  #last: Promise<unknown> = Promise.resolve();
  #count = 0;

  /** A failure of one task does not stop the next. */
  run<Result>(task: () => Promise<Result>): Promise<Result> {
    this.#count++;
    const result = this.#last.then(task).finally(() => this.#count--);
    this.#last = result.catch(() => {});
    return result;
  }

  /** Whether another task waits behind the running one. */
  get isAnotherWaiting(): boolean {
    return this.#count > 1;
  }

  get isIdle(): boolean {
    return !this.#count;
  }

  /** When all that were asked for are over. */
  get end(): Promise<unknown> {
    return this.#last;
  }
}
