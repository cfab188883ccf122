/**
 * Several windows of one document in one page: each has its own session and services, and the shell between them is imitated.
 * Its answers take a while, and each write is followed by all other windows.
 */
import type Owner from '@ember/owner';
import { onTestFinished, vi } from 'vitest';
import { fakeShell } from '../../../../tests/fake-bridge.ts';
import { fakeDocument } from '../../../../tests/fake-document.ts';
import App from '../../../app.ts';
import { crashReportClient } from '../../../common/outside/crash-report-client.ts';
import type { HeldInput } from '../held-input.ts';
import { WindowSyncingManager } from '../window-syncing-manager.ts';

type Listener = (...args: any[]) => void;

const pause = (ms: number) => new Promise((next) => setTimeout(next, ms));

export class SeveralWindows {
  readonly sessions: WindowSyncingManager[] = [];
  readonly files = fakeDocument();
  /** What the windows reported as failures. */
  readonly reports: unknown[] = [];
  writer = 0;
  private readonly listeners: Map<string, Listener>[] = [];
  private readonly latency: () => number;
  private readers = 0;
  private isWriting = false;
  private stopped = Promise.withResolvers<void>();

  private constructor(latency: () => number) {
    this.latency = latency;
    vi.spyOn(crashReportClient, 'captureException').mockImplementation((error) => void this.reports.push(error));
    const { answers } = fakeShell;
    const slowly = async <Result>(answer: () => Result): Promise<Awaited<Result>> => {
      await pause(latency());
      return await answer();
    };
    const { readDocumentFolder, writeDocumentFolder } = answers;
    Object.assign(answers, {
      isWriter: () => this.sessions.length === 0,
      requestReadData: () =>
        this.lock(
          () => !this.isWriting,
          () => this.readers++,
        ),
      requestWriteData: () =>
        this.lock(
          () => !this.isWriting && !this.readers,
          () => (this.isWriting = true),
        ),
      readDocumentFolder: (...args: Parameters<NonNullable<typeof readDocumentFolder>>) => slowly(() => readDocumentFolder!(...args)),
      writeDocumentFolder: (...args: Parameters<NonNullable<typeof writeDocumentFolder>>) => slowly(() => writeDocumentFolder!(...args)),
    } satisfies typeof answers);
    fakeShell.events.push = (...events) => {
      for (const [channel, name] of events) if (channel === 'file-event') this.onFileEvent(name as string);
      return 0;
    };
  }

  static async open(count: number, latency: () => number): Promise<SeveralWindows> {
    const windows = new SeveralWindows(latency);
    for (let index = 0; index < count; index++) await windows.openOne();
    return windows;
  }

  /** The user goes to another window and acts there as soon as it takes input. */
  async goTo(next: number, act: () => void): Promise<void> {
    if (next !== this.writer) {
      this.stopped = Promise.withResolvers();
      this.send(this.writer, 'file-view:set-writer', false);
      await this.stopped.promise;
      this.writer = next;
      void pause(this.latency()).then(() => this.send(next, 'file-view:set-writer', true));
    }
    await this.whenFree(next, act);
  }

  /** All changes are written, and every window has read them. */
  async settled(): Promise<void> {
    const isBusy = ({ setDirty, writeData, isReloading, isLoadingFilesystem }: WindowSyncingManager) =>
      setDirty.isRunning || writeData.isRunning || isReloading || isLoadingFilesystem;
    do await pause(5);
    while (this.readers || this.isWriting || this.sessions.some(isBusy));
  }

  private async openOne(): Promise<void> {
    const app = App.create({ autoboot: false, rootElement: document.createElement('div') } as object) as unknown as {
      boot(): Promise<unknown>;
      buildInstance(): Owner & { destroy(): void };
      destroy(): void;
    };
    await app.boot();
    const owner = app.buildInstance();
    const before = new Set([...fakeShell.listeners.values()].flatMap((listeners) => [...listeners]));
    const session = await WindowSyncingManager.create(owner);
    session.reloadPage = () => {}; // the failure is among the reports
    const own = new Map<string, Listener>();
    for (const [channel, listeners] of fakeShell.listeners)
      for (const listener of listeners) if (!before.has(listener)) own.set(channel, listener);
    this.listeners.push(own);
    this.sessions.push(session);
    onTestFinished(async () => {
      session.destroy();
      await pause(0);
      owner.destroy();
      app.destroy();
    });
  }

  private send(index: number, channel: string, ...args: unknown[]): void {
    this.listeners[index]!.get(channel)!(...args);
  }

  /** Where held letters would come in. */
  private whenFree(index: number, act: () => void): Promise<void> {
    const session = this.sessions[index]!;
    const { heldInput } = session as unknown as { heldInput: HeldInput };
    const isFree = () => session.isWriter && !session.isReloading && !session.isLoadingFilesystem;
    if (isFree()) return Promise.resolve(act());
    return new Promise((done) => {
      heldInput.release = async () => {
        if (!isFree()) return;
        delete (heldInput as Partial<HeldInput>).release;
        act();
        done();
      };
    });
  }

  private async lock(isFree: () => boolean, take: () => unknown): Promise<string> {
    do await pause(this.latency());
    while (!isFree());
    take();
    return '/documents/a.kv';
  }

  private onFileEvent(name: string): void {
    if (name === 'read-data-complete') this.readers--;
    if (name === 'write-data-complete') {
      this.isWriting = false;
      for (const index of this.sessions.keys()) if (index !== this.writer) this.send(index, 'file-view:read-data');
    }
    if (name === 'writer-stopped') this.stopped.resolve();
  }
}
