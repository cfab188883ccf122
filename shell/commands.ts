/** What each page command does. */
import { resolve } from 'node:path';
import type { PageSender } from '../runtime/page-services.ts';
import type { CommandHandlers } from './ipc/command-table.ts';

export const commands = {
  // Resolved from this module's own folder, so the result does not depend on the working
  // directory.
  getResourcesDir: () => resolve(import.meta.dirname, '../bundle-assets'),
} satisfies Partial<CommandHandlers<PageSender>>;
