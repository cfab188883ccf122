/** Sends reports of failures to the deployment's crash-report service. Until `init`, it only keeps breadcrumbs. */
import type { Breadcrumb, ErrorReporter, ReportScope } from './report.ts';

export interface CrashReport {
  readonly name: string;
  readonly message: string;
  readonly stack?: string | undefined;
  readonly extras: Readonly<Record<string, unknown>>;
  /** Oldest first. */
  readonly breadcrumbs: readonly Breadcrumb[];
  readonly user?: CrashReportUser | undefined;
  readonly version: string;
  /** Path of the page. The query stays out: it can hold a launched document's access token. */
  readonly page: string;
  readonly time: string;
}

export interface CrashReportUser {
  readonly id: string | number;
  readonly email: string;
}

export interface CrashReportOptions {
  readonly endpoint: string;
  readonly version: string;
  readonly addOns?: readonly AddOn[];
  /** Answering null drops the report. */
  readonly beforeSend?: (report: CrashReport, original: unknown) => CrashReport | null;
}

type AddOn = (client: Pick<ErrorReporter, 'captureException'>) => void;

const MOST_BREADCRUMBS = 100;

class CrashReportClient implements ErrorReporter<CrashReportOptions, AddOn> {
  private options: CrashReportOptions | undefined;
  private user: CrashReportUser | undefined;
  private readonly breadcrumbs: Breadcrumb[] = [];
  private extras: Readonly<Record<string, unknown>> = {};

  withScope = (action: (scope: ReportScope) => void): void => {
    const outer = this.extras;
    try {
      action({ setExtras: (extras) => void (this.extras = { ...this.extras, ...extras }) });
    } finally {
      this.extras = outer;
    }
  };

  captureException = (original: unknown): void => {
    if (!this.options) return;
    const { endpoint, version, beforeSend } = this.options;
    const error = original instanceof Error ? original : new Error(String(original));
    const report: CrashReport = {
      name: error.name,
      message: error.message,
      stack: error.stack,
      extras: this.extras,
      breadcrumbs: [...this.breadcrumbs],
      user: this.user,
      version,
      page: location.pathname,
      time: new Date().toISOString(),
    };
    const kept = beforeSend ? beforeSend(report, original) : report;
    if (!kept || !endpoint) return;
    fetch(endpoint, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: toJson(kept) }).catch(() => {});
  };

  addBreadcrumb = (breadcrumb: Breadcrumb): void => {
    this.breadcrumbs.push(breadcrumb);
    if (this.breadcrumbs.length > MOST_BREADCRUMBS) this.breadcrumbs.shift();
  };

  captureConsole =
    (levels: readonly string[]): AddOn =>
    ({ captureException }) => {
      for (const level of levels as readonly 'error'[]) {
        const write = console[level];
        console[level] = (...values: unknown[]) => {
          write.apply(console, values);
          captureException(values.find((value) => value instanceof Error) ?? values.map(String).join(' '));
        };
      }
    };

  init = (options: CrashReportOptions): void => {
    this.options = options;
    window.addEventListener('error', ({ error, message }) => this.captureException(error ?? message));
    window.addEventListener('unhandledrejection', ({ reason }) => this.captureException(reason));
    for (const addOn of options.addOns ?? []) addOn(this);
  };

  setUser(user: CrashReportUser): void {
    this.user = user;
  }
}

/** Extras can hold anything, a document's objects included. */
function toJson(report: CrashReport): string {
  try {
    return JSON.stringify(report);
  } catch {
    return JSON.stringify({ ...report, extras: { unreadable: Object.keys(report.extras) } });
  }
}

export const crashReportClient = new CrashReportClient();
