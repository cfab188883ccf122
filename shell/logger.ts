/**
 * Loggers of the shell's components. A line shows time, level, the component in brackets, the message and its values.
 * Nothing is written before `startLog`; tests that want the lines give `logTo` a writer of their own.
 */
import { closeSync, fstatSync, mkdirSync, openSync, renameSync, writeSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { inspect } from 'node:util';
import type { LogLevel } from './ipc/shell-configuration.ts';

/** From the most to the least severe. */
const LEVELS: readonly LogLevel[] = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'];
const CONSOLE = { error: 'error', warn: 'warn', info: 'info', verbose: 'info', debug: 'debug', silly: 'debug' } as const;

export const MAX_LOG_BYTES = 10 * 1024 * 1024;

type LogMethod = (message: string, ...values: readonly unknown[]) => void;
export interface Logger extends Readonly<Record<LogLevel, LogMethod>> {
  /** A logger whose prefix is made from this one's, to name a document or a window in each line. */
  wrap(prefix: (own: string) => string): Logger;
}

export type LogWriter = (level: LogLevel, line: string) => void;
let write: LogWriter = () => {};

/** Answers the writer that was in use. */
export function logTo(writer: LogWriter): LogWriter {
  const previous = write;
  write = writer;
  return previous;
}

/** `component` is the name of its file, with or without folder. */
export function createLogger(component: string): Logger {
  const label = `[${basename(component)}]`;
  return loggerOf(() => label);
}

function loggerOf(prefix: () => string): Logger {
  const method =
    (level: LogLevel): LogMethod =>
    (message, ...values) =>
      write(level, [prefix(), message, ...values.map(asText)].join(' '));
  return {
    ...(Object.fromEntries(LEVELS.map((level) => [level, method(level)])) as Record<LogLevel, LogMethod>),
    wrap: (change) => loggerOf(() => change(prefix())),
  };
}

function asText(value: unknown): string {
  return typeof value === 'string' ? value : inspect(value, { depth: 4, breakLength: Infinity });
}

/** From now on, lines of this level and the more severe ones go to the file and to the console. */
export function startLog(file: string, level: LogLevel = 'verbose'): void {
  const toFile = fileWriter(file);
  const limit = LEVELS.indexOf(level);
  logTo((own, line) => {
    if (LEVELS.indexOf(own) > limit) return;
    console[CONSOLE[own]](line);
    toFile(`${new Date().toISOString()} ${own.padEnd(7)} ${line}\n`);
  });
}

/** A full file becomes "NAME.old.log", in place of an older one. Written at once, so that a crash loses no line. */
function fileWriter(file: string): (line: string) => void {
  let descriptor: number | undefined;
  let size = 0;
  const open = () => {
    mkdirSync(dirname(file), { recursive: true });
    descriptor = openSync(file, 'a', 0o600);
    size = fstatSync(descriptor).size;
  };
  return (line) => {
    try {
      if (descriptor === undefined) open();
      if (size > 0 && size + Buffer.byteLength(line) > MAX_LOG_BYTES) {
        closeSync(descriptor!);
        descriptor = undefined;
        renameSync(file, file.replace(/(\.log)?$/, '.old.log'));
        open();
      }
      size += writeSync(descriptor!, line);
    } catch {
      // a full disk or a missing folder must not stop the program; the line was on the console
    }
  };
}
