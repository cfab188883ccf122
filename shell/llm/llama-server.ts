/** A local language-model server: one process on a port of this machine, stopped when it was silent for a while and when the program ends. */
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { basename } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { modelServerPaths, type BusyMetric, type ModelServerProps } from '../../lib/service-interfaces/model-server.ts';
import { reportError } from '../crash-reports.ts';
import type { ModelServerOptions } from '../ipc/command-data.ts';
import { createLogger, type Logger } from '../logger.ts';
import { findLlamaExecutable } from './llama-executables.ts';

export type ModelServerStatus = 'not-initialized' | 'initializing' | 'ready' | 'error';

/** Milliseconds. */
const HEALTH_INTERVAL = 250;
const TERM_PATIENCE = 2000;
const KILL_PATIENCE = 1000;
/** Ends the server when this program is gone without a chance to do so: it would keep gigabytes of memory and the port. */
const GUARD = `process.stdin.resume().on('end', () => process.kill(Number(process.argv[1])))`;
/** Too small for the faster way of attention. */
const TEST_MODEL = 'stories260K.gguf';

export class LlamaServer {
  readonly options: ModelServerOptions;
  status: ModelServerStatus = 'not-initialized';
  /** Why it did not start. */
  failure = '';
  readonly #log: Logger;
  #process: ChildProcess | undefined;
  #idleTimer: NodeJS.Timeout | undefined;
  readonly #onExit = () => void this.#process?.kill();

  constructor(loggerName: string, options: ModelServerOptions) {
    if (options.port < 1024 || options.port > 49151) throw new Error('Port must be in registered range (1024-49151)');
    this.options = options;
    this.#log = createLogger(loggerName).wrap((own) => `${own} (${basename(options.modelId)})`);
  }

  /** Never fails: see the status. */
  async init(extraFlags: readonly string[] = []): Promise<void> {
    if (await this.isReady()) {
      this.status = 'ready'; // an earlier run of the program left it behind
      return;
    }
    void this.reset('initializing');
    try {
      await this.#start(extraFlags);
      this.status = 'ready';
      this.#watchIdleness();
    } catch (error) {
      this.#log.error('Error initializing llama', error);
      reportError(error);
      this.failure = (error as Error).message;
      await this.reset('error');
    }
  }

  async #start(extraFlags: readonly string[]): Promise<void> {
    // document text must not go to a program that only happens to answer there
    const isTaken = await this.fetch(modelServerPaths.health).then(
      () => true,
      () => false,
    );
    if (isTaken) throw new Error(`Another program answers on port ${this.options.port}`);
    const executable = await findLlamaExecutable(this.#log);
    if (!executable) throw new Error('No working llama executable found');

    const { localPath, port, apiKey } = this.options;
    const attention = localPath.endsWith(TEST_MODEL) ? 'off' : 'auto';
    const args = (key: string) => [
      ...['-m', localPath, '--port', String(port), '--metrics', '--flash-attn', attention, '--no-ui', '--api-key', key],
      ...extraFlags,
    ];
    this.#log.verbose(executable.path, args('***').join(' '));
    const server = spawn(executable.path, args(apiKey), { stdio: ['ignore', 'ignore', 'pipe'], windowsHide: true });
    this.#process = server;
    const guard = spawn(process.execPath, ['-e', GUARD, String(server.pid)], { stdio: ['pipe', 'ignore', 'ignore'], windowsHide: true });
    guard.on('error', reportError);
    server.once('exit', () => guard.kill());
    process.once('exit', this.#onExit);
    server.stderr.on('data', (data: Buffer) => this.#onOutput(String(data)));
    const ended = new Promise<never>((_, reject) => {
      server.on('error', reject).on('exit', (code, signal) => {
        const text = signal ? `llama was terminated by signal: ${signal}` : `llama exited with code: ${code}`;
        this.#log.verbose(text);
        reject(new Error(text));
      });
    });
    ended.catch(() => {}); // later, nobody waits for it
    await Promise.race([ended, this.#untilHealthy(server)]);
  }

  async #untilHealthy(server: ChildProcess): Promise<void> {
    while (this.#process === server && !(await this.isHealthy())) {
      this.#log.verbose('Waiting for healthy server process');
      await pause(HEALTH_INTERVAL);
    }
    if (this.#process !== server || server.exitCode !== null) throw new Error('The server was stopped while it started');
    this.#log.verbose('Healthy server process');
  }

  /** It writes while it works. Every analysed text makes an embedding request; those lines would fill the log. */
  #onOutput(text: string): void {
    if (this.status === 'ready') this.#watchIdleness(); // loading a model can be a long silence
    if (!/\bv1\/embeddings/.test(text)) this.#log.verbose(`llama-server: ${text.split('\n')[0]}`);
  }

  #watchIdleness(): void {
    clearTimeout(this.#idleTimer);
    this.#idleTimer = setTimeout(() => void this.#stopWhenIdle(), this.options.keepAlive).unref();
  }
  async #stopWhenIdle(): Promise<void> {
    if (!this.#process) return;
    try {
      if (await this.isBusy()) return this.#log.info('llama-server is busy');
      this.#log.info('Killing idle llama due to inactivity');
    } catch (error) {
      this.#log.error('llama-server metrics are not available', error);
      reportError(error);
    }
    await this.reset();
  }

  async isReady(): Promise<boolean> {
    return (await this.isHealthy()) && (await this.hasCorrectModel());
  }
  isHealthy(): Promise<boolean> {
    return this.fetch(modelServerPaths.health).then(
      (response) => response.ok,
      () => false,
    );
  }
  async hasCorrectModel(): Promise<boolean> {
    try {
      const response = await this.fetch(modelServerPaths.props);
      return response.ok && ((await response.json()) as ModelServerProps).model_path === this.options.localPath;
    } catch {
      return false;
    }
  }
  async isBusy(): Promise<boolean> {
    const metrics = await (await this.fetch(modelServerPaths.metrics)).text();
    const isAbove0 = (name: BusyMetric) => Number(new RegExp(`^llamacpp:${name} (\\S+)`, 'm').exec(metrics)?.[1] ?? 0) > 0;
    return isAbove0('requests_processing') || isAbove0('requests_deferred');
  }
  fetch(path: string): Promise<Response> {
    return fetch(`http://localhost:${this.options.port}${path}`, { headers: { Authorization: `Bearer ${this.options.apiKey}` } });
  }

  /** Stops the process. Never fails. */
  async reset(status: ModelServerStatus = 'not-initialized'): Promise<void> {
    this.status = status;
    const server = this.#process;
    this.#process = undefined;
    clearTimeout(this.#idleTimer);
    process.off('exit', this.#onExit);
    if (!server || server.exitCode !== null || server.signalCode !== null) return;
    server.kill('SIGTERM');
    if (await endsWithin(server, TERM_PATIENCE)) return;
    this.#log.warn('SIGTERM failed, attempting SIGKILL');
    server.kill('SIGKILL');
    if (!(await endsWithin(server, KILL_PATIENCE))) this.#log.error('Failed to kill llama-server', 'SIGKILL timeout');
  }
}

function endsWithin(server: ChildProcess, milliseconds: number): Promise<boolean> {
  return once(server, 'exit', { signal: AbortSignal.timeout(milliseconds) }).then(
    () => true,
    () => false,
  );
}
