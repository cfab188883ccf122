/** Sends reports of failures to the deployment's crash-report service. Until `init`, it only keeps breadcrumbs. */
import type { CrashReport } from '../../../lib/service-interfaces/crash-reports.ts';
import type { Breadcrumb, ErrorReporter, ReportScope } from '../report.ts';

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
    const { name, message, stack } = original instanceof Error ? original : new Error(String(original));
    const report: CrashReport = {
      source: 'page',
      version,
      platform: navigator.userAgent,
      error: { name, message, ...(stack && { stack }) },
      // without the page's query, which can hold a launched document's access token
      contexts: { page: location.pathname, user: this.user, breadcrumbs: [...this.breadcrumbs] },
      extra: this.extras,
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
    window.addEventListener('error', ({ error, message }) => {
      // the browser tells the other sizes with the next frame: nothing has failed
      if (!message.startsWith('ResizeObserver loop')) this.captureException(error ?? message);
    });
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
    return JSON.stringify({ ...report, extra: { unreadable: Object.keys(report.extra ?? {}) } });
  }
}

export const crashReportClient = new CrashReportClient();
