/** A document could not be brought into a temporary folder. The user knows already, or has cancelled: just give up the opening. */
export class CopyFileError extends Error {
  override readonly name = 'CopyFileError';
}
