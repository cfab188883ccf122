/**
 * Looks for a newer build, downloads it and hands it to the platform's installer.
 * Nothing is installed that the maker has not signed, whatever the update service or the network answer.
 */
import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { NO_UPDATE_STATUS, releasesAddress, updateAddress, type UpdateDescription } from '../lib/service-interfaces/update-service.ts';
import type { AppConfig } from './app-config.ts';
import { getConfig } from './configuration.ts';
import { reportError } from './crash-reports.ts';
import { deployment } from './deployment.ts';
import type { UpdateStatus } from './ipc/command-data.ts';
import { createLogger } from './logger.ts';
import type { PlatformInstaller } from './platform-installer.ts';
import { isSignedPackage, packageFileName, releaseOf, safeAddress } from './update-package.ts';

const log = createLogger('auto-updater');

/** The page that asked. */
export interface UpdateReceiver {
  send(channel: 'auto-updater:status', status: UpdateStatus): void;
  send(channel: 'auto-updater:download-progress', totalBytes: number, receivedBytes: number): void;
}

export interface AutoUpdaterOptions {
  readonly appConfig: AppConfig;
  readonly installer: PlatformInstaller;
  readonly version: string;
  readonly platform?: NodeJS.Platform;
}

/**
 * A check goes through three stages: `#fetchDescription` asks the service, `#download` stores and
 * verifies the package, and `#install` hands it over. The requests all run through `#get`, which
 * keeps the current one in `#request` for `abort`.
 */
export class AutoUpdater {
  readonly #appConfig: AppConfig;
  readonly #installer: PlatformInstaller;
  readonly #version: string;
  readonly #platform: NodeJS.Platform;
  /**
   * Set only while a request is running, including the reading of its body.
   */
  #request: AbortController | undefined;

  constructor({ appConfig, installer, version, platform = process.platform }: AutoUpdaterOptions) {
    this.#appConfig = appConfig;
    this.#installer = installer;
    this.#version = version;
    this.#platform = platform;
  }

