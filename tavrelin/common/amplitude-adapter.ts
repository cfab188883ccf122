/** Sends usage events to the analytics service over its plain HTTP interface, so that none of its code runs in the page. */
import { localStorageValue } from './local-storage.ts';
import type { UsageEvent } from './usage-event.ts';

const ADDRESS = 'https://api2.amplitude.com/2/httpapi';

export class AmplitudeAdapter {
  private readonly apiKey: string;
  private userId: string | undefined;
  /** Tells machines apart while nobody is named. */
  @localStorageValue<string | null>('services/metrics/deviceId', null) declare private deviceId: string | null;

  constructor(apiKey: string) {
    this.apiKey = apiKey;
  }

  identify(properties: Readonly<Record<string, unknown>>, userId?: string): void {
    if (userId) this.userId = userId;
    this.send({ event_type: '$identify', user_properties: { $set: properties } });
  }

  trackEvent({ event, ...properties }: UsageEvent): void {
    this.send({ event_type: event, event_properties: properties });
  }

  /** Forgets the user and the machine. */
  clearStorage(): void {
    this.userId = undefined;
    this.deviceId = null;
  }

  private send(event: Readonly<Record<string, unknown>>): void {
    this.deviceId ??= crypto.randomUUID();
    const body = JSON.stringify({
      api_key: this.apiKey,
      events: [{ ...event, user_id: this.userId, device_id: this.deviceId, time: Date.now() }],
    });
    // an event that does not arrive is no failure for anybody
    fetch(ADDRESS, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body, keepalive: true }).catch(() => {});
  }
}
