/** Sends usage events to the analytics service over its plain HTTP interface, so that none of its code runs in the page. */
import { environment } from '../environment.ts';
import { peekLocalStorageValue, removeLocalStorageValue, setLocalStorageValue } from '../local-storage.ts';
import type { UsageEvent } from './usage-event.ts';

/** Tells machines apart while nobody is named. */
const DEVICE_ID = 'services/metrics/deviceId';

export class AmplitudeAdapter {
  private readonly apiKey: string;
  private userId: string | undefined;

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
    removeLocalStorageValue(DEVICE_ID);
  }

  private send(event: Readonly<Record<string, unknown>>): void {
    const { analytics } = environment.deployment;
    if (!analytics) return;
    const body = JSON.stringify({
      api_key: this.apiKey,
      events: [{ ...event, user_id: this.userId, device_id: deviceId(), time: Date.now() }],
    });
    // an event that does not arrive is no failure for anybody
    fetch(analytics, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body, keepalive: true }).catch(() => {});
  }
}

function deviceId(): string {
  const stored = peekLocalStorageValue<string>(DEVICE_ID);
  if (stored) return stored;
  const id = crypto.randomUUID();
  setLocalStorageValue(DEVICE_ID, id);
  return id;
}
