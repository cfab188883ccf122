/**
 * Where the organisation's server is, and the signed-in user's access token.
 * The token is stored encrypted by the shell, so it is not there at once: requests wait for `readAccessToken`.
 */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import Service from '@ember/service';
import { environment } from '../common/environment.ts';
import { isLocalStorageEventFor, localStorageValue, peekLocalStorageValue, setLocalStorageValue } from '../common/local-storage.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';

export interface BackendConfig {
  readonly protocol: 'https' | 'http';
  /** Host name, with its port if any. */
  readonly domain: string;
}

const ACCESS_TOKEN = 'services/backend/accessToken';

/** Earlier versions stored the token itself, as text. */
interface EncryptedToken {
  readonly encrypted: string;
}

export default class BackendService extends Service {
  /** Sub-domain of the organisation chosen at sign-in. */
  @localStorageValue<string | null>('services/backend/orgDomain', null) declare orgDomain: string | null;

  /** Settles with the newest token; null or empty when signed out. */
  private accessToken: Promise<string | null> | undefined;
  private backendConfigOverride: BackendConfig | undefined;

  constructor(owner?: Owner) {
    super(owner);
    const onStorage = (event: StorageEvent) => {
      if (isLocalStorageEventFor(event, ACCESS_TOKEN)) this.accessToken = undefined;
    };
    window.addEventListener('storage', onStorage);
    registerDestructor(this, () => window.removeEventListener('storage', onStorage));
  }

  get backendConfig(): BackendConfig {
    return this.backendConfigOverride ?? environment.deployment.backend;
  }

  /** For as long as the page lives. */
  overrideBackendConfig(config: BackendConfig): void {
    this.backendConfigOverride = config;
  }

  getProtocol(): string {
    return this.backendConfig.protocol;
  }

  getTopLevelDomain(): string {
    return this.backendConfig.domain;
  }

  /** Without a sub-domain, that of the organisation, or "app" before one is chosen. */
  buildRootUrl(subDomain?: string): string {
    return `${this.getProtocol()}://${subDomain || this.orgDomain || 'app'}.${this.getTopLevelDomain()}`;
  }

  buildUrl(path: string): string {
    return /^(https?:\/\/|mailto:)/.test(path) ? path : this.buildRootUrl() + path;
  }

  buildTemporaryUrl(subDomain: string, path: string): string {
    return this.buildRootUrl(subDomain) + path;
  }

  readAccessToken(): Promise<string | null> {
    return (this.accessToken ??= this.loadAccessToken());
  }

  /** Answers when the token is stored. This window uses it at once. */
  async setAccessToken(token: string): Promise<void> {
    const current = (this.accessToken = Promise.resolve(token));
    if (!token) return setLocalStorageValue(ACCESS_TOKEN, token);
    const encrypted = await encrypt(token);
    if (this.accessToken === current) setLocalStorageValue(ACCESS_TOKEN, encrypted);
  }

  /** Signs out. */
  clearAuthData(): void {
    this.orgDomain = '';
    void this.setAccessToken('');
  }

  private async loadAccessToken(): Promise<string | null> {
    const stored = peekLocalStorageValue<string | EncryptedToken>(ACCESS_TOKEN);
    try {
      if (typeof stored === 'string' && stored) {
        // encrypted from now on
        const encrypted = await encrypt(stored);
        if (peekLocalStorageValue(ACCESS_TOKEN) === stored) setLocalStorageValue(ACCESS_TOKEN, encrypted); // else somebody signed in or out meanwhile
        return stored;
      }
      if (typeof stored !== 'object' || !stored) return stored;
      return await shellBridge.invokeIpcCommand('decryptString', Uint8Array.fromBase64(stored.encrypted));
    } catch (error) {
      captureException(error); // the system's key is another one now: the user signs in again
      return typeof stored === 'string' ? stored : null;
    }
  }
}

async function encrypt(token: string): Promise<EncryptedToken> {
  return { encrypted: (await shellBridge.invokeIpcCommand('encryptString', token)).toBase64() };
}
