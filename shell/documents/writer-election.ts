/**
 * Decides which window of a document may change it: the focused one. Pages hold back what is typed before they have the role.
 * It goes on in two steps, so that nobody changes what another has not read: the old writer stops and writes, then the new one begins.
 */
import type { WindowState } from './window-state.ts';
import type { WindowStateCollection } from './window-state-collection.ts';

export class WriterElection {
  readonly #windows: WindowStateCollection;
  /** It was told to stop, and writes for the last time. Only its answer counts: a write may have begun before it heard. */
  #leaving: WindowState | undefined;
  /** The user typed there and went on before they could write. Each gets the role for it, in the order of typing. */
  readonly #holding = new Set<WindowState>();

  constructor(windows: WindowStateCollection) {
    this.#windows = windows;
  }

  get hasHeldInput(): boolean {
    return this.#holding.size > 0;
  }

  /** Some window knows changes that are not in the folder yet. */
  get hasUnwrittenChanges(): boolean {
    return this.hasHeldInput || this.#windows.states.some((state) => state.isDirty || state.writeState === 'running');
  }

  /** Asks the writer for its changes. Answers whether a write is under way or asked for. */
  checkWriteData(): boolean {
    const { writer } = this.#windows;
    const isIdle = writer?.writeState === 'idle';
    if (isIdle && writer.isDirty) this.#askToWrite(writer);
    else if (!writer || isIdle) return this.hasHeldInput; // each writes when it had its turn
    return true;
  }

  /** Whether the window may not close yet. */
  mustWriteFirst(state: WindowState): boolean {
    return this.#holding.has(state) || (state.isWriter && this.checkWriteData());
  }

  /** While the document is closing, nobody becomes writer but for what was typed before. */
  updateWriter(): void {
    const { focused, writer, isClosing } = this.#windows;
    for (const state of this.#holding) if (!state.isOpen) this.#holding.delete(state);
    const [next = focused] = this.#holding;
    if (this.#leaving || !next || next === writer || (isClosing && !this.hasHeldInput)) return;
    if (!writer) return next.setWriter(true);
    this.#leaving = writer;
    if (!writer.stopWriting()) this.onStopped(writer);
  }

  /** The writer takes no more input, and all that it knew is in the folder; or its page is gone. One that could not write stays. */
  onStopped(state: WindowState, hasFailed = false): void {
    if (state !== this.#leaving) return;
    this.#leaving = undefined;
    state.onStopped();
    if (hasFailed) return state.setWriter(true);
    state.isWriter = state.isDirty = false;
    this.updateWriter();
  }

  /** Answers whether the window's changes count: those of a reader don't. */
  markDirty(state: WindowState): boolean {
    if (state.isWriter) state.setDirty();
    return state.isWriter;
  }

  setHolding(state: WindowState, isHolding: boolean): void {
    if (isHolding) this.#holding.add(state);
    else if (this.#holding.delete(state)) state.setDirty();
    if (isHolding || !this.checkWriteData()) this.updateWriter();
  }

  #askToWrite(writer: WindowState): void {
    writer.logger.verbose('sending writeData');
    writer.setWaitingToWrite(true);
    writer.send('file-view:write-data');
  }
}
