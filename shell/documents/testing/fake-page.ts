/**
 * The page of a document window, as the shell sees it: it writes a while after the last edit, under the lock, and reads what others wrote.
 * Its document is one text of numbered edits, which each reading replaces: so a test can tell which one is missing.
 * Messages take their time, but keep their order.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { FakeWindow } from '../../../runtime/testing/fake-window.ts';
import type { FolderSnapshot } from '../../ipc/document-folder.ts';
import type { FileEventName } from '../../ipc/events.ts';
import type { FileView } from '../base-file-view.ts';

/** Its one file. */
export const TEXT = 'text';

export interface FakePageOptions {
  readonly writeDelay: number;
  /** Milliseconds that the next message takes. */
  readonly latency: () => number;
  /** Answers whether the next write fails. */
  readonly fails?: () => boolean;
}

export class FakePage {
  readonly window: FakeWindow;
  edits: readonly string[] = [];
  isWriter = false;
  /** Before, there is nothing to type into. */
  isLoaded = false;
  /** Typed while the page may not write, or reads. */
  #held: string[] = [];
  #reads = 0;
  #reading = Promise.resolve();
  readonly #view: FileView;
  readonly #options: FakePageOptions;
  #isDirty = false;
  /** What the shell says before the page has begun is lost. */
  #isListening = false;
  #heardRole = false;
  readonly #loading: Promise<void>;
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
    this.#loading = this.#load();
  }

  async #load(): Promise<void> {
    for (let step = 0; step < 3; step++) await this.#call(() => {});
    this.#isListening = true;
    await this.read();
    const isWriter = await this.#call(() => this.#view.isWriter(this.window.id));
    if (!this.#heardRole) this.isWriter = isWriter; // an event may have overtaken the answer
    this.isLoaded = true;
  }

  /** Ends when no message is on its way between page and shell. */
  async settled(): Promise<void> {
    await this.#loading;
    const last = [this.#fromShell, this.#toShell];
    await Promise.all(last);
    if (this.#fromShell !== last[0] || this.#toShell !== last[1]) await this.settled();
  }

  /** What the user does. */
  edit(id: string): void {
    if (this.isWriter && !this.#reads) {
      this.edits = [...this.edits, id];
      this.#onDirty();
    } else if (this.#held.push(id) === 1) this.#event('input-held');
  }
  #release(): void {
    if (!this.#held.length || !this.isWriter || this.#reads) return;
    for (const id of this.#held.splice(0)) this.edit(id);
    this.#event('input-released');
  }

  #onDirty(): void {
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
    this.#isDirty = false;
    try {
      const content = Buffer.from(this.edits.join(' '));
      const written = [{ path: TEXT, offset: 0, size: content.length }];
      await this.#call(() => {
        if (this.#options.fails?.()) throw new Error('No space left');
        this.#view.writeFolder(this.window.id, { written, content, deleted: [] });
      });
      this.#event('write-data-complete');
    } catch {
      this.#isDirty = true;
      this.#event('write-data-complete', true);
    }
  }

  /** One after another. */
  read(): Promise<void> {
    this.#reads++;
    return (this.#reading = this.#reading.then(() => this.#readNow()));
  }
  async #readNow(): Promise<void> {
    await this.#call(() => this.#view.requestReadData(this.window.sender));
    const { entries, content }: FolderSnapshot = await this.#call(() => this.#view.readFolder(this.window.id));
    const text = entries.find(({ path }) => path === TEXT);
    if (text) this.edits = new TextDecoder().decode(content.subarray(text.offset!, text.offset! + text.size)).split(' ');
    this.#event('read-data-complete');
    this.#reads--;
    this.#release();
  }

  #onEvent(channel: string, [value]: readonly unknown[]): void {
    if (!this.window.isOpen || !this.#isListening) return;
    if (channel === 'file-view:write-data') void this.write();
    else if (channel === 'file-view:read-data') void this.read();
    else if (channel === 'file-view:set-writer') {
      this.#heardRole = true;
      this.isWriter = value as boolean;
      if (!this.isWriter) return void this.#stop();
      if (this.#isDirty) this.#onDirty(); // a write had failed
      this.#release();
    }
  }

  async #stop(): Promise<void> {
    clearTimeout(this.#timer);
    if (this.#isDirty) await this.write();
    await this.#writes;
    this.#event('writer-stopped', this.#isDirty);
  }

  #event(name: FileEventName, hasFailed?: boolean): void {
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
