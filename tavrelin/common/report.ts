/** Where every module reports unexpected failures and notable user actions. Without a reporter nothing happens. */
import { deserializeError, isErrorRecord } from './deserialize-error.ts';

export interface ReportScope {
  setExtras(extras: Readonly<Record<string, unknown>>): void;
}

export interface Breadcrumb {
  /** Such as "ui.hotkey". */
  readonly category: string;
  readonly message: string;
  /** "info" when absent. */
  readonly level?: 'debug' | 'info' | 'warning' | 'error';
  readonly [field: string]: unknown;
}

/** What the crash-report client offers. */
export interface ErrorReporter<Options = any, Capture = unknown> {
  /** Extras set on the scope belong to the reports made inside the function only. */
  withScope(action: (scope: ReportScope) => void): void;
  captureException(error: unknown): void;
  addBreadcrumb(breadcrumb: Breadcrumb): void;
  /** An add-on for `init` that reports what the page writes to the console. */
  captureConsole(levels: readonly string[]): Capture;
  init(options: Options): void;
}

let reporter: ErrorReporter | undefined;

export function setErrorReporter(value: ErrorReporter | undefined): void {
  reporter = value;
}

export function getErrorReporter(): ErrorReporter | undefined {
  return reporter;
}

/** Serves as failure handler: `promise.catch(captureException)`. The extras go with this report only. */
export function captureException(error: unknown, extras?: unknown): void {
  const installed = reporter;
  installed?.withScope((scope) => {
    if (extras !== undefined) scope.setExtras(copyExtras(extras));
    // what comes from the shell is a record of an error
    const isRecord = isErrorRecord(error) && !(error instanceof Error);
    installed.captureException(typeof error === 'string' || isRecord ? deserializeError(error) : error);
  });
}

export function addBreadcrumb(breadcrumb: Breadcrumb): void {
  reporter?.addBreadcrumb({ level: 'info', ...breadcrumb });
}

function copyExtras(extras: unknown): Record<string, unknown> {
  try {
    if (typeof extras === 'object' && extras) return { ...extras };
  } catch {
    // a getter of it failed
  }
  return { extra: extras };
}
