/**
 * The page of a document window, as the shell sees it: it writes a while after the last edit, under the lock, and reads what others wrote.
 * Its document is a set of numbered edits, so that a test can tell which one is missing. Messages take their time, but keep their order.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { FakeWindow } from '../../../runtime/testing/fake-window.ts';
import type { FolderSnapshot } from '../../ipc/document-folder.ts';
import type { FileView } from '../base-file-view.ts';

export interface FakePageOptions {
  readonly writeDelay: number;
  /** Milliseconds that the next message takes. */
  readonly latency: () => number;
  /** Answers whether the next write fails. */
  readonly fails?: () => boolean;
}

export class FakePage {
  readonly window: FakeWindow;
  readonly edits = new Set<string>();
  isWriter = false;
  /** Before, there is nothing to type into. */
  isLoaded = false;
  readonly #view: FileView;
  readonly #options: FakePageOptions;
  readonly #unwritten = new Set<string>();
  #isDirty = false;
  #changedAsReader = false;
  #heardRole = false;
  #timer: NodeJS.Timeout | undefined;
  #toShell: Promise<unknown> = Promise.resolve();
  #fromShell: Promise<unknown> = Promise.resolve();
  #writes: Promise<unknown> = Promise.resolve();
  #waitingWrite: Promise<void> | undefined;

  constructor(view: FileView, window: FakeWindow, options: FakePageOptions) {
    this.#view = view;
    this.window = window;
    this.#options = options;
    window.send = (channel, ...args) => {
      this.#fromShell = this.#fromShell.then(() => pause(options.latency())).then(() => this.#onEvent(channel, args));
    };
    void this.#load();
  }

  async #load(): Promise<void> {
    await this.read();
    const isWriter = await this.#call(() => this.#view.isWriter(this.window.id));
    if (!this.#heardRole) this.isWriter = isWriter; // an event may have overtaken the answer
    this.isLoaded = true;
  }

  /** Ends when no message is on its way between page and shell. */
  async settled(): Promise<void> {
    const last = [this.#fromShell, this.#toShell];
    await Promise.all(last);
    if (this.#fromShell !== last[0] || this.#toShell !== last[1]) await this.settled();
  }

  /** What the user does; only the writer takes input. */
  edit(id: string): void {
    this.edits.add(id);
    this.#unwritten.add(id);
    this.#onDirty();
  }

  #onDirty(): void {
    if (!this.isWriter) {
      this.#changedAsReader = true; // it may become writer before it hears of it
      return;
    }
    if (!this.#isDirty) this.#event('mark-dirty');
    this.#isDirty = true;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.write(), this.#options.writeDelay);
  }

  /** While one write runs, one more waits; further ones are the same as that. */
  write(): Promise<void> {
    return (this.#waitingWrite ??= this.#enqueueWrite());
  }
  #enqueueWrite(): Promise<void> {
    const write = this.#writes.then(() => {
      this.#waitingWrite = undefined;
      return this.#writeNow();
    });
    this.#writes = write;
    return write;
  }

  async #writeNow(): Promise<void> {
    const answer = await this.#call(() => this.#view.requestWriteData(this.window.sender));
    if (answer === 'reader' || answer === 'writing') return;
    clearTimeout(this.#timer);
    const ids = [...this.#unwritten];
    this.#unwritten.clear();
    this.#isDirty = false;
    try {
      const content = Buffer.from(ids.join(''));
      const written = ids.map((id, index) => ({ path: `edits/${id}`, offset: index * id.length, size: id.length }));
      await this.#call(() => {
        if (this.#options.fails?.()) throw new Error('No space left');
        this.#view.writeFolder(this.window.id, { written, content, deleted: [] });
      });
      this.#event('write-data-complete');
    } catch {
      for (const id of ids) this.#unwritten.add(id);
      this.#isDirty = true;
      this.#event('write-data-complete', true);
    }
  }

  async read(): Promise<void> {
    await this.#call(() => this.#view.requestReadData(this.window.sender));
    const { entries }: FolderSnapshot = await this.#call(() => this.#view.readFolder(this.window.id));
    for (const { path } of entries) if (path.startsWith('edits/')) this.edits.add(path.slice(6));
    this.#event('read-data-complete');
  }

  #onEvent(channel: string, [value]: readonly unknown[]): void {
    if (!this.window.isOpen) return;
    if (channel === 'file-view:write-data') void this.write();
    else if (channel === 'file-view:read-data') void this.read();
    else if (channel === 'file-view:set-writer') {
      this.#heardRole = true;
      this.isWriter = value as boolean;
      if (!this.isWriter || !(this.#isDirty || this.#changedAsReader)) return;
      this.#changedAsReader = false;
      this.#isDirty = false;
      this.#onDirty();
    }
  }

  #event(name: 'mark-dirty' | 'write-data-complete' | 'read-data-complete', hasFailed?: boolean): void {
    void this.#call(() => this.#view.onFileEvent(this.window.id, name, hasFailed)).catch(() => {});
  }

  /** In the order of the calls; an answer never comes once the window has closed. */
  #call<Result>(action: () => Result | Promise<Result>): Promise<Result> {
    const arrival = this.#toShell.then(() => pause(this.#options.latency()));
    this.#toShell = arrival;
    return arrival.then(async () => {
      if (!this.window.isOpen) return new Promise<never>(() => {});
      const result = await action();
      await pause(this.#options.latency());
      return this.window.isOpen ? result : new Promise<never>(() => {});
    });
  }
}
