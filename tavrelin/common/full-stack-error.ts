/** For failures whose whole call chain matters: its stack trace holds every frame. */
export class FullStackError extends Error {
  constructor(message?: string, options?: ErrorOptions) {
    const limit = Error.stackTraceLimit;
    Error.stackTraceLimit = Infinity;
    try {
      super(message, options);
    } finally {
      Error.stackTraceLimit = limit;
    }
    this.name = 'FullStackError';
  }
}
