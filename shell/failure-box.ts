/** Tells the user of something that failed, and why, as far as the system says it. */
import type { MessageBoxOptions } from '../runtime/dialog-options.ts';

const REASONS: Readonly<Record<string, string>> = {
  ENOSPC: 'There is no space left on the disk. Please delete files that you no longer need, and try again.',
  EDQUOT: 'The space that you may use on this disk is full. Please delete files that you no longer need, and try again.',
  EROFS: 'The disk can only be read.',
  EACCES: 'You do not have permission to write there.',
  EPERM: 'You do not have permission to write there.',
  EIO: 'The disk does not answer, or is damaged.',
};

/** `otherwise` is what to do about a failure that only the support can explain. */
export function failureBox(title: string, message: string, error: unknown, otherwise?: string): MessageBoxOptions {
  const detail = REASONS[(error as NodeJS.ErrnoException | undefined)?.code ?? ''] ?? otherwise;
  return { type: 'error', title, message, ...(detail && { detail }) };
}
