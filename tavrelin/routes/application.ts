/** Runs before the first screen of every window: which server, who is signed in, and the shell's Help menu. */
import { action } from '@ember/object';
import { registerDestructor } from '@ember/destroyable';
import Route from '@ember/routing/route';
import type Transition from '@ember/routing/transition';
import { service } from '@ember/service';
import { task } from 'ember-concurrency';
import { environment } from '../common/environment.ts';
import { isLocalStorageEventFor } from '../common/local-storage.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type AppConfigService from '../services/app-config.ts';
import type BackendService from '../services/backend.ts';
import { SHOW_INTERCOM_LAUNCHER } from '../services/metrics.ts';
import type MetricsService from '../services/metrics.ts';
import type SystemMessageService from '../services/system-message.ts';

export default class ApplicationRoute extends Route {
  @service declare private readonly backend: BackendService;
  @service('app-config') declare private readonly appConfig: AppConfigService;
  @service declare private readonly metrics: MetricsService;
  @service('system-message') declare private readonly systemMessage: SystemMessageService;

  override async beforeModel(transition: Transition): Promise<void> {
    this.overrideBackend(await shellBridge.invokeIpcCommand('getConfig', 'backendUrl'));
    if (transition.to?.name === 'splash') return; // it fetches the configuration itself
    this.appConfig.setConfig(environment.APP, await shellBridge.invokeIpcCommand('getAppConfig'));
    this.logPerfStats.perform().catch(captureException);
    this.sendLauncherSetting();
    this.listen();
  }

  /** A screen that cannot load does not stay empty or "Loading..." without a word. The framework goes on to report why. */
  @action
  error(): boolean {
    this.systemMessage.error('This window could not be loaded. Please close it and try again.');
    return true;
  }

  private overrideBackend(value: string | null): void {
    if (!value) return;
    const url = URL.parse(value);
    if (url) this.backend.overrideBackendConfig({ protocol: url.protocol === 'http:' ? 'http' : 'https', domain: url.host });
    else this.systemMessage.error(`Ignoring invalid backend URL override: ${value}`);
  }

  /** Performed once per window. */
  private readonly logPerfStats = task(async () => {
    const figures = await shellBridge.invokeIpcCommand('getPerfStats');
    this.metrics.amplitude?.trackEvent({ ...figures, event: 'v2.perf.openWindow' });
  });

  private sendLauncherSetting(): void {
    shellBridge.invokeIpcCommand('setIntercomLauncherVisible', this.metrics.showIntercomLauncher).catch(captureException);
  }

  private showHelp(): void {
    if (this.metrics.intercom) this.metrics.showIntercom();
    else this.systemMessage.info('Help comes by the support chat, which your organisation does not use.');
  }

  private listen(): void {
    const onStorage = (event: StorageEvent) => {
      if (isLocalStorageEventFor(event, SHOW_INTERCOM_LAUNCHER)) this.sendLauncherSetting();
    };
    window.addEventListener('storage', onStorage);
    const removers = [
      () => window.removeEventListener('storage', onStorage),
      shellBridge.addIpcEventListener('open-help', () => this.showHelp()),
      shellBridge.addIpcEventListener('show-intercom-launcher', () => this.metrics.setIntercomLauncherVisible(true)),
      shellBridge.addIpcEventListener('hide-intercom-launcher', () => this.metrics.setIntercomLauncherVisible(false)),
    ];
    for (const remove of removers) registerDestructor(this, remove);
  }
}
