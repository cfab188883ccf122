/** The command table: everything that a page can ask the shell to do. Only pages of the application reach it. */
import type { PageCommands, PageSender } from '../../runtime/page-services.ts';
import { createLogger } from '../logger.ts';
import type { CommandContext } from './command-context.ts';
import type { CommandHandlers } from './command-table.ts';
import { documentCommands } from './document-commands.ts';
import { modelCommands } from './model-commands.ts';
import { spellingCommands } from './spelling-commands.ts';
import { systemCommands } from './system-commands.ts';

const log = createLogger('ipc/commands');

export function ipcCommands(context: CommandContext): PageCommands {
  const commands = {
    ...systemCommands(context),
    ...documentCommands(context),
    ...spellingCommands(context),
    ...modelCommands(context),
  } satisfies CommandHandlers<PageSender>;
  return Object.fromEntries(
    Object.entries(commands).map(([name, command]) => [
      name,
      (sender: PageSender, ...args: unknown[]) => {
        log.debug('Invoking IPC command', name);
        // an argument that the page left out arrives as null
        return (command as PageCommands[string])(sender, ...args.map((arg) => arg ?? undefined));
      },
    ]),
  );
}
