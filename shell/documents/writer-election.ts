/**
 * Decides which window of a document may change it: the focused one, as soon as the last writer's changes are in the folder.
 * All others take no input and get a greyed menu.
 */
import type { WindowState } from './window-state.ts';
import type { WindowStateCollection } from './window-state-collection.ts';

/** A change reported this soon after the role went on was made by a page that did not know it yet. */
const LATE_MS = 1000;

export class WriterElection {
  readonly #windows: WindowStateCollection;
  /** When each window last lost the role. */
  readonly #lostAt = new WeakMap<WindowState, number>();
  /** They get the role once more, to write what they changed at the last moment. */
  readonly #late = new Set<WindowState>();

  constructor(windows: WindowStateCollection) {
    this.#windows = windows;
  }

  /** Some window knows changes that are not in the folder yet. */
  get hasUnwrittenChanges(): boolean {
    return this.#late.size > 0 || this.#windows.states.some((state) => state.isDirty || state.writeState === 'running');
  }

  /** Asks the writer for its changes. Answers whether a write is under way or asked for. */
  checkWriteData(): boolean {
    const before = this.#windows.writer;
    if (before && before.writeState !== 'idle') return true;
    if (!before?.isDirty) this.#returnToLate();
    const { writer } = this.#windows;
    if (!writer?.isDirty) return false;
    writer.logger.verbose('sending writeData');
    writer.setWaitingToWrite(true);
    writer.send('file-view:write-data');
    return true;
  }

  /** Whether the window may not close yet. */
  mustWriteFirst(state: WindowState): boolean {
    return (state.isWriter || this.#late.has(state)) && this.checkWriteData();
  }

  /** While the document is closing, nobody becomes writer. */
  updateWriter(): void {
    const { focused, writer } = this.#windows;
    const isSettled = !focused || focused === writer;
    if ((isSettled && !this.#late.size) || this.checkWriteData() || isSettled) return;
    this.#pass(this.#windows.isClosing ? undefined : focused);
  }

  /** Answers whether the window's changes count: those of a reader don't. */
  markDirty(state: WindowState): boolean {
    if (state.isWriter) {
      state.setDirty();
      return true;
    }
    if (Date.now() - (this.#lostAt.get(state) ?? -Infinity) > LATE_MS) return false;
    this.#late.add(state);
    this.updateWriter();
    return true;
  }

  #returnToLate(): void {
    const [late] = this.#late;
    if (!late) return;
    this.#late.delete(late);
    if (!late.isOpen) return this.#returnToLate();
    if (!late.isWriter) this.#pass(late);
    late.setDirty();
  }

  #pass(next: WindowState | undefined): void {
    const { writer } = this.#windows;
    next?.logger.verbose('setting writer');
    if (writer) {
      this.#lostAt.set(writer, Date.now());
      writer.setWriter(false);
    }
    next?.setWriter(true);
  }
}
