/**
 * The lock of one document's folder: many windows read, or the one writer writes. It moves no data, it only answers when one may begin.
 * Writes go before new reads, but never interrupt running ones.
 */
import type { WindowState } from './window-state.ts';
import type { WindowStateCollection } from './window-state-collection.ts';

export type WriteAnswer = 'granted' | 'reader' | 'writing';

export class IOManager {
  readonly #windows: WindowStateCollection;
  readonly #readQueue: (() => void)[] = [];
  readonly #writeQueue: (() => void)[] = [];

  constructor(windows: WindowStateCollection) {
    this.#windows = windows;
  }

  get anyWindowsReading(): boolean {
    return this.#windows.states.some((state) => state.readState === 'running');
  }

  /** Answers when reading may begin. */
  async requestReadData(state: WindowState): Promise<void> {
    const page = state.pageNumber;
    while (this.#isWriteAhead()) {
      state.setWaitingToRead();
      await new Promise<void>((released) => this.#readQueue.push(released));
      if (state.pageNumber !== page) return; // nobody is there to read
    }
    state.setReading();
  }

  onReadDataComplete(state: WindowState): void {
    state.onReadComplete();
    if (!this.anyWindowsReading) release(this.#writeQueue);
  }

  /** None of the window's reads is waited for any longer. */
  onReadHang(state: WindowState): void {
    state.endReads();
    if (!this.anyWindowsReading) release(this.#writeQueue);
  }

  async requestWriteData(state: WindowState): Promise<WriteAnswer> {
    const page = state.pageNumber;
    for (;;) {
      if (!state.isWriter || state.pageNumber !== page) return 'reader';
      if (state.writeState === 'running') return 'writing';
      if (!this.anyWindowsReading) break;
      state.setWaitingToWrite();
      await new Promise<void>((released) => this.#writeQueue.push(released));
    }
    state.setWriting();
    return 'granted';
  }

  onWriteDataComplete(state: WindowState): void {
    state.onWriteComplete();
    release(this.#readQueue);
  }

  /** The page is gone, and with it all that it asked for. */
  onPageGone(state: WindowState): void {
    state.onPageGone();
    release(this.#readQueue);
    if (!this.anyWindowsReading) release(this.#writeQueue);
  }

  #isWriteAhead(): boolean {
    return this.#windows.states.some((state) => state.writeState !== 'idle');
  }
}

/** Those that still may not go on look again and queue anew. */
function release(queue: (() => void)[]): void {
  for (const released of queue.splice(0)) released();
}
