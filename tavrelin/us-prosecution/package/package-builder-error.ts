/** What went wrong while a package was built, in words for its user. */
export class PackageBuilderError extends Error {
  override readonly name = 'PackageBuilderError';
  readonly displayMessage: string;
  /** Whether it also goes to the error reports. Files that nobody can read do not. */
  readonly report: boolean;
  readonly originalError: Error | undefined;

  constructor(source: string | Error, { displayMessage, report = true }: { displayMessage?: string; report?: boolean } = {}) {
    const message = typeof source === 'string' ? source : source.message;
    super(message, { cause: source });
    this.displayMessage = displayMessage ?? message;
    this.report = report;
    this.originalError = typeof source === 'string' ? undefined : source;
  }
}

/** Rejects with an error that tells the user so. */
export async function telling<Result>(displayMessage: string, work: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof PackageBuilderError) throw new PackageBuilderError(error.message, { displayMessage, report: error.report });
    throw error instanceof Error ? new PackageBuilderError(error, { displayMessage }) : error;
  }
}

/** The text for the user; nothing for a value that is no error. */
export function maybePackageBuilderErrorToString(error: unknown): string | undefined {
  if (error instanceof PackageBuilderError) return error.displayMessage || error.message;
  return error instanceof Error ? error.message : undefined;
}
