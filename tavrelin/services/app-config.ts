/** Who is signed in, which features are on, where the services are. Screens follow it; the last answer is kept for starts without network. */
import Service, { service } from '@ember/service';
import type RouterService from '@ember/routing/router-service';
import { tracked } from '@glimmer/tracking';
import { task } from 'ember-concurrency';
import {
  APP_CONFIG_PATH,
  type AppConfigAnswer,
  type AppConfigData,
  type OrganizationRecord,
  type SideloadedRecord,
  type UserRecord,
} from '../../lib/service-interfaces/app-config.ts';
import { noFeatures, type FeatureFlags } from '../../lib/service-interfaces/feature-flags.ts';
import type { ServiceUrls } from '../../lib/service-interfaces/service-urls.ts';
import { AppConfigOrganization, AppConfigUser, type AppConfig } from '../common/outside/app-config.ts';
import { EventEmitter } from '../common/event-emitter.ts';
import { localStorageValue } from '../common/local-storage.ts';
import type ApiService from './api.ts';
import type BackendService from './backend.ts';
import type MetricsService from './metrics.ts';

export interface ApplicationInfo {
  readonly name: string;
  readonly version: string;
}

interface AppConfigEvents {
  'set-config': [service: AppConfigService];
}

/** A deployment may hide the support chat's button whatever the user wants. */
const HIDE_INTERCOM_LAUNCHER = false;
const IDENTITY = ['email', 'phone', 'name', 'user_id', 'user_hash'];

export default class AppConfigService extends Service implements AppConfig {
  @service declare private readonly api: ApiService;
  @service declare private readonly backend: BackendService;
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;

  /** Milliseconds until a server that accepts the call but does not answer counts as unreachable. */
  patience = 15_000;
  @tracked data: AppConfigData | null = null;
  /** The last record that came from the server. */
  @localStorageValue<AppConfigData | null>('services/app-config/config', null) declare configStorage: AppConfigData | null;

  private readonly events = new EventEmitter<AppConfigEvents>();
  readonly on: EventEmitter<AppConfigEvents>['on'] = (name, handler) => this.events.on(name, handler);
  readonly off: EventEmitter<AppConfigEvents>['off'] = (name, handler) => this.events.off(name, handler);

  get currentUser(): AppConfigUser | null {
    const record = this.findRecord<UserRecord>('user', this.data?.current_user);
    return record ? new AppConfigUser(record) : null;
  }

  get currentOrganization(): AppConfigOrganization | null {
    const record = this.findRecord<OrganizationRecord>('organization', this.data?.current_organization);
    return record ? new AppConfigOrganization(record) : null;
  }

  get features(): FeatureFlags {
    return { ...(this.data ? this.data.features : noFeatures) };
  }

  get urls(): ServiceUrls {
    return { ...this.data?.urls };
  }

  get mcUrl(): string {
    return this.data?.mc_url ?? '';
  }

  fetchConfig(): Promise<AppConfigData> {
    return this.fetchConfigTask.perform();
  }

  /** Unbounded: each caller gets the answer for the user of that moment. */
  private readonly fetchConfigTask = task(async (): Promise<AppConfigData> => {
    const url = this.backend.buildUrl(APP_CONFIG_PATH);
    try {
      const { app } = ((await (await this.api.fetch(url, { signal: AbortSignal.timeout(this.patience) })).json()) ?? {}) as AppConfigAnswer;
      // an error answer must not cost the copy that the next start without network needs
      if (typeof app === 'object' && app) this.configStorage = app;
    } catch (error) {
      console.error(`Failed to fetch app config data from '${url}'`, error);
    }
    if (!this.configStorage) throw new Error('Unable to fetch app config');
    return this.configStorage;
  });

  setConfig(application: ApplicationInfo, data: AppConfigData | null): void {
    this.data = data;
    this.setupMetrics(application);
    this.events.fire('set-config', this);
  }

  /** Signs out. The caller restarts the program. */
  clearUserData(): void {
    this.backend.clearAuthData();
    this.configStorage = null; // it names the user: a start without network would count as signed in
    this.metrics.clearStorage();
  }

  setupMetrics(application: ApplicationInfo): void {
    if (!this.features.disableIntercom) this.setupIntercom(application);
    if (!this.features.disableAmplitude) this.setupAmplitude();
  }

  setupIntercom({ name, version }: ApplicationInfo): void {
    const settings: Record<string, unknown> = { ...this.data?.intercom };
    const { app_id: appId } = settings;
    if (typeof appId !== 'string' || !appId) return;
    if (this.features.AnonymousMetrics) for (const key of IDENTITY) delete settings[key];
    const chat = this.metrics.enableIntercom(appId);
    chat.boot({
      ...settings,
      app_name: name,
      app_version: version,
      screen_size: `${screen.width}x${screen.height}`,
      browser_size: `${document.documentElement.clientWidth}x${document.documentElement.clientHeight}`,
      device_pixel_ratio: devicePixelRatio,
      hide_default_launcher: HIDE_INTERCOM_LAUNCHER || !this.metrics.showIntercomLauncher,
    });
    this.router.on('routeDidChange', () => chat.update(settings));
  }

  setupAmplitude(): void {
    const apiKey = this.data?.amplitude?.api_key;
    if (!apiKey) return;
    const { currentUser: user, currentOrganization: organization } = this;
    const isAnonymous = Boolean(this.features.AnonymousMetrics);
    this.metrics.enableAmplitude(apiKey).identify(
      {
        ...(organization && { organization: organization.name }),
        ...(user && !isAnonymous && { email: user.email, firstName: user.firstName, lastName: user.lastName }),
        ...(user && { dateJoined: user.dateJoined, role: user.role, fromVoskel: user.fromVoskel }),
      },
      isAnonymous ? undefined : user?.uuid,
    );
  }

  private findRecord<Found>(type: SideloadedRecord[0], id: unknown): Found | undefined {
    if (id === undefined || id === null) return undefined;
    return this.data?.sideload?.find(([recordType, record]) => recordType === type && record.id === id)?.[1] as Found | undefined;
  }
}
