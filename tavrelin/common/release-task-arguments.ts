/**
 * A task remembers its last runs, and with them the documents and files that it was called with.
 * Once installed, an idle task gives these up; results stay.
 */
import * as concurrency from 'ember-concurrency';
import type { TaskInstance } from 'ember-concurrency';

const RUNS = [
  'last',
  'lastRunning',
  'lastPerformed',
  'lastSuccessful',
  'lastComplete',
  'lastErrored',
  'lastCanceled',
  'lastIncomplete',
] as const;

type Run = TaskInstance<unknown> & { args: unknown[] };
type AnyTask = Partial<Record<(typeof RUNS)[number], Run>> & { isIdle: boolean; setState(state: object): void };

let isInstalled = false;

export function releaseTaskArguments(): void {
  if (isInstalled) return;
  isInstalled = true;
  const prototype = (concurrency as unknown as { Task: { prototype: AnyTask } }).Task.prototype; // exported, but typed as an interface
  const { setState } = prototype;
  prototype.setState = function (state) {
    setState.call(this, state);
    queueMicrotask(() => {
      if (this.isIdle) for (const run of RUNS) if (this[run]) this[run].args.length = 0;
    });
  };
}