  /** Never fails: the outcome goes to the receiver. */
  async checkForUpdates(receiver: UpdateReceiver): Promise<void> {
    log.info('checking for updates');
    // The receiver gets no status at all in this case, not even "checking".
    if (!this.#isEnabled) return;
    const tell = (status: UpdateStatus) => receiver.send('auto-updater:status', status);
    try {
      tell('checking');
      const update = await this.#fetchDescription();
      // No description is an ordinary outcome and not an error, so it has a status of its own.
      if (!update) {
        log.info('update-not-available');
        return tell('notAvailable');
      }
      log.info('update-available');
      tell('available');
      const feed = await this.#download(update, (total, received) => receiver.send('auto-updater:download-progress', total, received));
      await this.#install(update, feed, tell);
    } catch (error) {
      // An aborted `fetch` rejects with an error of this name, which tells the user's own stop
      // from a failure. Code in between has to pass that error on unchanged.
      const isAborted = (error as Error).name === 'AbortError';
      if (isAborted) log.info('Update aborted');
      else log.error('Update failed', error);
      tell(isAborted ? 'aborted' : 'error');
    }
  }

  /** null when there is none; fails when the service cannot be reached. */
  async getAvailableUpdateVersion(): Promise<string | null> {
    if (!this.#isEnabled) return null;
    return (await this.#fetchDescription())?.name ?? null;
  }

  /** Reaches the running request only: once the installer is at work, nothing stops it. */
  abort(): void {
    this.#request?.abort();
  }

  get #isEnabled(): boolean {
    // Comes first, so it overrides the login, the version, the platform and even
    // `disableAutoUpdate`.
    if (getConfig('forceAutoUpdate')) return true;
    // "3.1.0-r.4" counts as a release, plain "3.1.0" does not.
    const isRelease = this.#version.includes('-r');
    return this.#appConfig.isLoggedIn && isRelease && this.#platform !== 'linux' && !getConfig('disableAutoUpdate');
  }

  get #serviceUrl(): string {
    return getConfig('updateUrl') ?? deployment().updateService;
  }
  get #build() {
    // A configured channel wins over the organization's own, and "release" is used when neither is
    // there.
    const channel = getConfig('updateChannel') ?? this.#appConfig.orgRecord?.custom_update_channel ?? 'release';
    return { platform: this.#platform, version: this.#version, channel };
  }

  async #fetchDescription(): Promise<UpdateDescription | undefined> {
    const address = updateAddress(this.#serviceUrl, this.#build);
    log.info('Checking for updates at', address);
    return this.#get(address, async (response) => {
      if (response.status === NO_UPDATE_STATUS) return undefined;
      // A body that is no JSON is reported as an unexpected response, but an abort while reading
      // is rethrown as it is; wrapped, it would be shown as an error.
      const answer: unknown = await response.json().catch((error: Error) => {
        throw error.name === 'AbortError' ? error : new Error('Unexpected response');
      });
      // `Object` turns null into an empty object, so that such an answer fails the type check
      // below and not the destructuring.
      const { name, url, signature } = Object(answer) as Partial<UpdateDescription>;
      if (typeof name !== 'string' || typeof url !== 'string') throw new Error('Unexpected response');
      return { name, url, signature: String(signature) };
    });
  }

  /** Answers what the platform's installer reads: a folder on Windows, elsewhere the address of a file. */
  async #download(update: UpdateDescription, onProgress: (total: number, received: number) => void): Promise<string> {
    // A new folder for each download, so files of an earlier attempt cannot get mixed in.
    const folder = await mkdtemp(join(tmpdir(), 'kelvo-update-'));
    const name = packageFileName(update.url);
    const file = join(folder, name);
    await this.#downloadFile(update.url, file, onProgress);
    // The check reads the file on disk, the same one that the feed will name, and comes before any
    // feed is written. A package that fails it therefore never reaches `take`.
    if (!(await isSignedPackage(file, update.signature, deployment().updatePublicKey)))
      throw new Error('The update is not signed by the maker; it was not installed.');
    if (this.#platform === 'win32') {
      // The service's list can name several packages. Only the entry for the file just checked is
      // written, for example "CD new.zip 300000", so the installer finds nothing else to fetch.
      const releases = await this.#get(releasesAddress(this.#serviceUrl, this.#build), (response) => response.text());
      await writeFile(join(folder, 'RELEASES'), releaseOf(releases, name));
      return folder;
    }
    // The feed leads to the local copy by a file address. With the original address the installer
    // would download again, and that second download would be unchecked.
    const feed = join(folder, 'feed.json');
    await writeFile(feed, JSON.stringify({ url: pathToFileURL(file).href }));
    return pathToFileURL(feed).href;
  }

  async #downloadFile(address: string, file: string, onProgress: (total: number, received: number) => void): Promise<void> {
    await this.#get(address, async (response) => {
      // The part after the slash is the full size: "bytes 0-99/300000" gives 300000. If that is
      // missing or no number, the content length counts; without either the total is 0 and no
      // progress is reported.
      const total = Number(response.headers.get('content-range')?.split('/')[1]) || Number(response.headers.get('content-length'));
      let received = 0;
      // Counts while the body streams to disk, so the package need not fit into memory. Code after
      // `yield` runs when the writer asks for the next chunk, so a chunk is counted once it has
      // been taken.
      const counted = async function* (body: AsyncIterable<Uint8Array>) {
        for await (const chunk of body) {
          yield chunk;
          received += chunk.length;
          // A total that is too small, or 0, would give more than 100 percent, so progress stops
          // there while the download goes on.
          if (received <= total) onProgress(total, received);
        }
      };
      await writeFile(file, counted(response.body ?? new ReadableStream()));
    });
  }

  async #install(update: UpdateDescription, feed: string, tell: (status: UpdateStatus) => void): Promise<void> {
    await this.#installer.prepare();
    try {
      // A refusal is dealt with here and not rethrown, so that `giveUp` follows and the receiver
      // hears "error" once. Failures of `prepare` and `quitAndInstall` go to `checkForUpdates`
      // instead.
      await this.#installer.take(feed);
    } catch (error) {
      reportError(error);
      log.error('error:', error);
      tell('error');
      return this.#installer.giveUp();
    }
    log.info('update-downloaded');
    tell('downloaded');
    await this.#installer.quitAndInstall(update.name);
  }

  /** One request at a time, so that `abort` finds it. */
  async #get<Answer>(address: string, read: (response: Response) => Promise<Answer>): Promise<Answer> {
    const request = new AbortController();
    this.#request = request;
    try {
      // Each address passes `safeAddress` first, also one that came from the service's answer,
      // such as the package's.
      const response = await fetch(safeAddress(address), { signal: request.signal });
      if (!response.ok) throw new Error(`request failed with ${response.status}`);
      // The `await` is needed: without it `finally` would run while the body is still being read,
      // and `abort` could no longer stop a download.
      return await read(response);
    } finally {
      // A later request may have taken the place meanwhile; clearing it would put that one out of
      // the reach of `abort`.
      if (this.#request === request) this.#request = undefined;
    }
  }
}
