/** Sends usage events to analytics and support chat, each once the app configuration has started it, and keeps the chat's button. */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import Service from '@ember/service';
import { AmplitudeAdapter } from '../common/outside/amplitude-adapter.ts';
import { IntercomAdapter } from '../common/outside/intercom-adapter.ts';
import { isLocalStorageEventFor, localStorageValue } from '../common/local-storage.ts';
import type { UsageEvent } from '../common/outside/usage-event.ts';

/** Shared by all windows. */
export const SHOW_INTERCOM_LAUNCHER = 'services/metrics/showIntercomLauncher';

export default class MetricsService extends Service {
  @localStorageValue(SHOW_INTERCOM_LAUNCHER, true) declare showIntercomLauncher: boolean;
  amplitude: AmplitudeAdapter | undefined;
  intercom: IntercomAdapter | undefined;

  constructor(owner?: Owner) {
    super(owner);
    const onStorage = (event: StorageEvent) => {
      if (isLocalStorageEventFor(event, SHOW_INTERCOM_LAUNCHER)) this.updateIntercomLauncher();
    };
    window.addEventListener('storage', onStorage);
    registerDestructor(this, () => window.removeEventListener('storage', onStorage));
  }

  /** The first key counts. */
  enableAmplitude(apiKey: string): AmplitudeAdapter {
    return (this.amplitude ??= new AmplitudeAdapter(apiKey));
  }

  enableIntercom(appId: string): IntercomAdapter {
    if (!this.intercom) {
      this.intercom = new IntercomAdapter(appId);
      this.updateIntercomLauncher();
    }
    return this.intercom;
  }

  trackEvent(event: UsageEvent): void {
    this.amplitude?.trackEvent(event);
    this.intercom?.trackEvent(event);
  }

  showIntercom(): void {
    this.intercom?.show();
  }

  setIntercomLauncherVisible(isVisible: boolean): void {
    this.showIntercomLauncher = isVisible;
    this.updateIntercomLauncher();
  }

  updateIntercomLauncher(): void {
    this.intercom?.update({ hide_default_launcher: !this.showIntercomLauncher });
  }

  clearStorage(): void {
    this.amplitude?.clearStorage();
    this.intercom?.clearStorage();
  }
}
