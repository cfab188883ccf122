/** The shell's copy of what the organisation's server said at the start. The splash and sign-in pages hand it over; it is never stored. */
import type { AppConfigData, OrganizationRecord, UserRecord } from '../lib/service-interfaces/app-config.ts';
import type { FeatureFlag } from '../lib/service-interfaces/feature-flags.ts';

export class AppConfig {
  #data: AppConfigData | undefined;
  /** The server's root address with the organisation's sub-domain. */
  rootApiUrl: string | undefined;

  get data(): AppConfigData | undefined {
    return this.#data && { ...this.#data };
  }
  set data(data: AppConfigData | undefined) {
    this.#data = data && { ...data };
  }

  get hasConfig(): boolean {
    return this.#data !== undefined;
  }
  get isLoggedIn(): boolean {
    return Boolean(this.#data?.current_user);
  }
  get userRecord(): UserRecord | undefined {
    return this.#data?.sideload?.find((pair) => pair[0] === 'user')?.[1];
  }
  get orgRecord(): OrganizationRecord | undefined {
    return this.#data?.sideload?.find((pair) => pair[0] === 'organization')?.[1];
  }

  isFeatureEnabled(flag: FeatureFlag): boolean {
    return Boolean(this.#data?.features?.[flag]);
  }

  reset(): void {
    this.#data = undefined;
    this.rootApiUrl = undefined;
  }
}
