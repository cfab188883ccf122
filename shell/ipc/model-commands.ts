/** Commands for language models on this machine: their files and their servers. */
import { relative, resolve } from 'node:path';
import type { PageSender } from '../../runtime/page-services.ts';
import { cancelAllDownloads, getDownloadManager, type DownloadEvents } from '../llm/download-manager.ts';
import { findLlamaExecutable } from '../llm/llama-executables.ts';
import { llmHolders } from '../llm/llm-holder.ts';
import { createLogger } from '../logger.ts';
import type { CommandContext, Commands } from './command-context.ts';
import type { ModelDownloadRequest } from './command-data.ts';

const log = createLogger('llm-commands');
const USER_DATA = '{{userData}}';

export function modelCommands({ userData }: CommandContext) {
  return {
    'download-manager:downloadIfNecessary': (sender, request) => download(sender, request, userData),
    'download-manager:cancelAll': () => cancelAllDownloads(),
    'llm:initChat': (_, request) => llmHolders.chat.init(request),
    'llm:initEmbed': (_, request) => llmHolders.embedding.init(request),
    'llm:inspect': async () => {
      const executable = await findLlamaExecutable(log);
      if (!executable) throw new Error('No working Llama executable found');
      return executable;
    },
  } satisfies Commands;
}

async function download(sender: PageSender, request: ModelDownloadRequest, userData: string): Promise<string> {
  const { remoteUrl, progressId, downloadManagerKey = request.localPath } = request;
  const manager = getDownloadManager(downloadManagerKey);
  const tell = ({ url, receivedBytes, totalBytes }: DownloadEvents['download-progress'][0]) => {
    if (progressId && url === remoteUrl) sender.send('download-manager:progress', progressId, receivedBytes, totalBytes);
  };
  manager.on('download-progress', tell);
  try {
    return await manager.ensureLocalFile({ ...request, localPath: expand(request.localPath, userData) });
  } finally {
    manager.off('download-progress', tell);
  }
}

/** A model's id is part of its path; it must not lead out of the folder. */
function expand(path: string, userData: string): string {
  if (!path.startsWith(USER_DATA)) return path;
  const full = resolve(userData, `.${path.slice(USER_DATA.length)}`);
  if (relative(userData, full).startsWith('..')) throw new Error(`"${path}" is outside the user-data folder`);
  return full;
}
