/**
 * Downloads large files, one at a time. Bytes go into a part file beside the target, so that a broken-off download goes on where it stopped;
 * only a complete file gets the target's name.
 */
import { EventEmitter } from 'node:events';
import { access, mkdir, open, rename, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { ModelDownloadRequest } from '../ipc/command-data.ts';
import { createLogger } from '../logger.ts';
import { connectionError, transferError } from './connection-error.ts';

const log = createLogger('download-manager');
/** What was received before. */
export const PART_EXTENSION = '.part';

export interface Download {
  readonly url: string;
  /** The path of the finished file. */
  readonly destinationFile: string;
}
export interface DownloadEvents {
  'request-start': [url: string];
  /** Counted from the beginning of the file. */
  'download-progress': [progress: Download & { readonly receivedBytes: number; readonly totalBytes: number }];
  'download-complete': [download: Download];
  'download-incomplete': [download: Download];
  'download-error': [failure: Download & { readonly error: unknown }];
}
interface RunningDownload extends Download {
  readonly abort: AbortController;
  /** Permissions of a new part file. */
  readonly mode: number;
}
export type FileRequest = Pick<ModelDownloadRequest, 'localPath' | 'remoteUrl' | 'accessMode' | 'mode'>;

export class DownloadManager extends EventEmitter<DownloadEvents> {
  #running: RunningDownload | undefined;

  /** Path of the download that runs. */
  get currentDownload(): string | undefined {
    return this.#running?.destinationFile;
  }

  /** The file's path, or empty when the download was cancelled or ended early. A download of another file is cancelled. */
  async ensureLocalFile({ localPath, remoteUrl, accessMode, mode = 0o644 }: FileRequest): Promise<string> {
    const isThere = await access(localPath, accessMode).then(
      () => true,
      () => false,
    );
    if (this.currentDownload === localPath) {
      log.verbose('Download already in progress');
      return this.waitForDownload(localPath);
    }
    if (isThere) {
      log.verbose(`File exists at ${localPath}`);
      return localPath;
    }
    this.reset();
    log.verbose(`Downloading ${remoteUrl} to ${localPath}`);
    const download = { url: remoteUrl, destinationFile: localPath, mode, abort: new AbortController() };
    this.#running = download;
    return this.#run(download);
  }

  waitForDownload(destinationFile: string): Promise<string> {
    return new Promise((resolve, reject) => {
      const end = (download: Download, settle: () => void) => {
        if (download.destinationFile !== destinationFile) return;
        this.off('download-complete', complete).off('download-incomplete', incomplete).off('download-error', fail);
        settle();
      };
      const complete = (download: Download) => end(download, () => resolve(destinationFile));
      const incomplete = (download: Download) => end(download, () => resolve(''));
      const fail = (download: DownloadEvents['download-error'][0]) => end(download, () => reject(download.error));
      this.on('download-complete', complete).on('download-incomplete', incomplete).on('download-error', fail);
    });
  }

  /** Cancels the running download. What it has received stays for the next one. */
  reset(): void {
    const download = this.#running;
    if (!download) return;
    log.verbose('Aborting request', download.url);
    this.#running = undefined;
    download.abort.abort();
    this.emit('download-incomplete', download);
  }

  async #run(download: RunningDownload): Promise<string> {
    const { url, destinationFile } = download;
    const isCurrent = () => this.#running === download;
    try {
      const isComplete = await this.#fetchFile(download);
      if (!isCurrent()) return '';
      this.#running = undefined;
      log.verbose(isComplete ? 'Download complete' : 'Download incomplete');
      this.emit(isComplete ? 'download-complete' : 'download-incomplete', download);
      return isComplete ? destinationFile : '';
    } catch (error) {
      if (!isCurrent()) return ''; // cancelled; whoever waited knows
      this.#running = undefined;
      log.error(`Error downloading ${url} to ${destinationFile}`, error);
      this.emit('download-error', { ...download, error });
      throw error;
    }
  }

  /** Answers whether the file is complete and in its place. */
  async #fetchFile(download: RunningDownload): Promise<boolean> {
    const { url, destinationFile, abort } = download;
    const partFile = getPartFile(destinationFile);
    await mkdir(dirname(destinationFile), { recursive: true });
    const head = await headRequest(url, abort.signal);
    const totalBytes = Number(head.headers.get('content-length'));
    if (!totalBytes) throw new Error(head.ok ? 'The server does not say how large the file is.' : `request failed with ${head.status}`);

    const part = await stat(partFile).catch(() => undefined);
    const replacedAt = Date.parse(head.headers.get('last-modified') ?? '');
    const isOfOtherVersion = !part || part.size > totalBytes || replacedAt > part.mtimeMs;
    const received = isOfOtherVersion ? 0 : part.size;
    if (received < totalBytes && !(await this.#streamToFile(download, received, totalBytes))) return false;
    await rename(partFile, destinationFile);
    return true;
  }

  /** Answers whether the part file is complete. */
  async #streamToFile({ url, destinationFile, mode, abort }: RunningDownload, start: number, totalBytes: number): Promise<boolean> {
    const { signal } = abort;
    let received = start;
    if (received) log.verbose(`Resuming download from ${received}`);
    this.emit('request-start', url);
    const response = await fetch(url, { signal, headers: received ? { Range: `bytes=${received}-` } : {} });
    if (!response.ok) throw new Error(`request failed with ${response.status}`);
    await refuseErrorPage(response);
    // a server that ignores the range sends the whole file again
    const goesOn = response.status === 206 && response.headers.get('content-range')?.startsWith(`bytes ${received}-`);
    if (!goesOn) received = 0;
    const file = await open(getPartFile(destinationFile), received ? 'a' : 'w', mode);
    try {
      for await (const piece of response.body ?? []) {
        received += piece.length;
        if (received > totalBytes) {
          await file.truncate(0); // nobody knows which part of it is right
          throw new Error('partFileSize > remoteFileSize');
        }
        await file.writeFile(piece); // unlike write(), it never leaves a rest
        if (signal.aborted) return false;
        this.emit('download-progress', { url, destinationFile, receivedBytes: received, totalBytes });
      }
    } catch (error) {
      throw transferError(error);
    } finally {
      await file.close();
    }
    return received === totalBytes;
  }
}

const getPartFile = (destinationFile: string): string => destinationFile + PART_EXTENSION;

async function headRequest(url: string, signal: AbortSignal): Promise<Response> {
  const head = await fetch(url, { method: 'HEAD', signal }).catch((error) => {
    throw signal.aborted ? error : connectionError(error);
  });
  log.verbose(`HEAD ${url} returned ${head.status}`);
  return head;
}

/** Firewalls answer with a page of their own, which must not get into the part file. */
async function refuseErrorPage(response: Response): Promise<void> {
  const type = response.headers.get('content-type')?.split(';')[0]!.toLowerCase() ?? '';
  if (!/text\/html|application\/json/.test(type)) return;
  const text = await response.text();
  log.error('Downloaded content appears to be an error page:', { url: response.url, type }, text.slice(0, 1000));
  throw new Error(`Downloaded content appears to be an error page: ${type}, ${text.slice(0, 100)}`);
}

const managers = new Map<string, DownloadManager>();

/** The same manager for the same key. */
export function getDownloadManager(key: string): DownloadManager {
  const manager = managers.get(key) ?? new DownloadManager();
  managers.set(key, manager);
  return manager;
}

export function cancelAllDownloads(): void {
  for (const manager of managers.values()) manager.reset();
}
