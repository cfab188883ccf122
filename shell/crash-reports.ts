/** Reports of failures to the maker's crash-report service. They are always in the log; they are sent once `startCrashReports` was called. */
import { release } from 'node:os';
import type { CrashReport } from '../lib/service-interfaces/crash-reports.ts';
import { createLogger } from './logger.ts';

const log = createLogger('crash-reports');

export interface CrashReportOptions {
  readonly endpoint: string;
  readonly version: string;
  /** Memory figures that go with every report. */
  readonly getPerfStats: () => Promise<unknown>;
}
let client: CrashReportOptions | undefined;
const contexts: Record<string, unknown> = {};

/** Goes with every later report. */
export function setReportContext(name: string, context: unknown): void {
  contexts[name] = context;
}

export function startCrashReports(options: CrashReportOptions): void {
  client = options;
}

/** Never fails. `extra` must hold no secrets. */
export function reportError(error: unknown, extra?: Readonly<Record<string, unknown>>): void {
  log.error('Reported:', error, ...(extra ? [extra] : []));
  if (client) void send(client, error, extra).catch((failure) => log.warn('The report could not be sent', failure));
}

async function send({ endpoint, version, getPerfStats }: CrashReportOptions, error: unknown, extra: CrashReport['extra']): Promise<void> {
  const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
  const perf = await getPerfStats().catch((failure) => ({ error: String(failure) }));
  const report: CrashReport = {
    source: 'shell',
    version,
    platform: `${process.platform} ${release()}`,
    error: { name, message, ...(stack && { stack }) },
    contexts: { ...contexts, perf },
    ...(extra && { extra }),
  };
  await fetch(endpoint, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(report) });
}
