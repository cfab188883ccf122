/** What pages write to their console, and what went wrong in them, as events of their windows. */
import type { AppWindow } from './app-window.ts';
import type { Pipe } from './pipe.ts';

/**
 * `windowOf` may know no window for a session; what such a session writes is dropped.
 */
export function watchConsole(cdp: Pipe, windowOf: (session: string) => AppWindow | undefined): void {
  // Serves the types of console calls and the levels of log entries alike. What is not listed,
  // such as `log`, becomes `info`.
  const LEVELS: Readonly<Record<string, 'error' | 'warn' | 'info' | 'debug'>> = {
    error: 'error',
    assert: 'error',
    warning: 'warn',
    debug: 'debug',
    verbose: 'debug',
  };
  const tell = (session: string, level: string, text: string) => windowOf(session)?.emit('console', LEVELS[level] ?? 'info', text);
  // Objects and functions come without a value and are told by their description; an argument with
  // neither becomes an empty text.
  cdp.on('Runtime.consoleAPICalled', ({ type, args }, session) =>
    tell(session, type, args.map(({ value, description }) => (value === undefined ? (description ?? '') : String(value))).join(' ')),
  );
  cdp.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text } }, session) =>
    tell(session, 'error', exception?.description ?? text),
  );
  cdp.on('Log.entryAdded', ({ entry: { level, text, url } }, session) => tell(session, level, url ? `${text} (${url})` : text));
}
