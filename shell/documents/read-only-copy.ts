/** Offers a writable copy of a read-only document. */
import { promises as files } from 'node:fs';
import { join, parse } from 'node:path';
import type { Desktop } from '../../runtime/desktop.ts';
import { createLogger } from '../logger.ts';
import { CopyFileError } from './copy-file-error.ts';

const log = createLogger('unzip-file');
const MOST_NAMES = 50;

/** Answers the copy's path: name-copy.kv, name-copy-1.kv and so on, whichever is free. */
export async function createReadOnlyCopy(dialogs: Pick<Desktop, 'showMessageBox'>, source: string): Promise<string> {
  const answer = await dialogs.showMessageBox({
    type: 'question',
    title: 'Read-Only File',
    message:
      `The file located at '${source}' is read-only so it cannot be modified. ` +
      'Do you want to make a writeable copy of this file and open that instead?',
    buttons: ['Create Copy and Open', 'Cancel'],
    defaultId: 0,
    cancelId: 1,
  });
  if (answer !== 0) throw new CopyFileError('User canceled.');

  const content = await files.readFile(source);
  const { dir, name, ext } = parse(source);
  for (let number = 0; number < MOST_NAMES; number++) {
    const copy = join(dir, `${name}-copy${number ? `-${number}` : ''}${ext}`);
    try {
      await files.writeFile(copy, content, { flag: 'wx' });
      return copy;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') continue;
      log.error('Unexpected error creating a duplicate of the read-only file:', error);
      break;
    }
  }
  throw new CopyFileError('There was an issue creating a duplicate of the read-only file.');
}
